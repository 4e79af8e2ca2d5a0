import { useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { isConfirmed } from '../../../core/isConfirmed';
import { refusalOr } from '../../../core/messages/refusalOr';
import { useReading } from '../../../core/useReading';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import type { MerchantSession } from '../../merchantPorts';
import type { MerchantInvoiceRow } from '../../records/merchantInvoice';
import { createMerchantOperationsClient } from '../createMerchantOperationsClient';
import { merchantOperationsPorts } from '../merchantOperationsPorts';
import { type MerchantOperationsPorts, openWrites } from '../operationsContext';
import { LINES_AT_A_TIME, type MerchantMode, MODES, type Pane, readPane } from './panes';
import { type OpenRecord, useRecordForm } from './useRecordForm';

export interface WorkspaceInputs extends MerchantSession {
  mode: MerchantMode;
  ports?: MerchantOperationsPorts;
}

/** What a panel with a life of its own reports: the automatic invoicing, or the editor of a manual invoice. */
function useHostedPanel() {
  const [isBusy, onBusyChange] = useState(false);
  const [isDirty, onDirtyChange] = useState(false);
  return { isBusy, isDirty, reports: { onBusyChange, onDirtyChange } };
}

export function useMerchantWorkspace({ mode, ports, ...session }: WorkspaceInputs) {
  const [{ pane, page }, setPlace] = useState<{ pane: Pane; page: number }>({
    pane: MODES[mode].firstPane,
    page: 1,
  });
  const [reloads, setReloads] = useState(0);
  const [lineLimit, setLineLimit] = useState(LINES_AT_A_TIME);
  const [isUnsettled, setUnsettled] = useState(false);
  const [changedInvoices, setChangedInvoices] = useState<Record<string, MerchantInvoiceRow>>({});
  const form = useRecordForm();
  const managed = useHostedPanel();
  const editor = useHostedPanel();

  const operation = useOperation([], {
    sentenceFor: (error) => refusalOr(error, '处理结果未确认，请查询原记录，不会自动重复执行'),
    onLeave({ message }) {
      form.setUploaded(null);
      return message;
    },
  });
  const client = useScoped([ports, operation.isCurrent, reloads], () =>
    createMerchantOperationsClient(ports ?? merchantOperationsPorts(session, operation.isCurrent)),
  );
  const reading = useReading([client, pane, page], {
    async read(signal) {
      const pending = await client.pending();
      if (!signal.aborted) setUnsettled(pending !== null);
      const content = await readPane(client, pane, page, signal);
      setChangedInvoices({});
      return content;
    },
    failure: (error) => refusalOr(error, '经营数据读取失败，请重试；不会按空记录或零余额处理'),
    paused: !operation.active || pane === 'automatic',
  });

  const busy = reading.loading || operation.busy;
  const isDirty = form.isDirty || managed.isDirty || editor.isDirty;
  const isBlocked = busy || managed.isBusy;
  const writesOpen = openWrites(ports)[pane === 'refunds' ? 'refunds' : 'invoices'];
  // A form can stand far down the list, where a failure at the head of the page would go unseen.
  const formFailure = operation.failed && (form.selected || form.feeId) ? operation.message : '';
  useAndroidPendingChanges(MODES[mode].screen, isDirty, () => form.reset(), isBlocked);

  /** Goes on at once, or after the member has given up what is unsaved. */
  async function giveUp(question: string, yes: string, then: () => void): Promise<void> {
    if (!isDirty || (await isConfirmed('有未保存的内容', question, { text: yes }, '继续编辑'))) then();
  }

  function reload(): void {
    form.reset();
    setReloads(reloads + 1);
  }

  function turnTo(place: { pane: Pane; page: number }): void {
    form.reset();
    setPlace(place);
  }

  function confirmAndRun(
    title: string,
    step: (signal: AbortSignal) => Promise<void>,
    { keepsForm = false } = {},
  ): void {
    if (busy) return;
    const question = '请核对原记录和本次内容。审核通过不等于到账，上传文件不等于完成开票。';
    void operation.askAndRun(
      () => isConfirmed(title, question, { text: '确认继续' }, '返回核对'),
      async ({ signal, isCurrent }) => {
        try {
          await step(signal);
        } catch (failure) {
          const isKept = await client.pending().then(Boolean, () => true);
          if (isCurrent()) setUnsettled(isKept);
          throw failure;
        }
        if (isCurrent() && !keepsForm) form.reset();
        // Said at once: the member may leave while the records are read again.
        operation.say('服务器已返回处理回执，请以刷新后的原记录为准');
        await reading.refresh();
      },
    );
  }

  return {
    ...reading.value,
    invoices: reading.value?.invoices?.map(
      (row) => (row.kind === 'invoice' && changedInvoices[row.id]) || row,
    ),
    session,
    client,
    operation,
    form,
    managed,
    editor,
    pane,
    page,
    /** It changes whenever everything is to begin afresh. */
    reloads,
    message: reading.error || (formFailure ? '' : operation.message),
    formFailure,
    failed: reading.error !== '' || operation.failed,
    busy,
    isDirty,
    isBlocked,
    isUnsettled,
    writesOpen,
    mayWrite: writesOpen && !busy && !isUnsettled,
    confirmAndRun,
    lineLimit,
    unfold: () => setLineLimit(lineLimit + LINES_AT_A_TIME),
    turnPage: (next: number) => turnTo({ pane, page: next }),
    onInvoiceChanged: (row: MerchantInvoiceRow) => setChangedInvoices((rows) => ({ ...rows, [row.id]: row })),

    changePane(next: Pane): void {
      if (isBlocked || operation.asking) return;
      void giveUp('切换后会放弃当前未提交内容，不会执行经营操作。', '放弃并切换', () => {
        operation.say('');
        setLineLimit(LINES_AT_A_TIME);
        turnTo({ pane: next, page: 1 });
        // The pane that is open already is no less given up than any other.
        if (next === pane && isDirty) reload();
      });
    },

    refresh: () =>
      void giveUp('刷新会放弃尚未提交的编辑，原操作记录仍会保留。', '放弃并刷新', () => {
        operation.say('');
        setLineLimit(LINES_AT_A_TIME);
        reload();
      }),

    /** Opens a record's form, or closes the open one. */
    open(record: OpenRecord): void {
      const question = record.feeId
        ? '是否放弃当前编辑并填写开票资料？'
        : '离开本条记录将放弃尚未提交的编辑，不会自动执行操作。';
      void giveUp(question, '放弃并继续', () => {
        if (operation.failed) operation.say('');
        form.reset(record);
      });
    },
  };
}

export type Workspace = ReturnType<typeof useMerchantWorkspace>;
