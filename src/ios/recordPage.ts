/*
 * Checks an unknown reply and turns it into one page of rows, stopping at the first mismatch with
 * the refusal text the caller supplied for it. The reply itself is checked first, then its list,
 * total and paging, and only then the single records, which the caller's `toRow` converts.
 */
import { isDateTime } from '../core/dateTime';
import { ensure } from '../core/ensure';
import { dateValue } from '../core/finance/financialValues';
import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../core/json';
import { labelFor } from '../core/labels';
import type { FinancialLineItem } from './finance/financialLineItem';

export type RecordRow = FinancialLineItem;

export interface RecordPage<Row = RecordRow> {
  items: Row[];
  total: number;
  page?: number;
  pageSize?: number;
}

type Refusals = Record<'reply' | 'list' | 'total' | 'paging' | 'record' | 'field' | 'time', string>;

/** The readers of lists that may come without totals or as a bare list. Each screen has its own refusals. */
export function recordReaders(refusals: Refusals, { allowsNullPaging = false } = {}) {
  function text(value: unknown): string {
    ensure(typeof value === 'string' && value !== '', refusals.field);
    return value;
  }

  function pagingNumber(value: unknown): number | undefined {
    // A missing number is accepted everywhere, a null only where the screen has opted in. Anything
    // else must be a whole number from 1 up.
    if (value === undefined || (value === null && allowsNullPaging)) return undefined;
    ensure(isSafeInteger(value, 1), refusals.paging);
    return value;
  }

  return {
    text,
    status: (labels: Record<string, string>, value: unknown) => labelFor(labels, text(value), '待核对'),
    // `this: void` lets a caller take the function out of the returned object and pass it on
    // alone.
    time(this: void, value: unknown): string {
      ensure(isDateTime(text(value)), refusals.time);
      return dateValue(value);
    },
    projectPage(this: void, reply: unknown, toRow: (item: JsonRecord) => RecordRow): RecordPage {
      ensure(Array.isArray(reply) || isRecord(reply), refusals.reply);
      const given = recordOf(reply);
      const items = Array.isArray(reply) ? reply : given.items;
      ensure(Array.isArray(items), refusals.list);
      // A list without a total counts as complete: three items and no total give 3.
      const total = given.total ?? items.length;
      ensure(isSafeInteger(total, 0), refusals.total);
      // Since an accepted number is at least 1, the truthiness tests in the result leave out only
      // a missing one.
      const page = pagingNumber(given.page);
      const pageSize = pagingNumber(given.pageSize);
      return {
        items: items.map((item: unknown) => {
          ensure(isRecord(item), refusals.record);
          return toRow(item);
        }),
        total,
        ...(page && { page }),
        ...(pageSize && { pageSize }),
      };
    },
  };
}
