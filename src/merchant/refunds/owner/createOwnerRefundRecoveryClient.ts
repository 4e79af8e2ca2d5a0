import { haveDistinctIds } from '../../../core/areDistinct';
import { isUuidText } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { merchantScope } from '../../merchantScope';
import { createPendingOperation } from '../../operations/pendingOperation';
import { merchantRecord } from '../../records/merchantFields';
import { type MerchantPage, merchantPage } from '../../records/merchantPage';
import {
  type MerchantRefund,
  merchantRefund,
  type MerchantRefundDecisionInput,
} from '../../records/merchantRefund';
import { ownerRefundDecision } from './ownerRefundDecision';
import { invalidRefund, OwnerRefundFailure } from './ownerRefundFailure';
import { ownerRefundJournal } from './ownerRefundJournal';
import {
  type OwnerRefundLookupResult,
  type OwnerRefundReceipt,
  readOwnerRefundLookup,
  readOwnerRefundReceipt,
} from './ownerRefundReceipt';
import { originalOf, type OwnerRefundDecisionRecord } from './ownerRefundRecord';
import { ownerRefundSwitches } from './ownerRefundRelease';
import { type OwnerRefundReview, readLowerCaseId, readOwnerRefundReview } from './ownerRefundReview';
import { createOwnerRefundScope, type OwnerRefundPorts } from './ownerRefundScope';

export const OWNER_QUEUE_PAGE_SIZE = 10;

export interface OwnerRefundPendingSummary {
  refundId: string;
  refundNo: string;
  orderNo: string;
  /** An unsettled write of the finance workspace. It has no key by which it could be looked up. */
  legacy: boolean;
  rejected: boolean;
}

export function readOwnerRefundQueue(reply: unknown, page: number): MerchantPage<MerchantRefund> {
  const served = merchantPage(merchantRecord(reply), page, OWNER_QUEUE_PAGE_SIZE);
  const items = served.items.map(merchantRefund);
  if (!haveDistinctIds(items)) throw invalidRefund();
  return { ...served, items };
}

const decisionPath = ({ original, requestKey }: OwnerRefundDecisionRecord) =>
  `/refunds/${original.refundId}/owner-decisions/${requestKey}`;

/** Reads the refunds that wait for a community, and decides each once, under a key that can be looked up. */
export function createOwnerRefundRecoveryClient(ports: OwnerRefundPorts) {
  const scope = createOwnerRefundScope(ports);
  const { accountId, communityId, origin, storage } = scope;
  const { enabled, writesEnabled } = ownerRefundSwitches(ports);
  // That record lies under the ids as they were given.
  const legacyOperation = createPendingOperation(storage, merchantScope(ports));

  function requireEnabled(): void {
    if (!enabled) throw new OwnerRefundFailure('unavailable', '本版本暂未开放原退款审核');
  }

  const singleFlight = <T>(operation: () => Promise<T>) =>
    exclusive(
      { storage, space: 'owner refund', key: scope.scopeText },
      () => new OwnerRefundFailure('unknown', '正在核对原请求，请勿重复点击'),
      operation,
    );

  async function queue(page = 1, signal?: AbortSignal) {
    const { pageSize } = merchantPage([], page, OWNER_QUEUE_PAGE_SIZE);
    const path = `/refunds/owner-queue/page?communityId=${communityId}&page=${page}&pageSize=${pageSize}`;
    return scope.read(path, (reply) => readOwnerRefundQueue(reply, page), signal);
  }

  async function review(refundId: string, signal?: AbortSignal) {
    requireEnabled();
    const id = readLowerCaseId(refundId);
    const path = `/refunds/${id}/owner-review?communityId=${communityId}`;
    return scope.read(path, (reply) => readOwnerRefundReview(reply, communityId, id), signal);
  }

  const confirmation = (shown: OwnerRefundReview, input: MerchantRefundDecisionInput) =>
    ownerRefundDecision(shown, input, communityId);

  async function pending(): Promise<OwnerRefundPendingSummary | null> {
    const record = await ownerRefundJournal(scope).read();
    if (record) {
      const { refundId, refundNo, orderNo } = record.original;
      return { refundId, refundNo, orderNo, legacy: false, rejected: record.rejection !== undefined };
    }
    const legacy = await legacyOperation.read();
    scope.check();
    if (!legacy) return null;
    return {
      refundId: legacy.targetId,
      refundNo: '旧版原操作',
      orderNo: '原单号待核对',
      legacy: true,
      rejected: false,
    };
  }

  async function submit(
    shown: OwnerRefundReview,
    input: MerchantRefundDecisionInput,
    confirmed: boolean,
    signal?: AbortSignal,
  ): Promise<OwnerRefundReceipt> {
    requireEnabled();
    if (!confirmed || !writesEnabled)
      throw new OwnerRefundFailure('unavailable', '本版本尚未开放退款审核提交');

    return singleFlight(async () => {
      const journal = ownerRefundJournal(scope, signal);
      const earlier = await journal.read();
      const isBlocked = earlier && !(earlier.rejection && earlier.original.refundId === shown.refund.id);
      if (isBlocked || (await legacyOperation.read())) {
        throw new OwnerRefundFailure('unknown', '原审核尚未核实，请先核对原请求');
      }

      const fresh = await review(shown.refund.id, signal);
      if (fresh.reviewVersion !== shown.reviewVersion || fresh.order.id !== shown.order.id) {
        throw new OwnerRefundFailure('conflict', '原退款资料已变化，请重新读取并确认');
      }
      const bodyJson = JSON.stringify(confirmation(fresh, input));
      if (bodyJson.includes(scope.token)) throw invalidRefund();
      const requestKey = ports.uuid().toLowerCase();
      if (!isUuidText(requestKey)) throw invalidRefund();
      const original = originalOf(fresh);
      const record = { version: 1, accountId, communityId, origin, requestKey, bodyJson, original } as const;

      if (earlier) await journal.archive(earlier);
      await journal.begin(record);
      const receipt = readOwnerRefundReceipt(
        await scope.call(decisionPath(record), signal, bodyJson),
        record,
      );
      await scope.authorize(signal);
      await journal.remove();
      return receipt;
    });
  }

  async function recover(signal?: AbortSignal): Promise<OwnerRefundLookupResult> {
    requireEnabled();
    return singleFlight(async () => {
      const journal = ownerRefundJournal(scope, signal);
      const record = await journal.read();
      if (!record) return null;
      const reply = await scope.read(
        `${decisionPath(record)}?communityId=${communityId}`,
        merchantRecord,
        signal,
      );
      const answer = readOwnerRefundLookup(reply, record);
      if (answer.status === 'completed') await journal.remove();
      if (answer.status === 'rejected')
        await journal.keepRejected({ ...record, rejection: answer.rejection });
      return answer;
    });
  }

  return { enabled, writesEnabled, queue, review, confirmation, pending, submit, recover };
}
