import { isOneOf, recordOf } from '../../../core/json';
import { textOf } from '../../../core/text';
import { parseUrl } from '../../../core/url';

/** In the order of preference. */
const URL_FIELDS = ['appPayUrl', 'checkoutUrl', 'cashierUrl', 'payUrl', 'redirectUrl'];

export const isAllowedCheckoutUrl = (text: string): boolean =>
  isOneOf(['https:', 'weixin:', 'alipays:'], parseUrl(text)?.protocol);

export const selectTrustedCheckoutUrl = (clientPayload: unknown): string | null =>
  URL_FIELDS.map((field) => textOf(recordOf(clientPayload)[field]).trim()).find(isAllowedCheckoutUrl) ?? null;

export const isServerConfirmedPayment = (status: unknown): boolean => status === 'succeeded';

export const isTerminalProviderFailure = (status: unknown): boolean => isOneOf(['failed', 'closed'], status);
