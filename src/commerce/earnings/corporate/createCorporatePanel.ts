import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { isAccessRefusal } from '../../../core/request/apiError';
import { appLifecycle } from '../../../platform/appLifecycle';
import type { CorporateWithdrawalPorts } from '../../documents/corporateWithdrawalNative';
import type { CorporateWithdrawalJournal } from './corporateJournal';
import type { CorporateWithdrawal } from './corporateWithdrawal';
import type { CorporateWithdrawalClient } from './createCorporateWithdrawalClient';
import { createCorporateWithdrawalOperation } from './createCorporateWithdrawalOperation';
import { createDocumentPreview, PREVIEW_FAILED, type PreviewState } from './createDocumentPreview';

export interface CorporatePanelOptions {
  createClient: (isCurrent: () => boolean) => CorporateWithdrawalClient;
  /** A withdrawal of the history. Without one, the panel applies, or goes on with what this phone has in hand. */
  withdrawalId?: string;
  ports: CorporateWithdrawalPorts;
  onBack: () => void;
  onChanged: () => void;
}

export interface CorporatePanelState extends PreviewState {
  withdrawal: CorporateWithdrawal | null;
  /** The withdrawal came with its checked invoice context. */
  hasDetail: boolean;
  journal: CorporateWithdrawalJournal | null;
  eligible: boolean;
  amountText: string;
  invoiceNumber: string;
  invoiceCode: string;
  busy: boolean;
  message: string;
}

export type CorporatePanel = ReturnType<typeof createCorporatePanel>;

const hasUnsentAmount = ({ amountText, journal, withdrawal }: CorporatePanelState) =>
  amountText !== '' && !journal && !withdrawal;
export const hasUnsentInput = (state: CorporatePanelState): boolean =>
  hasUnsentAmount(state) || state.invoiceNumber !== '' || state.invoiceCode !== '';

const NO_AMOUNT = { amountText: '' };
const NO_INVOICE = { invoiceNumber: '', invoiceCode: '' };
const NOTHING_TYPED = { ...NO_AMOUNT, ...NO_INVOICE };
const NOTHING_SHOWN = { withdrawal: null, hasDetail: false };
const shown = (detail: { withdrawal: CorporateWithdrawal } | null) =>
  detail ? { withdrawal: detail.withdrawal, hasDetail: true } : {};

/** What was typed goes with its form, or it would stand in that of the next withdrawal. */
const underJournal = (journal: CorporateWithdrawalJournal | null) => ({
  journal,
  ...(journal && NO_AMOUNT),
  ...(journal?.phase !== 'uploaded' && NO_INVOICE),
});

