import { isKeyOf } from './json';

export const UNKNOWN_STATUS = '状态待确认';

/** The table's own label for a value of the server. */
export function labelFor(
  labels: Readonly<Record<string, string>>,
  value: unknown,
  fallback: string = UNKNOWN_STATUS,
): string {
  return isKeyOf(labels, value) ? (labels[value] ?? fallback) : fallback;
}
