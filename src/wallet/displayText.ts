/** A name or title that shows as it's written: nothing in it is hidden or turns the reading direction. */
export function isDisplayText(text: string, maxLength: number): boolean {
  return text.length <= maxLength && !/[\p{Cc}\u202a-\u202e\u2066-\u2069]/u.test(text);
}
