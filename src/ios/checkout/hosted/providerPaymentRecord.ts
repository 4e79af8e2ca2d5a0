import { type JsonRecord, parseJsonRecord } from '../../../core/json';
import { accountScopedKey } from '../../../core/session/accountKeys';
import { isFilledText } from '../../../core/text';
import { type AppScreen, isAppScreen } from '../../../navigation/routes';

/** What the member is told once the payment is confirmed, and which screen it changes. */
export interface ProviderPaymentTarget {
  successMessage: string;
  targetScreen: AppScreen;
  targetEntityId?: string;
}

/** An account's one payment at a hosted checkout that the server hasn't settled yet. */
export interface ProviderPaymentRecord extends ProviderPaymentTarget {
  version: 1;
  ownerUserId: string;
  orderId: string;
  createdAt: string;
}

export const providerPaymentKey = (accountId: string): string =>
  accountScopedKey('zentrova_provider_payment_v1', accountId);

/** Only what names the payment is checked. The rest is taken as this app once wrote it. */
const namesPayment = (stored: JsonRecord): stored is JsonRecord & ProviderPaymentRecord =>
  stored.version === 1 &&
  [stored.ownerUserId, stored.orderId, stored.successMessage].every(isFilledText) &&
  isAppScreen(stored.targetScreen);

export function parsePendingProviderPayment(text: string | null): ProviderPaymentRecord | null {
  const stored = parseJsonRecord(text);
  return stored && namesPayment(stored) ? stored : null;
}
