import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import type { Operation } from '../../core/currentness/createOperations';
import { createPageWork } from '../../core/currentness/createPageWork';
import { uuid } from '../../core/ids';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { fieldsOf, isAccessRefusal } from '../../core/request/apiError';
import { isInForeground } from '../../platform/foreground';
import { androidDataExportPorts } from './androidDataExportPorts';
import { createDataExportClient, type DataExportClient } from './createDataExportClient';
import type { DataExportTarget } from './exportTarget';
import { EXPORT_TITLES, privacyWarning, saveSentence } from './exportTexts';

export interface ExportIdentity {
  /** Without it, the first permission check says who the user is. */
  accountId?: string;
  token: string;
  target: DataExportTarget;
}

interface ExportState {
  isActive: boolean;
  /** The permission has been confirmed since the last failure and the last return to the app. */
  isAuthorised: boolean;
  checking: boolean;
  /** The handle of the file that was saved last. */
  handle: string | null;
}

type Work = (client: DataExportClient, signal: AbortSignal) => Promise<string | void>;

export function createExportControl({ accountId, token, target }: ExportIdentity) {
  const scope = uuid();
  let expectedUserId = accountId;
  const isActive = isInForeground();
  const { view, state, change, run, askAndRun } = createPageWork<ExportState>(
    { isActive, isAuthorised: false, checking: isActive, handle: null },
    {
      sentenceFor: mobileErrorMessage,
      begin() {
        change({ isActive: true });
        void verify();
      },
      end(): void {
        change({ isActive: false, isAuthorised: false, checking: false });
      },
    },
  );

  /** The right is proved by every step, and once more when a save dialog or a share sheet has closed. */
  const proving =
    (work: Work): Operation =>
    async ({ signal, isCurrent }) => {
      const client = createDataExportClient({
        token,
        target,
        scope,
        expectedUserId,
        request: apiRequest,
        ports: androidDataExportPorts,
        isCurrent,
        async onNativeReturn() {
          await client.authorize(signal);
        },
      });
      try {
        const sentence = await work(client, signal);
        if (isCurrent()) change({ isAuthorised: true, checking: false });
        return sentence;
      } catch (failure) {
        if (isCurrent()) loseAuthority(failure);
        throw failure;
      }
    };

  function loseAuthority(failure: unknown): void {
    change({ isAuthorised: false, checking: false });
    if (!isAccessRefusal(failure)) return;
    endScope();
    if (fieldsOf(failure).status === 401) notifySessionExpiredFromExternal();
  }

  function endScope(): void {
    change({ handle: null });
    androidDataExportPorts.cancel(scope);
  }

  const failing = (label: string) => (failure: unknown) => mobileErrorMessage(failure, label);

  async function verify(): Promise<void> {
    if (state().busy) return;
    change({ isAuthorised: false, checking: true });
    const check = proving(async (client, signal) => {
      expectedUserId = await client.authorize(signal);
    });
    await run(check, failing('导出权限读取失败'));
  }

  async function save(): Promise<void> {
    const title = EXPORT_TITLES[target.kind];
    const saving = proving(async (client, signal) => {
      change({ handle: null });
      const result = await client.save(signal);
      if (result.status === 'saved') change({ handle: result.handle });
      return saveSentence(result);
    });
    const ask = () => isConfirmed(title, privacyWarning(target.kind), { text: '确认导出' });
    if (state().isAuthorised) await askAndRun(ask, saving, failing('资料导出失败'));
  }

  async function share(): Promise<void> {
    const { isAuthorised, handle } = state();
    if (!isAuthorised || !handle) return;
    const sharing = proving(async (client, signal) => {
      await client.share(handle, signal);
      return '已打开系统分享，请在所选应用中确认发送结果。';
    });
    await run(sharing, failing('文件分享失败'));
  }

  function open(): () => void {
    const close = view.open();
    return () => {
      close();
      endScope();
    };
  }

  return { ...view, open, verify, save, share };
}
