import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

import { isRecord } from '../json';

const isUnwritable = (value: unknown) => ['undefined', 'function', 'symbol'].includes(typeof value);

/**
 * JSON with the members of every object sorted by name, so that equal values have the same text. What JSON
 * can't write, such as undefined, is left out of an object and is null elsewhere, unless there is a `refusal`.
 */
export function canonicalJson(value: unknown, refusal?: () => Error): string {
  const inner = (part: unknown) => canonicalJson(part, refusal);
  if (Array.isArray(value)) return `[${Array.from(value, inner).join(',')}]`;
  if (isRecord(value)) {
    const names = Object.keys(value).filter((name) => refusal || !isUnwritable(value[name]));
    const members = names.sort().map((name) => `${JSON.stringify(name)}:${inner(value[name])}`);
    return `{${members.join(',')}}`;
  }
  if (!isUnwritable(value)) return JSON.stringify(value);
  if (refusal) throw refusal();
  return 'null';
}

/** Whether two values are the same JSON, whatever the order of their members. */
export const isSameJson = (a: unknown, b: unknown): boolean => canonicalJson(a) === canonicalJson(b);

/** The SHA-256 of a text's UTF-8 bytes, as 64 lower-case hexadecimal digits. */
export const textDigest = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));
