export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The record; an empty one for anything else. */
export const recordOf = (value: unknown): JsonRecord => (isRecord(value) ? value : {});

/** The entries of a list, each as `recordOf` gives it; none for anything else. */
export const recordsIn = (value: unknown): JsonRecord[] => (Array.isArray(value) ? value.map(recordOf) : []);

/** A record that holds nothing but texts, like the headers of an upload's grant. */
export const isTextRecord = (value: unknown): value is Record<string, string> =>
  isRecord(value) && Object.values(value).every((text) => typeof text === 'string');

/** Both give the same JSON text, so the order of their keys counts. For `isSameJson` it doesn't. */
export const isSameJsonText = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

/** Own keys are these and no others; a key that holds null counts as present. */
export function hasExactKeys(record: JsonRecord, keys: readonly string[]): boolean {
  return Object.keys(record).length === keys.length && keys.every((key) => Object.hasOwn(record, key));
}

/** Whether the value is a record that holds each of the expected fields as its own, with the same value. */
export const holdsFields = (value: unknown, expected: object): boolean =>
  isRecord(value) &&
  Object.entries(expected).every(([name, field]) => Object.hasOwn(value, name) && value[name] === field);

/** One of the values that are known. */
export const isOneOf = <T>(known: readonly T[], value: unknown): value is T =>
  (known as readonly unknown[]).includes(value);

/** A name of the table's own; those that every record inherits don't count. */
export const isKeyOf = <T extends object>(table: T, value: unknown): value is keyof T & string =>
  typeof value === 'string' && Object.hasOwn(table, value);

export function isSafeInteger(
  value: unknown,
  min = Number.MIN_SAFE_INTEGER,
  max = Number.MAX_SAFE_INTEGER,
): value is number {
  return Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max;
}

/** The record that a JSON text holds; null for anything else, a text that doesn't parse included. */
export function parseJsonRecord(text: unknown): JsonRecord | null {
  if (typeof text !== 'string') return null;
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}
