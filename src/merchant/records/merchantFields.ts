import { isDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isRecord, type JsonRecord } from '../../core/json';
import { labelFor } from '../../core/labels';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';

/** No list of a merchant is longer. */
export const MAX_ROWS = 10_000;

/** Control characters other than tab and line breaks, and the marks that turn the reading direction. */
const HIDDEN = /[^\t\n\r -~\u0080-\uffff]|[\u202a-\u202e\u2066-\u2069]/;

export const merchantDataError = refusal('经营数据暂时无法核对，请重新查询；不会按零金额处理');

/** A text that isn't blank and hides nothing. It isn't trimmed. */
export const merchantText = (max: number) => is.filled(max).where((text) => !HIDDEN.test(text));

export const entityId = merchantText(2000).where((id) => nativeEntityId(id) === id);
export const timestamp = merchantText(64).where(isDateTime);
export const statusText = merchantText(80);
/** An amount in fen, or a count. */
export const minor = is.integer(0);

export const statusLabelOf = (labels: Record<string, string>, status: string): string =>
  labelFor(labels, status, '状态待核验');

export function merchantRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw merchantDataError();
  return value;
}

export const merchantMinor = (value: unknown): number => minor.require(value, merchantDataError);

/** Amounts of an unknown unit stay in their record, but no screen may show them as yuan. */
export type MerchantUnit = 'CNY' | 'unknown';

export function merchantFinanceUnit(reply: unknown): MerchantUnit {
  const { currency, minorUnitScale } = merchantRecord(reply);
  if (currency === undefined && minorUnitScale === undefined) return 'unknown';
  if (currency === 'CNY' && minorUnitScale === 100) return 'CNY';
  throw new NonpaymentInputError('对账金额单位与当前合同不一致，请刷新重试；不会自动换算');
}
