import { isIsoDateTime } from '../../../core/dateTime';
import { isRecord, isSafeInteger, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { isYuanText, yuanToFen } from '../../../core/money';
import { parseUrl } from '../../../core/url';
import { MAX_PRICE_MINOR } from './activityDraft';

export function draftRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('活动资料暂时无法核对，请重新加载');
  return value;
}

export function trimmedText(value: unknown, min: number, max: number): string {
  const text = typeof value === 'string' ? value.trim() : null;
  if (text === null || text.length < min || text.length > max) {
    throw new NonpaymentInputError('请检查活动资料的文字长度');
  }
  return text;
}

/** A time in UTC with milliseconds. Such texts are in the order of their times. */
export function normalTime(value: unknown): string {
  if (!isIsoDateTime(value)) throw new NonpaymentInputError('请重新选择活动时间');
  return new Date(value).toISOString();
}

export const isNormalTime = (value: unknown): value is string =>
  isIsoDateTime(value) && normalTime(value) === value;

export function countWithin(value: unknown, min: number, max: number): number {
  if (!isSafeInteger(value, min, max)) throw new NonpaymentInputError('请检查票价和名额范围');
  return value;
}

/** The fen of a price typed in yuan. */
export function activityEditPrice(text: string): number {
  if (!isYuanText(text)) {
    throw new NonpaymentInputError('票价须为非负金额，最多两位小数');
  }
  return countWithin(yuanToFen(text), 0, MAX_PRICE_MINOR);
}

export const isCapacityText = (text: string): boolean => /^[1-9]\d*$/.test(text);

export function isPosterAddress(text: string): boolean {
  const url = parseUrl(text);
  return url?.protocol === 'https:' && url.username === '' && url.password === '';
}
