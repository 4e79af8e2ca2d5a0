import { isDateTime } from '../../core/dateTime';
import { dateValue } from '../../core/finance/financialValues';
import { isSafeInteger } from '../../core/json';
import { yuanText } from '../../core/money';
import { is } from '../../core/shape';
import { textOf } from '../../core/text';

// The orders and refunds screens show records as they come: an odd field is left open, and refuses nothing.

export const UNKNOWN_VALUE = '待确认';

export const plainText = is.readBy(textOf);
export const plainCount = is.readBy((value) => (isSafeInteger(value) ? value : null));
export const plainTime = is.readBy((value) => (isDateTime(value) ? dateValue(value) : ''));

export const plainMoney = (minor: number | null) => (minor === null ? UNKNOWN_VALUE : yuanText(minor));

/** A typed decimal; 0 for an empty text and NaN for any other. */
export function typedNumber(text: string): number {
  return /^[+-]?[\d.]*$/.test(text.trim()) ? Number(text) : NaN;
}

/**
 * Typed yuan as fen, or a percentage as basis points; null unless that is from 1 to `most`. Unlike `yuanToFen` it
 * rounds, in double precision: 12.345 is 1235.
 */
export function typedHundredths(text: string, most: number | null): number | null {
  const hundredths = Math.round(typedNumber(text) * 100);
  return isSafeInteger(hundredths, 1, most ?? 0) ? hundredths : null;
}
