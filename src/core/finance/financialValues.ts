import { shortDateTime } from '../dateTime';
import { isRecord, isSafeInteger, type JsonRecord } from '../json';
import { labelFor } from '../labels';
import { yuanText } from '../money';
import type { Page } from '../paging/pages';
import { isFilledText } from '../text';

// Readers for the fields of financial records: the value, or one fixed sentence for the user.

const BAD_DATA = '返回的资料暂时无法确认，请刷新核对';
const BAD_AMOUNT = '返回的金额暂时无法确认，请刷新核对';

export function record(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new Error(BAD_DATA);
  return value;
}

export function textValue(value: unknown): string {
  if (!isFilledText(value)) throw new Error(BAD_DATA);
  return value;
}

/** An amount in fen, negative ones included. */
export function amountValue(value: unknown): number {
  if (!isSafeInteger(value)) throw new Error(BAD_AMOUNT);
  return value;
}

export function countValue(value: unknown): number {
  const count = amountValue(value);
  if (count < 0) throw new Error('记录数量暂时无法确认，请刷新核对');
  return count;
}

export function moneyValue(minor: unknown): string {
  return yuanText(amountValue(minor));
}

/** Local date and time. */
export function dateValue(value: unknown): string {
  const date = new Date(textValue(value));
  if (Number.isNaN(date.getTime())) throw new Error('返回的日期暂时无法确认，请刷新核对');
  return shortDateTime(date);
}

export function nullableDate(value: unknown, fallback: string): string {
  return value === null ? fallback : dateValue(value);
}

export function stateValue(state: unknown, labels: Readonly<Record<string, string>>): string {
  return labelFor(labels, textValue(state));
}

function listValue(value: unknown): unknown[] {
  if (!Array.isArray(value)) throw new Error('返回的记录暂时无法确认，请刷新核对');
  return value;
}

export function financialPage<T>(
  value: unknown,
  mapItem: (item: unknown) => T,
  page: number,
  pageSize: number,
  bareArray = false,
): Page<T> {
  if (bareArray) {
    const items = listValue(value).map((item) => mapItem(item));
    return { items, total: items.length, page: 1, pageSize };
  }
  const reply = record(value);
  const items = listValue(reply.items);
  const total = countValue(reply.total);
  const echoes = (name: string, asked: number) => reply[name] === undefined || reply[name] === asked;
  if (total < items.length || !echoes('page', page) || !echoes('pageSize', pageSize)) {
    throw new Error('返回的记录数量不一致，请刷新核对');
  }
  return { items: items.map((item) => mapItem(item)), total, page, pageSize };
}
