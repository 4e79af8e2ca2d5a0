import { ensure } from '../../../../core/ensure';
import { financialRequest } from '../../../../core/finance/financialRequest';
import { uuid } from '../../../../core/ids';
import type { ApiRequestOptions } from '../../../../core/request/apiClient';
import { serverNow } from '../../../../core/serverClock';
import {
  createManualInvoiceRequest,
  isSameCanonical,
  manualInvoicePath,
  type ManualInvoiceRequest,
  type ManualStage,
  normalizeManualPayload,
} from '../../../../merchant/operations/manual/manualInvoiceRequest';
import type { ManualInvoiceOutcome } from '../../../../merchant/operations/manual/manualInvoiceResponse';
import type { FinanceScope } from '../../financeScope';
import { loadMerchantInvoiceWorkspace } from '../invoiceWorkspace';
import { loadMerchantInvoices } from '../merchantInvoices';
import type { InvoiceDocumentGrant } from './checkedInvoiceUpload';
import { isOldPending, lastManual, type MerchantInvoiceDraft, projectManualDraft } from './manualDraft';
import { merchantInvoiceDraftStore } from './merchantInvoiceDraftStore';

/** Answers the id of the completed operation. */
export function requireManualComplete({ status, operationId }: ManualInvoiceOutcome): string {
  ensure(status !== 'rejected', '原请求已明确拒绝，请先核对原回执再重新准备');
  ensure(status === 'completed' && operationId, '原请求结果尚未确认，请查询同一原请求，不要新建操作');
  return operationId;
}

/** The steps that every stage of a draft is made of, for as long as one operation lasts. */
export function openManualStages(
  scope: FinanceScope,
  draft: MerchantInvoiceDraft,
  signal: AbortSignal,
  current: () => boolean,
) {
  const store = merchantInvoiceDraftStore(scope, draft.merchantId, draft.receiptId);
  const { recovery } = store;
  const isCurrent = () => !signal.aborted && current();

  /** Waits for a step, and stops there if the operation has ended meanwhile. */
  async function after<T>(step: Promise<T>): Promise<T> {
    const result = await step;
    ensure(isCurrent(), '本次票据操作已停止，原请求记录保留');
    return result;
  }

  const journal = () => after(recovery.read());

  async function ask(request: ManualInvoiceRequest, isLookup: boolean, options: ApiRequestOptions) {
    const path = manualInvoicePath(request, isLookup);
    const reply = await after(
      financialRequest(scope, path, { ...options, signal, retryCount: 0 }, isCurrent),
    );
    return recovery.resolve(request, reply, isCurrent);
  }

  return {
    after,
    journal,

    async freshInvoice() {
      const { merchant } = await loadMerchantInvoiceWorkspace(scope, signal, isCurrent);
      ensure(merchant.id === draft.merchantId, '经营主体已变化，请重新进入票据页面');
      const invoices = await loadMerchantInvoices(scope, merchant.id, signal, isCurrent);
      const invoice = invoices.find(({ id }) => id === draft.receiptId);
      ensure(invoice, '原票据未查到，请保留本机记录');
      return invoice;
    },

    /** Puts a request into the journal. Only a rejection frees a stage for another key or other content. */
    async requestFor(stage: ManualStage, fields: object): Promise<ManualInvoiceRequest> {
      ensure(
        !isOldPending(await after(store.read())) && !isOldPending(draft),
        '旧办理记录缺少原请求编号，请保留记录；不能自动重发或用当前票据状态确认原操作',
      );
      const last = lastManual(await journal(), stage);
      const standing = last?.status === 'rejected' ? undefined : last?.request;
      if (standing) {
        const { expectedGeneration, expectedVersion } = standing.payload;
        const payload = normalizeManualPayload(stage, { ...fields, expectedGeneration, expectedVersion });
        ensure(isSameCanonical(payload, standing.payload), '原请求内容已固定，请保留原文件、票号和请求编号');
      }
      const request =
        standing ?? (await after(createManualInvoiceRequest(recovery.scope, stage, fields, uuid())));
      await after(recovery.prepare(request, isCurrent));
      return request;
    },

    async execute(request: ManualInvoiceRequest, grant?: InvoiceDocumentGrant) {
      await after(recovery.markPending(request, isCurrent));
      ensure(!grant || grant.expiresAt > serverNow(), '原文件短期授权已到期，请查询并续授权同一原文件');
      const body = JSON.stringify({ ...request.payload, invoiceFileReference: grant?.reference });
      return ask(request, false, { method: 'POST', body, idempotencyKey: request.identity.requestKey });
    },

    lookup: (request: ManualInvoiceRequest) =>
      ask(request, true, { headers: { 'Cache-Control': 'no-store' } }),

    async outcome(of: MerchantInvoiceDraft): Promise<MerchantInvoiceDraft> {
      const written = await journal();
      ensure(written, '原办理记录缺少请求编号，请保留原记录');
      return projectManualDraft(of, written);
    },
  };
}
