import { createViewState } from '../../../core/createViewState';
import { type JsonRecord, recordOf } from '../../../core/json';
import type { ApiRequest, ApiRequestOptions } from '../../../core/request/apiClient';
import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { type BannerTone } from '../../store/provider/providerState';
import {
  parsePendingProviderPayment,
  providerPaymentKey,
  type ProviderPaymentRecord,
} from './providerPaymentRecord';

interface PaymentState {
  pending: ProviderPaymentRecord | null;
  lastCompleted: ProviderPaymentRecord | null;
  isReading: boolean;
  message: string;
  tone: BannerTone;
}

/** It lasts as long as the provider, through changes of the account. */
export const createPaymentState = () =>
  createViewState<PaymentState>({
    pending: null,
    lastCompleted: null,
    isReading: false,
    message: '',
    tone: 'wait',
  });

export interface PaymentSession {
  token: string;
  userId: string;
  /** Awaited after every completion. */
  onCompleted: (record: ProviderPaymentRecord) => Promise<void>;
}

export type Payer = ReturnType<typeof createPayer>;

/** One session's hold on the pending payment. A step that outlasts its session still writes to its own account. */
export function createPayer(
  state: ReturnType<typeof createPaymentState>,
  { token, userId, onCompleted }: PaymentSession,
  request: ApiRequest,
) {
  const current = () => state.getSnapshot().pending;
  const stored = async () => parsePendingProviderPayment(await storage.read(providerPaymentKey(userId)));
  const say = (message: string, tone: BannerTone) => state.change({ message, tone });

  async function save(record: ProviderPaymentRecord): Promise<void> {
    state.change({ pending: record });
    await storage.write(providerPaymentKey(userId), JSON.stringify(record));
  }

  /** A late answer about one order never takes away the record of another. */
  async function forget({ orderId }: ProviderPaymentRecord): Promise<void> {
    const held = current();
    if (held?.orderId === orderId) state.change({ pending: null });
    else if (held?.ownerUserId === userId) return;
    await storage.remove(providerPaymentKey(userId));
  }

  /** Answers the sentence of success. */
  async function complete(record: ProviderPaymentRecord): Promise<string> {
    await forget(record);
    state.change({ lastCompleted: record, message: record.successMessage, tone: 'success' });
    await onCompleted(record);
    return record.successMessage;
  }

  const send = async (path: string, options: ApiRequestOptions) =>
    recordOf(await request(`/payments/${path}`, options, token));
  const post = (path: string, body: JsonRecord) => send(path, { method: 'POST', body: JSON.stringify(body) });

  return { state, userId, current, stored, say, save, forget, complete, send, post };
}

export const hostedOrderPath = ({ orderId }: ProviderPaymentRecord) =>
  `yeepay/orders/${encodeURIComponent(orderId)}`;
