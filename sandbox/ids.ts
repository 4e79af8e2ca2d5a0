import { createHash, randomBytes } from 'node:crypto';

/** The same version-4 UUID for the same name at every start, so that tests and people can rely on it. */
export function idOf(name: string): string {
  const hex = createHash('sha256').update(name).digest('hex');
  const variant = '89ab'[parseInt(hex[16]!, 16) % 4];
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `4${hex.slice(13, 16)}`,
    `${variant}${hex.slice(17, 20)}`,
    hex.slice(20, 32),
  ].join('-');
}

/** The SHA-256 of a value's JSON text, as versions and fingerprints are made. */
export const digestOf = (value: unknown): string =>
  createHash('sha256').update(JSON.stringify(value)).digest('hex');

/** A token isn't hexadecimal: the client treats stored keys that hold its token as damaged, and compares letters. */
export function newToken(): string {
  return `zts_${randomBytes(30).toString('base64url')}`;
}
