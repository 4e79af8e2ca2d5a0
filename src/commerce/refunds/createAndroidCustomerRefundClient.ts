import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { createRefundSession, type RefundSessionOptions } from './createRefundSession';
import {
  createCustomerRefundRecovery,
  type CustomerRefundRecovery,
  type RefundRecoveryPorts,
} from './keyed/createCustomerRefundRecovery';
import type { RefundEvidence } from './keyed/refundRequest';
import { readRefundView } from './readRefundView';
import type { CustomerRefundOptions } from './refundOptions';
import { parseSnapshot } from './refundOrder';
import { parseRefund } from './refundReceipt';
import { refundReason, refundReply } from './refundValues';
import {
  type CustomerRefundView,
  type RefundAction,
  type RefundWish,
  repeatAllowed,
  requestChecks,
} from './refundView';
import { submitWithoutKey, type UnkeyedWrite } from './unkeyed/submitWithoutKey';

export interface CustomerRefundClientOptions extends RefundSessionOptions {
  /** Appeals may be sent, and requests without a key. */
  enabled: boolean;
  optionsEnabled: boolean;
  /** With these, new requests have a key and go through its journal. */
  recovery?: RefundRecoveryPorts;
}

export type CustomerRefundClient = ReturnType<typeof createAndroidCustomerRefundClient>;

let clientsMade = 0;

/** The refunds and appeals of one order. A write whose outcome can't be confirmed blocks all further ones. */
export function createAndroidCustomerRefundClient(options: CustomerRefundClientOptions) {
  const { enabled, optionsEnabled, recovery: ports } = options;
  const session = createRefundSession(options);
  const { call, current, legacy, alone } = session;
  const { origin, accountId, orderId } = session.scope;
  const journal =
    ports &&
    createCustomerRefundRecovery({
      ...options,
      ports,
      current,
      call,
      parseRefund: (reply) => parseRefund(reply, accountId),
      parseSnapshot: (stored) => parseSnapshot(stored, accountId, orderId),
    });
  const readView = () => readRefundView(session, optionsEnabled);

  function canSubmit(action: RefundAction = 'request'): boolean {
    const isOpen = ports && action === 'request' ? ports.submitEnabled && ports.queryEnabled : enabled;
    return isOpen && optionsEnabled && session.holds();
  }

  /** Sets the receipt of a stored request among what the server says now. Without that, the receipt alone will do. */
  async function recoveredView(stored: CustomerRefundView): Promise<CustomerRefundView> {
    const [receipt] = stored.records;
    if (!receipt) return stored;
    const fresh = await readView().catch(current);
    if (!fresh) return stored;
    const canRequest = repeatAllowed(receipt, fresh);
    return {
      ...fresh,
      state: canRequest ? 'ready' : 'submitted',
      originalRequest: stored.originalRequest,
      records: [receipt, ...fresh.records.filter(({ id }) => id !== receipt.id)],
      canRequest,
      requestReason: canRequest ? '' : stored.requestReason,
    };
  }

  /** Where the order's last request with a key stands; null when this phone has made none. */
  async function lastRequest(): Promise<CustomerRefundView | null> {
    const chain = await journal?.pending();
    return journal && chain ? recoveredView(await journal.query(chain)) : null;
  }

  async function submitKeyed(keyed: CustomerRefundRecovery, seen: CustomerRefundOptions, wish: RefundWish) {
    if (await legacy.read()) return readView();
    const last = await lastRequest();
    if (last && !last.canRequest) return last;
    if (!canSubmit()) throw new NonpaymentInputError('现金退款原键提交尚未开放，可先核对原订单');
    if (refundReply(await call('/auth/me')).id !== accountId) {
      throw new NonpaymentInputError('重新认证的账号与原申请账号不一致，不会提交');
    }
    const view = await readView();
    requestChecks(view, seen, wish);
    const stored = await keyed.create(
      view.summary,
      { ...wish, reason: refundReason(wish.reason) },
      async (receipt) => {
        const fresh = await readView();
        if (!canSubmit() || !repeatAllowed(receipt, fresh)) {
          throw new NonpaymentInputError('原申请终态或最新退款条件已变化，请刷新后核对');
        }
        requestChecks(fresh, seen, wish);
        return fresh.summary;
      },
    );
    return recoveredView(stored);
  }

  function submit(action: RefundAction, write: UnkeyedWrite) {
    if (!canSubmit(action)) throw new NonpaymentInputError('退款申请和申诉暂未开放提交，可先核对原订单');
    return submitWithoutKey(session, readView, write);
  }

  clientsMade += 1;
  return {
    scopeKey: `${origin}:${accountId}:${orderId}:${clientsMade}`,
    setActive: session.setActive,
    canSubmit,
    usesKeyedRequest: () => journal !== undefined,

    load: () => alone(async () => ((await legacy.read()) ? null : await lastRequest()) ?? readView()),

    request(
      seen: CustomerRefundOptions,
      amountMinor: number,
      reason: string,
      exceptionReason: string | null = null,
      evidence: readonly RefundEvidence[] = [],
    ): Promise<CustomerRefundView> {
      const wish = { amountMinor, reason, exceptionReason, evidence: evidence.map((item) => ({ ...item })) };
      return alone(() =>
        journal ? submitKeyed(journal, seen, wish) : submit('request', { seen, wish, appealId: null }),
      );
    },

    appeal(
      seen: CustomerRefundOptions,
      refundId: string,
      amountMinor: number,
      reason: string,
    ): Promise<CustomerRefundView> {
      const wish = { amountMinor, reason, exceptionReason: null, evidence: [] };
      return alone(() => submit('appeal', { seen, wish, appealId: refundId }));
    },
  };
}
