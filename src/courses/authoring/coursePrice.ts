import { isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { typedYuan, yuanToFen } from '../../core/money';
import { textOf } from '../../core/text';
import type { ManagedCourse } from './managedCourse';

export const MAX_PRICE_MINOR = 100_000_000;

/** The fen of a typed price. */
export function coursePriceInput(text: unknown): number {
  const minor = yuanToFen(textOf(text).trim(), { max: MAX_PRICE_MINOR });
  if (minor === null) throw new NonpaymentInputError('请填写0至1000000元的课程价格，最多两位小数');
  return minor;
}

/** A saved price as its field shows it: yuan with two decimals. */
export const coursePriceDisplay = (priceMinor: unknown): string => typedYuan(savedPrice(priceMinor));

/** The price that a draft asks for. A published course keeps its price. */
export function courseDraftPriceMinor(
  course: Pick<ManagedCourse, 'status' | 'priceMinor'>,
  { price }: { price?: string },
): number {
  const minor = price === undefined ? savedPrice(course.priceMinor) : coursePriceInput(price);
  if (course.status === 'published' && minor !== course.priceMinor) {
    throw new NonpaymentInputError('已发布课程价格保持锁定，不能通过内容编辑改价');
  }
  return minor;
}

function savedPrice(minor: unknown): number {
  if (!isSafeInteger(minor, 0, MAX_PRICE_MINOR))
    throw new NonpaymentInputError('课程价格信息不完整，不能保存');
  return minor;
}
