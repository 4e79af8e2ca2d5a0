import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { textOf } from '../../core/text';

export const exceptionCode = is.matching(/^[a-z][a-z0-9_]{0,99}$/);

export function refundReply(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('售后信息暂时无法核对');
  return value;
}

export function orderAmount(value: unknown): number {
  if (!isSafeInteger(value, 0)) throw new NonpaymentInputError('原订单金额暂时无法核对');
  return value;
}

/** The text without the blanks around it. */
export const refundReason = (value: unknown): string =>
  is.text(1, 2000).require(textOf(value).trim(), refusal('请填写1至2000字的原因'));
