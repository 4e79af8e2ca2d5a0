import { FreeEntryIntentError, NonpaymentInputError } from './messages/inputErrors';

// Three rules for UUIDs are in use side by side; what a server or an old record may hold differs.

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;
const VERSIONED_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

const matches = (pattern: RegExp, value: unknown): value is string =>
  typeof value === 'string' && pattern.test(value);

/** Whether a text is laid out like a UUID, of any version. */
export const isUuidText = (value: unknown): value is string => matches(UUID, value);
/** The same in lower case, for records whose ids are compared as text. */
export const isLowerCaseUuid = (value: unknown): value is string =>
  isUuidText(value) && value === value.toLowerCase();
/** Whether a text is a UUID of version 1 to 8 with the standard variant. */
export const isVersionedUuid = (value: unknown): value is string => matches(VERSIONED_UUID, value);
export const isUuidV4 = (value: unknown): value is string => matches(UUID_V4, value);

/** A SHA-256 in lower-case hexadecimal, as the server writes digests and the versions of its records. */
export const isDigest = (value: unknown): value is string => matches(/^[0-9a-f]{64}$/, value);

/** Idempotency key of orders and payments. */
export const isTransactionKey = (value: unknown): value is string =>
  matches(/^[A-Za-z0-9:_-]{1,128}$/, value);
/** Idempotency key of app orders and withdrawals. */
export const isWithdrawalKey = (value: unknown): value is string => matches(/^[A-Za-z0-9:_-]{8,128}$/, value);
/** Idempotency key by which the server is asked for the original of a request: no control characters. */
export const isRequestKey = (value: unknown): value is string =>
  matches(/^[ -~\u0080-\uffff]{8,128}$/, value);

/** Key of a registration or a refund request, which also stands in the path of its lookup. */
export const isLookupKey = (value: unknown): value is string =>
  matches(/^[A-Za-z0-9][A-Za-z0-9_.:-]{15,127}$/, value);

/** What names one attempt at a write in its record. */
export const isAttemptId = (value: unknown): value is string => matches(/^[A-Za-z0-9_-]{8,128}$/, value);

/** An id that can stand in a storage key. */
export const isStorageId = (value: unknown): value is string => matches(/^[A-Za-z0-9_-]{1,100}$/, value);

// The checks of identifiers that go into a path or a record, each with the sentence of those who use it.

export function nativeEntityId(value: unknown): string {
  if (!isUuidText(value)) throw new NonpaymentInputError('内容标识无效，请重新进入');
  return value;
}

/** The id of anything that is sold, and not only of a paid post. */
export function paidPostUuid(value: unknown): string {
  if (!isUuidText(value)) throw new Error('付费图文标识无效');
  return value;
}

/** The id in lower case, as the records of free entries hold it. */
export function freeEntryId(value: unknown): string {
  if (!isUuidText(value)) throw new FreeEntryIntentError('原记录标识不可验证，请重新进入核对');
  return value.toLowerCase();
}

/** A version-4 UUID for keys that tell requests apart. It keeps no secret: its digits aren't from a secure source. */
export function uuid(): string {
  const digit = () => Math.floor(Math.random() * 16);
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) =>
    (place === 'x' ? digit() : (digit() & 3) | 8).toString(16),
  );
}
