import { nativeEntityId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type ClientContext, createScopedPaidPostRequest } from '../../core/request/scopedRequest';
import { publishApiOrigin } from '../../core/session/publishStorage';
import type { TextStorage } from '../../core/session/sessionStorage';
import { createLegacyRefundRecord, legacyRefundKey } from './unkeyed/legacyRefundRecord';

export interface RefundSessionOptions extends ClientContext {
  accountId: string;
  orderId: string;
  apiUrl: string;
  storage: TextStorage;
}

export type RefundSession = ReturnType<typeof createRefundSession>;

/** What every step of an order's refunds stands on: its lock, its requests, and whether the member is still there. */
export function createRefundSession(options: RefundSessionOptions) {
  const { token, isCurrent, storage } = options;
  const scope = {
    accountId: nativeEntityId(options.accountId),
    origin: publishApiOrigin(options.apiUrl),
    orderId: nativeEntityId(options.orderId),
  };
  const send = createScopedPaidPostRequest(options);
  const lock = { space: 'customer refund', key: legacyRefundKey(scope) };
  let isActive = true;
  /** An operation that has seen the app come or go is over, even if the member is back. */
  let running: { isInterrupted: boolean } | null = null;

  const holds = () => token !== '' && isCurrent() && isActive && !running?.isInterrupted;

  function current(): void {
    if (!holds()) throw new NonpaymentInputError('登录或订单页面已变化，请重新进入');
  }

  return {
    scope,
    holds,
    current,
    legacy: createLegacyRefundRecord(storage, scope, current),

    setActive: (active: boolean): void => {
      if (running && active !== isActive) running.isInterrupted = true;
      isActive = active;
    },

    call: async (path: string, body?: object): Promise<unknown> => {
      current();
      const write = body && { method: 'POST', body: JSON.stringify(body) };
      const reply = await send(path, { ...write, retryCount: 0, cache: 'no-store' }, token);
      current();
      return reply;
    },

    alone: <T>(operation: () => Promise<T>): Promise<T> =>
      exclusive(lock, refusal('正在核对或提交，请勿重复操作'), async () => {
        running = { isInterrupted: false };
        try {
          current();
          return await operation();
        } finally {
          running = null;
        }
      }),
  };
}
