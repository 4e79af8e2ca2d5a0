import { isVersionedUuid } from '../../core/ids';

export const APP_ID = 'com.zentrova.community';

/** A UUID of version 1 to 5, which is all that the App Store takes as an account token. */
export const isStoreUuid = (value: unknown): value is string =>
  isVersionedUuid(value) && value.charAt(14) <= '5';

export const isSameUuid = (left: string, right: string) => left.toLowerCase() === right.toLowerCase();

/** A product id of the App Store that is no placeholder. */
export const isAppStoreProductId = (value: unknown): value is string =>
  typeof value === 'string' &&
  /^[A-Za-z0-9][\w.-]{2,199}$/.test(value) &&
  !/(?:^|\.)(?:example|invalid)(?:\.|$)/i.test(value);

/** A text that isn't empty and has no control character. */
export const isPlainText = (value: unknown): value is string =>
  typeof value === 'string' && /^[ -~\u0080-\uffff]+$/.test(value);

/** Throws once the step that holds it is no longer current. */
export type Check = () => void;

export function passes(check: Check): boolean {
  try {
    check();
    return true;
  } catch {
    return false;
  }
}
