// Three rules for UUIDs are in use side by side; what a server or an old record may hold differs.

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;
const VERSIONED_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

const matches = (pattern: RegExp, value: unknown): value is string =>
  typeof value === 'string' && pattern.test(value);

/** The layout alone, of any version. */
export const isUuidText = (value: unknown): value is string => matches(UUID, value);
/** Versions 1 to 8 with the standard variant. */
export const isVersionedUuid = (value: unknown): value is string => matches(VERSIONED_UUID, value);
export const isUuidV4 = (value: unknown): value is string => matches(UUID_V4, value);

/** Idempotency key of orders and payments. */
export const isTransactionKey = (value: unknown): value is string =>
  matches(/^[A-Za-z0-9:_-]{1,128}$/, value);
/** Idempotency key of app orders and withdrawals. */
export const isWithdrawalKey = (value: unknown): value is string => matches(/^[A-Za-z0-9:_-]{8,128}$/, value);