/** Its work goes on in the background, because the file picker covers the app. Only the preview closes there. */
export function createCorporatePanel({
  createClient,
  withdrawalId,
  ports,
  onBack,
  onChanged,
}: CorporatePanelOptions) {
  const view = createViewState<CorporatePanelState>({
    ...NOTHING_SHOWN,
    ...NOTHING_TYPED,
    journal: null,
    eligible: false,
    busy: false,
    message: '',
    shownPage: null,
    previewLoading: false,
  });
  const { getSnapshot, subscribe, change } = view;
  const action = createLatestRequest();
  let isLive = false;
  const client = createClient(() => isLive);
  const operation = createCorporateWithdrawalOperation(client, ports);
  const preview = createDocumentPreview({
    client,
    port: ports.preview,
    change,
    onFailure: (error) => fail(error, PREVIEW_FAILED),
    onUncleared: () => change({ message: '材料缓存清理未确认，请关闭当前页面' }),
  });

  function forgetShown(): void {
    preview.close();
    change({ ...NOTHING_SHOWN, eligible: false });
  }

  function fail(error: unknown, message: string): void {
    if (isAccessRefusal(error)) forgetShown();
    change({ message });
  }

  /** The client stops each step of an action whose panel has gone, so the steps needn't ask. */
  async function perform(steps: (signal: AbortSignal) => Promise<void>): Promise<void> {
    if (!isLive || getSnapshot().busy) return;
    change({ busy: true, message: '' });
    const signal = action.begin();
    try {
      await steps(signal);
    } catch (error) {
      if (!signal.aborted) fail(error, mobileErrorMessage(error, '企业提现结果尚未确认，请查询原单'));
    }
    const held = await operation.pending(signal).then(underJournal, () => ({ eligible: false }));
    if (!signal.aborted) change({ ...held, busy: false });
  }

  /** An action that answers what is to be shown has changed something; one that answers null hasn't. */
  const write = (steps: (signal: AbortSignal) => Promise<Partial<CorporatePanelState> | null>) =>
    void perform(async (signal) => {
      const outcome = await steps(signal);
      if (!outcome || signal.aborted) return;
      change(outcome);
      onChanged();
    });

  async function readOriginal(id: string, signal: AbortSignal): Promise<void> {
    change({ withdrawal: await client.summary(id, signal) });
    change(shown(await client.detail(id, signal)));
  }

  async function readJournal(signal: AbortSignal, forced: boolean): Promise<void> {
    const held = await operation.pending(signal);
    change({ journal: held });
    if (!held) return;
    if (held.withdrawalId) change({ withdrawal: await client.summary(held.withdrawalId, signal) });
    if (held.phase === 'create_unknown' && !forced) {
      return change({ message: '原申请结果仍未知，请查询原单。请保留原记录，不要重新申请。' });
    }
    const { journal, detail } = await operation.recover(signal);
    change({ journal, ...shown(detail) });
    if (journal && !detail) change({ message: '尚未找到原申请，结果仍未知。请保留原记录，不要重新申请。' });
  }

  async function reload(signal: AbortSignal, forced: boolean): Promise<void> {
    forgetShown();
    await (withdrawalId ? readOriginal(withdrawalId, signal) : readJournal(signal, forced));
    try {
      await client.preflight(signal);
      change({ eligible: true });
    } catch (error) {
      if (!signal.aborted) change({ message: mobileErrorMessage(error, '企业提现暂不可申请，仍可查看原单') });
    }
  }

  function close(): void {
    isLive = false;
    action.abort();
    preview.close();
    change({ busy: false });
  }

  return {
    getSnapshot,
    subscribe,
    canPreview: ports.preview !== undefined,
    closeFile: preview.close,

    open() {
      isLive = true;
      void perform((signal) => reload(signal, false));
      const stop = appLifecycle.onState((state) => {
        if (state !== 'active') preview.close();
      });
      return () => {
        close();
        stop();
      };
    },

    typeAmount: (amountText: string) => change({ amountText }),
    typeNumber: (invoiceNumber: string) => change({ invoiceNumber }),
    typeCode: (invoiceCode: string) => change({ invoiceCode }),
    discardInput: () => change(NOTHING_TYPED),

    query: () => write((signal) => reload(signal, true).then(() => ({}))),

    apply: () => write(async (signal) => shown(await operation.start(getSnapshot().amountText, signal))),

    upload: (id: string) =>
      write(async (signal) => {
        const picked = await ports.pick();
        if (!picked) return null;
        await operation.adopt(id, signal);
        await operation.upload(picked, signal);
        return { message: '本单PDF上传已确认，请核对发票号码后提交审核。' };
      }),

    queryUpload: () =>
      void perform(async (signal) => {
        const { byteSize } = await operation.queryUpload(signal);
        change({
          message: `已找到同一原文档，文件大小${byteSize}字节。对象存在状态尚未检查，不代表未上传，不能自动重传。`,
        });
      }),

    resumeUpload: () =>
      write(async (signal) => {
        const terms = '只能选择同一PDF；只有服务端明确确认原对象缺失才允许重签，不会创建新文档。';
        const isAgreed = await isConfirmed('确认继续原上传？', terms, { text: '选择原PDF并核验' });
        const picked = isAgreed && (await ports.pick());
        if (!picked) return null;
        await operation.resumeUpload(picked, signal);
        return { message: '同一原PDF上传已确认，请核对发票信息后提交。' };
      }),

    submit: () =>
      write(async (signal) => {
        const { invoiceNumber, invoiceCode } = getSnapshot();
        return shown(await operation.submit(invoiceNumber, invoiceCode, signal));
      }),

    finish: () =>
      write(async (signal) => {
        await operation.finish(signal);
        // A page of the withdrawal that has gone could no longer be turned.
        preview.close();
        return NOTHING_SHOWN;
      }),

    showDocument(documentId: string, index = 0): void {
      const { withdrawal } = getSnapshot();
      if (isLive && withdrawal) void preview.show(withdrawal.id, documentId, index);
    },

    async requestLeave(): Promise<void> {
      if (hasUnsentAmount(getSnapshot())) {
        const loss = '未提交的金额修改不会保留；已发出的申请仍保留原单，不会重新提交。';
        if (!(await isConfirmed('放弃金额修改？', loss, { text: '放弃修改并返回' }, '继续编辑'))) return;
      }
      if (!isLive) return;
      close();
      onChanged();
      onBack();
    },
  };
}
