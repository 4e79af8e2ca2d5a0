export const UNKNOWN_STATUS = '状态待确认';

/** The table's own label for a value of the server; names that every record inherits don't count. */
export function labelFor(
  labels: Readonly<Record<string, string>>,
  value: unknown,
  fallback: string = UNKNOWN_STATUS,
): string {
  return typeof value === 'string' && Object.hasOwn(labels, value) ? (labels[value] ?? fallback) : fallback;
}
