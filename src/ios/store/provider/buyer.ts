import { userFacingError } from '../../../core/messages/userFacing';
import type { ApiRequest, ApiRequestOptions } from '../../../core/request/apiClient';
import type { AppStore } from '../../../platform/ports';
import { parsePendingPurchase } from '../pendingPurchase';
import { type Check, passes } from '../storeValues';
import { readPendingPurchase } from './pendingStorage';
import type { BannerTone, ProviderState, ProviderView } from './providerState';

export interface BuyerInputs {
  userId: string;
  token: string;
  state: ProviderState;
  store: AppStore;
  request: ApiRequest;
  /** Takes a check of the session. */
  capture: () => Check;
  /** Runs one operation at a time. */
  run: (task: () => Promise<unknown>, quietIfBusy?: boolean) => Promise<void>;
  /** Answers whether the app is still in the stay in the foreground that it was in at this call. */
  noteForeground: () => () => boolean;
  /** The server's policy for production purchases. No request for it is known, so the provider gives none. */
  fetchWalletPolicy?: () => Promise<unknown>;
}

export type Buyer = ReturnType<typeof createBuyer>;

/** The provider as the steps of one session see it. Once that has ended, they change nothing that shows. */
export function createBuyer(inputs: BuyerInputs) {
  const { userId, token, state, request, capture } = inputs;
  const current = () => state.getSnapshot().pending;
  const show = (next: Partial<ProviderView>) => {
    if (passes(capture())) state.change(next);
  };
  const say = (message: string, tone: BannerTone = 'wait') => show({ message, tone });

  return {
    ...inputs,
    current,
    show,
    say,
    sayFailure: (error: unknown, label: string, operation: 'read' | 'write' = 'write') =>
      say(userFacingError(error, label, { operation, payment: true }), 'error'),
    ledgerChanged: () => show({ iosLedgerRevision: state.getSnapshot().iosLedgerRevision + 1 }),
    currentOrStored: async () => current() ?? parsePendingPurchase(await readPendingPurchase(userId)),
    get: (path: string, options: ApiRequestOptions = {}) => request(path, options, token),
    post: (path: string, body: object) =>
      request(path, { method: 'POST', body: JSON.stringify(body) }, token),
  };
}

export const DIAMOND_PURCHASES = '/me/diamonds/purchases';
export const diamondPurchasePath = (id: string) => `${DIAMOND_PURCHASES}/${encodeURIComponent(id)}`;

export function showReversal(buyer: Buyer, message = '原购买已撤销，请以刷新后的余额和流水为准'): void {
  buyer.ledgerChanged();
  buyer.show({ lastCompleted: null, message, tone: 'wait' });
}

export async function unfinishedTransactions({ store }: Buyer) {
  const transactions = await store.unfinished();
  if (!Array.isArray(transactions)) throw new Error('IOS_UNFINISHED_TRANSACTIONS_INVALID');
  return transactions;
}
