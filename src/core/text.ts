/** A text with more in it than blanks. */
export const isFilledText = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';

/** 1,234,567, without the phone's own number formatting, which is slow to set up. */
export const groupDigits = (count: number): string => String(count).replace(/\B(?=(\d{3})+$)/g, ',');

/** The text; "" for anything else. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** The size of a text in bytes of UTF-8. Half a surrogate pair counts three. */
export function utf8Length(text: string): number {
  let bytes = 0;
  for (const character of text) {
    const unit = character.charCodeAt(0);
    bytes += character.length === 2 ? 4 : unit < 0x80 ? 1 : unit < 0x800 ? 2 : 3;
  }
  return bytes;
}

export const hasLoneSurrogate = (text: string): boolean => /\p{Cs}/u.test(text);

/** A name or title that shows as it's written: nothing in it is hidden or turns the reading direction. */
export function isDisplayText(text: string, maxLength: number): boolean {
  return text.length <= maxLength && !/[\p{Cc}\u202a-\u202e\u2066-\u2069]/u.test(text);
}

export const isEmailText = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
