/** The text itself when its length is within the bounds, with no white space around it and no CR, LF or NUL inside. */
export function boundedString(value: unknown, min: number, max: number): string | null {
  if (typeof value !== 'string' || value.length < min || value.length > max) return null;
  // oxlint-disable-next-line no-control-regex
  return value === value.trim() && !/[\r\n\0]/.test(value) ? value : null;
}
