/** The video service's id of an upload. */
export const isVideoId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{1,160}$/.test(value);

/** Whether an object's key lies below the prefix, with no segment that could lead out of it. */
export function isKeyUnder(prefix: string, key: unknown): key is string {
  if (typeof key !== 'string' || !key.startsWith(prefix)) return false;
  const segments = key.slice(prefix.length).split('/');
  return segments.every((segment) => !['', '.', '..'].includes(segment) && !segment.includes('\\'));
}
