import { securePostDraftStorage, type TextStorage } from '../core/session/sessionStorage';

/**
 * Where every journal of a payment, a joining or a registration lies. The whole app shares this one object:
 * what keeps two writes on one record apart hangs on it.
 */
export const securePaymentStorage: TextStorage = { ...securePostDraftStorage };

/** A version-4 UUID for keys that tell requests apart. It keeps no secret: its digits aren't from a secure source. */
export function uuid(): string {
  const digit = () => Math.floor(Math.random() * 16);
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) =>
    (place === 'x' ? digit() : (digit() & 3) | 8).toString(16),
  );
}
