/** A text with more in it than blanks. */
export const isFilledText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';

/** 1,234,567, without the phone's own number formatting, which is slow to set up. */
export const groupDigits = (count: number): string => String(count).replace(/\B(?=(\d{3})+$)/g, ',');

/** The text; "" for anything else. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** A name or title that shows as it's written: nothing in it is hidden or turns the reading direction. */
export function isDisplayText(text: string, maxLength: number): boolean {
  return text.length <= maxLength && !/[\p{Cc}\u202a-\u202e\u2066-\u2069]/u.test(text);
}

export const isEmailText = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
