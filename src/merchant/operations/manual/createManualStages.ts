import { nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import type { JsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import {
  isFileReference,
  type MerchantInvoiceRow,
  type MerchantNormalInvoice,
} from '../../records/merchantInvoice';
import type { OperationsContext } from '../operationsContext';
import type { ManualInvoiceRecovery } from './createManualInvoiceRecovery';
import { isStanding, lastEntry } from './manualInvoiceJournal';
import {
  createManualInvoiceRequest,
  manualInvoicePath,
  type ManualInvoiceRequest,
  type ManualStage,
} from './manualInvoiceRequest';
import type { ManualInvoiceOutcome } from './manualInvoiceResponse';
import { type MerchantNormalGrant, merchantNormalGrant } from './merchantNormalGrant';
import { type ManualInvoiceBundle, readManualInvoice } from './readManualInvoice';

export interface ManualStageResult {
  request: ManualInvoiceRequest;
  response: ManualInvoiceOutcome;
  grant: MerchantNormalGrant | null;
  /** The issue is still unsettled, and waits for a renewed grant of its file. */
  needsRenew: boolean;
}

const UNCHANGED = ['id', 'merchantProfileId', 'generation', 'version', 'amountMinor'] as const;

/** Whether an issue names the file that the server has granted, and the invoice's own amount. */
function isBackedIssue({ invoice, journal }: ManualInvoiceBundle, input: JsonRecord): boolean {
  const file = lastEntry(journal, 'document-init');
  return (
    file?.status === 'completed' &&
    file.operationId === input.documentOperationId &&
    'sha256' in file.request.payload &&
    file.request.payload.sha256 === input.invoiceFileHash &&
    input.amountMinor === invoice.amountMinor
  );
}

/** Takes an invoice through its stages. An unknown outcome is only ever looked up, or sent again as it was. */
export function createManualStages(context: OperationsContext) {
  const { send, check, ports } = context;

  async function settle(
    recovery: ManualInvoiceRecovery,
    request: ManualInvoiceRequest,
    answer: unknown,
    signal?: AbortSignal,
  ): Promise<ManualStageResult> {
    const response = await recovery.resolve(request, answer, () => context.isCurrent(signal));
    check(signal);
    return { request, response, grant: merchantNormalGrant(response, request), needsRenew: false };
  }

  const lookUp = async (
    recovery: ManualInvoiceRecovery,
    request: ManualInvoiceRequest,
    signal?: AbortSignal,
  ) => settle(recovery, request, await send(manualInvoicePath(request, true), { signal }), signal);

  async function post(
    recovery: ManualInvoiceRecovery,
    request: ManualInvoiceRequest,
    signal?: AbortSignal,
    reference?: string,
  ): Promise<ManualStageResult> {
    const { stage, requestKey: idempotencyKey } = request.identity;
    const isIssue = stage === 'issue';
    if (isIssue && !isFileReference(reference)) throw new NonpaymentInputError('请先续期原文件上传授权');
    const isCurrent = () => context.isCurrent(signal);
    await recovery.prepare(request, isCurrent);
    await recovery.markPending(request, isCurrent);

    const body = JSON.stringify({ ...request.payload, ...(isIssue && { invoiceFileReference: reference }) });
    let answer: unknown;
    try {
      answer = await send(manualInvoicePath(request), { method: 'POST', idempotencyKey, body, signal });
    } catch (failure) {
      // A 425 says that the server is still examining the file.
      if (!isIssue || fieldsOf(failure).status !== 425 || !isCurrent()) throw failure;
      const found = await lookUp(recovery, request, signal);
      return { ...found, needsRenew: found.response.receipt === null };
    }
    return settle(recovery, request, answer, signal);
  }

  async function writeStage(
    seen: MerchantNormalInvoice,
    { confirmed, signal, reference }: { confirmed: boolean; signal?: AbortSignal; reference?: string },
    requestOf: (bundle: ManualInvoiceBundle) => ManualInvoiceRequest | Promise<ManualInvoiceRequest>,
  ): Promise<ManualStageResult> {
    check(signal);
    if (!context.writes.invoices || !confirmed) {
      throw new NonpaymentInputError('普通手工开票尚未开放或未经本次明确确认');
    }
    const lock = {
      space: 'manual invoice',
      key: `${context.scope.scopeText}:normal:${nativeEntityId(seen.id)}`,
    };
    const busy = refusal('原手工开票操作正在处理中，请勿重复点击');
    return exclusive(lock, busy, async () => {
      if (await context.pendingRecord.read()) {
        throw new NonpaymentInputError('旧经营原操作尚未确认，记录已保留，不能生成新的阶段请求');
      }
      const bundle = await readManualInvoice(context, seen, signal);
      if (
        !bundle.invoice.manualEligible ||
        UNCHANGED.some((field) => bundle.invoice[field] !== seen[field])
      ) {
        throw new NonpaymentInputError('原发票代次、版本、来源或金额已变化，请先查询核对');
      }
      const request = await requestOf(bundle);
      check(signal);
      return post(bundle.recovery, request, signal, reference);
    });
  }

  return {
    async manualRead(entry: MerchantInvoiceRow, signal?: AbortSignal) {
      const { invoice, journal } = await readManualInvoice(context, entry, signal);
      return { invoice, journal };
    },

    /** This works while writes are closed or blocked too. */
    async manualLookup(entry: MerchantInvoiceRow, stage: ManualStage, signal?: AbortSignal) {
      const { journal, recovery } = await readManualInvoice(context, entry, signal);
      const last = lastEntry(journal, stage);
      if (!last) throw new NonpaymentInputError('本机没有该阶段原请求，不能猜测标识或补造历史');
      return lookUp(recovery, last.request, signal);
    },

    manualStart: (
      seen: MerchantNormalInvoice,
      stage: ManualStage,
      input: JsonRecord,
      confirmed: boolean,
      signal?: AbortSignal,
      reference?: string,
    ) =>
      writeStage(seen, { confirmed, signal, reference }, (bundle) => {
        const { invoice, journal, recovery } = bundle;
        if (stage !== 'manual-review' && invoice.issuanceMethod !== 'manual') {
          throw new NonpaymentInputError('请先核对已完成的手工审核');
        }
        if (isStanding(lastEntry(journal, stage))) {
          throw new NonpaymentInputError('已有该阶段原请求，请查询或显式恢复原请求');
        }
        if (stage === 'issue' && !isBackedIssue(bundle, input)) {
          throw new NonpaymentInputError('原文件回执或真实票面金额无法核实');
        }
        const payload = {
          ...input,
          expectedGeneration: invoice.generation,
          expectedVersion: invoice.version,
        };
        return createManualInvoiceRequest(recovery.scope, stage, payload, ports.uuid(), ports.manualHash);
      }),

    /** A completed "document-init" may be sent again: that renews its grant. */
    manualReplay: (
      seen: MerchantNormalInvoice,
      stage: ManualStage,
      confirmed: boolean,
      signal?: AbortSignal,
      reference?: string,
    ) =>
      writeStage(seen, { confirmed, signal, reference }, ({ invoice, journal }) => {
        const last = lastEntry(journal, stage);
        if (!last || !isStanding(last) || (last.status === 'completed' && stage !== 'document-init')) {
          throw new NonpaymentInputError('请查询原回执，不能重复已结束的业务阶段');
        }
        const { expectedGeneration, expectedVersion } = last.request.payload;
        if (expectedGeneration !== invoice.generation || expectedVersion !== invoice.version) {
          throw new NonpaymentInputError('原阶段版本已变化，只能先查原回执，不会换请求');
        }
        return last.request;
      }),
  };
}
