import { useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../../../core/currentness/createOperations';
import { discardCopy } from '../../../../core/pickedCopies';
import { useOperation } from '../../../../core/currentness/useOperation';
import { isConfirmed } from '../../../../core/isConfirmed';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { writeFailure } from '../../../failureSentences';
import { pickDocument } from '../../../uploads/pickDocument';
import type { FinanceScope } from '../../financeScope';
import { invoiceFingerprint, type MerchantInvoice } from '../merchantInvoices';
import type { UnkeptInvoicing } from '../unkeptInvoicing';
import { inspectMerchantInvoiceFile, type MerchantInvoiceFile } from './invoiceFile';
import { blankDraft, type MerchantInvoiceDraft } from './manualDraft';
import {
  issueMerchantInvoice,
  type PersistDraft,
  recoverMerchantInvoice,
  reviewMerchantInvoice,
  uploadMerchantInvoice,
} from './manualOperations';
import { merchantInvoiceDraftStore } from './merchantInvoiceDraftStore';

export interface ManualInvoiceSubject {
  scope: FinanceScope;
  invoice: MerchantInvoice;
  typed: UnkeptInvoicing['entries'];
  enabled: boolean;
}

type Step = (running: RunningOperation, persist: PersistDraft) => Promise<string | void>;

function lookupSentence({ stage, requestStatus }: MerchantInvoiceDraft): string {
  if (stage === 'confirmed') return '原交付请求回执已核对，未重复上传或开票。';
  if (requestStatus === 'rejected') return '原请求已明确拒绝；请核对回执和当前票据再重新准备。';
  if (requestStatus === 'completed') return '原阶段回执已核对；上传授权完成不代表文件已传输或已交付。';
  return '原请求结果尚未确认；原编号已保留，未自动重发或新建操作。';
}

/** The list closes this panel when it goes out of sight, which ends its step and deletes its copy of the PDF. */
export function useManualInvoice({ scope, invoice, typed, enabled }: ManualInvoiceSubject) {
  const original = invoiceFingerprint(invoice);
  const [draft, setDraft] = useState(() => blankDraft(invoice.merchantProfileId, invoice.id, original));
  const [isReady, setReady] = useState(false);
  const [copy, setCopy] = useState<string | null>(null);
  const [file, setFile] = useState<MerchantInvoiceFile | null>(null);
  /** Only while a PDF is on its way. */
  const [percent, setPercent] = useState<number | null>(null);
  const { active, busy, message, failed, run, askAndRun, say, stop } = useOperation([], {
    active: useIOSRouteFocus().focused,
    sentenceFor: writeFailure('操作结果尚未确认，请查询原票据，不要重复上传'),
  });
  useIOSUnsavedChanges(typed.has(invoice.id));
  const store = () => merchantInvoiceDraftStore(scope, invoice.merchantProfileId, invoice.id);

  const load = useSteadyCallback(async ({ isCurrent }: RunningOperation) => {
    const stored = await store().read();
    if (!isCurrent()) return;
    setDraft((blank) => ({ ...(stored ?? blank), ...typed.get(invoice.id) }));
    setReady(true);
  });
  useEffect(() => void run(load, () => '本机原票据记录暂不可读，请保留记录，不要重新上传。'), [run, load]);
  useEffect(() => (copy === null ? undefined : () => void discardCopy(copy)), [copy]);

  const persisting =
    (step: Step): Operation =>
    (running) =>
      step(running, async (next) => {
        await store().write(next, running.isCurrent);
        typed.delete(invoice.id);
        setDraft(next);
      });
  const direct = (step: Step) => () => run(persisting(step));
  const confirmed = (title: string, text: string, step: Step) => () =>
    askAndRun(() => isConfirmed(title, text, { text: '确认' }), persisting(step));

  return {
    draft,
    file,
    percent,
    message,
    failed,
    isIdle: isReady && active && !busy,
    isRunning: isReady && busy,
    isOutdated: draft.original !== original,

    edit(change: Partial<MerchantInvoiceDraft>) {
      // The yes to an open question was meant for the earlier entries.
      stop();
      // With them goes the invoice as it was, so that they can't be taken for entries about a changed one.
      typed.set(invoice.id, { original: draft.original, ...typed.get(invoice.id), ...change });
      setDraft((before) => ({ ...before, ...change }));
    },

    review: confirmed(
      '提交人工审核记录？',
      '将保留本次审核的原请求编号；未确认时只核对这次记录，不重复创建。',
      async ({ signal, isCurrent }, persist) => {
        await reviewMerchantInvoice(scope, draft, signal, enabled, isCurrent, persist);
        return '本次人工审核回执已核对；尚未上传或交付发票。';
      },
    ),

    save: direct(async (_running, persist) => {
      await persist(draft);
      return '已保存本机票据资料，尚未上传或交付。';
    }),

    prepareAgain: direct((_running, persist) => {
      setCopy(null);
      setFile(null);
      return persist({ ...draft, original, code: '', number: '', file: null, stage: 'draft' });
    }),

    pick: direct(async ({ isCurrent }) => {
      const picked = await pickDocument(['application/pdf'], { copyToCache: true });
      if (!picked) return;
      if (!isCurrent()) return discardCopy(picked.uri);
      setCopy(picked.uri);
      // The earlier PDF's copy goes now, so it can't be uploaded even if this one is refused.
      setFile(null);
      const inspected = await inspectMerchantInvoiceFile(picked);
      if (isCurrent()) setFile(inspected);
      return 'PDF已在本机核对，尚未上传。';
    }),

    upload: direct(async ({ signal, isCurrent }, persist) => {
      if (!file) return;
      const show = (sent: number | null) => isCurrent() && setPercent(sent);
      show(0);
      try {
        await uploadMerchantInvoice(scope, draft, file, signal, enabled, isCurrent, persist, show);
      } finally {
        setPercent(null);
      }
      return '文件传输完成；尚未确认票据交付，请核对后继续。';
    }),

    deliver: confirmed(
      '确认已有发票交付？',
      '请核对原票日期、代码、号码、金额和原订单。必要时仅续授权同一原文件；本操作不另行调用自动开票。',
      async ({ signal, isCurrent }, persist) => {
        await issueMerchantInvoice(scope, draft, signal, enabled, isCurrent, persist);
        return '原票据已确认交付并重新核对。';
      },
    ),

    lookUp: direct(async ({ signal, isCurrent }, persist) => {
      const found = await recoverMerchantInvoice(scope, draft, signal, isCurrent);
      await persist(found);
      return lookupSentence(found);
    }),

    stopWaiting: () => {
      stop();
      say('已停止等待；原办理记录保留，请查询原票据。');
    },
  };
}
