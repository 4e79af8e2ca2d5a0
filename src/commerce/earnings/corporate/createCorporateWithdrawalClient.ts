import { UserInputError } from '../../../core/messages/inputErrors';
import type { NonpaymentScope } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { createWithdrawalRequests } from '../createWithdrawalRequests';
import { isNotFound, saying } from '../records/refusals';
import { corporateDownload, corporateLease, readOriginalUpload } from './corporateGrants';
import { corporateAmount, corporateAttempt, corporateId, corporateKey, invoiceSize } from './corporateValues';
import {
  corporateCapabilities,
  type CorporateInvoice,
  corporateKyc,
  corporateReadDetail,
  corporateReadSummary,
  corporateSummary,
  hasDocument,
} from './corporateWithdrawal';

export const CORPORATE_PATH = '/me/corporate-withdrawals';
export const corporatePathOf = (id: string) => `${CORPORATE_PATH}/${corporateId(id)}`;

const LONGEST_RENEWAL_MS = 3_600_000;

export type CorporateWithdrawalClient = ReturnType<typeof createCorporateWithdrawalClient>;
export type CorporateEligibility = Awaited<ReturnType<CorporateWithdrawalClient['preflight']>>;

/** Every request of a company's withdrawal. A company that may not apply can still read its originals. */
export function createCorporateWithdrawalClient(options: NonpaymentScope & { now?: () => number }) {
  const { accountId, token, now = serverNow } = options;
  const { current, ask, send } = createWithdrawalRequests(options, saying('企业提现会话已结束，请重新进入'));
  let isUnconfirmed = false;
  let preflights = 0;

  function writable(signal: AbortSignal): void {
    current(signal);
    if (isUnconfirmed) throw new UserInputError('企业提现资格尚未确认，请重新核验后继续原操作');
  }

  /** It isn't cut short when the panel closes: by then it was written down, and only its answer can free the company. */
  const post = (path: string, body: object) => send(path, undefined, body);

  const summary = async (id: string, signal: AbortSignal) =>
    corporateReadSummary(await send(corporatePathOf(id), signal), id);

  return {
    accountId,
    current,
    summary,

    async preflight(signal: AbortSignal) {
      const own = ++preflights;
      isUnconfirmed = true;
      const identity = corporateKyc(await ask('/me/kyc', signal), accountId);
      const capability = corporateCapabilities(await ask(`${CORPORATE_PATH}/capabilities`, signal));
      if (!capability.enabled) throw new UserInputError('企业提现申请暂未开放，仍可查看原单');
      current(signal);
      if (own !== preflights) throw new UserInputError('企业提现资格核验已更新，请使用最新结果');
      isUnconfirmed = false;
      return { identity, capability };
    },

    async detail(id: string, signal: AbortSignal) {
      const { amountMinor, revision } = await summary(id, signal);
      const detail = corporateReadDetail(await send(`${corporatePathOf(id)}/invoice-context`, signal), id);
      if (detail.withdrawal.amountMinor !== amountMinor || detail.withdrawal.revision < revision) {
        throw new UserInputError('本单开票上下文已变化，请重新读取');
      }
      return detail;
    },

    async create(amountMinor: number, key: string, signal: AbortSignal) {
      writable(signal);
      const body = { amountMinor: corporateAmount(amountMinor), idempotencyKey: corporateKey(key) };
      return corporateSummary(await post(CORPORATE_PATH, body));
    },

    /** Null when the server knows nothing of the key. */
    async original(key: string, signal: AbortSignal) {
      const body = { idempotencyKey: corporateKey(key) };
      try {
        return corporateSummary(await send(`${CORPORATE_PATH}/query-original`, signal, body));
      } catch (error) {
        if (!isNotFound(error)) throw error;
        current(signal);
        return null;
      }
    },

    async upload(withdrawalId: string, byteSize: number, documentId: string, signal: AbortSignal) {
      writable(signal);
      invoiceSize.require(byteSize, saying('请选择20MB以内的PDF发票'));
      const path = `${corporatePathOf(withdrawalId)}/invoice/upload`;
      const reply = await post(path, { byteSize, uploadAttemptId: corporateAttempt(documentId) });
      const lease = corporateLease(reply, token, now());
      if (lease.documentId !== documentId) throw new UserInputError('原上传文档标识不一致，已停止传输');
      return lease;
    },

    async originalUpload(withdrawalId: string, documentId: string, byteSize: number, signal: AbortSignal) {
      const path = `${corporatePathOf(withdrawalId)}/invoice/upload/query-original`;
      const reply = await send(path, signal, { uploadAttemptId: corporateAttempt(documentId) });
      return readOriginalUpload(reply, documentId, byteSize);
    },

    /** The server signs again only for a file that it has looked for and not found. */
    async reauthorize(withdrawalId: string, documentId: string, signal: AbortSignal) {
      writable(signal);
      const path = `${corporatePathOf(withdrawalId)}/invoice/upload/${corporateAttempt(documentId)}/reauthorize`;
      const lease = corporateLease(await post(path, {}), token, now());
      if (lease.expiresAt > now() + LONGEST_RENEWAL_MS) {
        throw new UserInputError('原文档重签有效期不安全，已停止传输');
      }
      if (lease.documentId !== documentId) throw new UserInputError('重签未返回同一原文档，已停止传输');
      return lease;
    },

    async submit(withdrawalId: string, documentId: string, invoice: CorporateInvoice, signal: AbortSignal) {
      writable(signal);
      const path = `${corporatePathOf(withdrawalId)}/invoice`;
      const reply = await post(path, { documentId: corporateId(documentId), invoice });
      return corporateSummary(reply, withdrawalId);
    },

    async document(withdrawalId: string, documentId: string, signal: AbortSignal) {
      const belongs = async () => hasDocument(await summary(withdrawalId, signal), documentId);
      if (!(await belongs())) throw new UserInputError('该材料不属于当前企业原单');
      const path = `${corporatePathOf(withdrawalId)}/documents/${corporateId(documentId)}`;
      const grant = corporateDownload(await send(path, signal), token, now());
      if (!(await belongs())) throw new UserInputError('本单材料已变化，请重新读取');
      return grant;
    },
  };
}
