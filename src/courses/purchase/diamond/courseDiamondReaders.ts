/*
 * Checks unknown values field by field and answers them as a typed quote or receipt, or throws a
 * refusal with a sentence for the user. A receipt can be read only against its quote, so the quote
 * has to be read first.
 */
import { isDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { courseDiamondRecord } from '../../entitlement/courseEntitlement';
import {
  agreesWithItsRefunds,
  COURSE_DIAMOND_RECEIPT_STATUSES,
  type CourseDiamondQuote,
  type CourseDiamondReceipt,
  endsAfterItsStart,
} from './courseDiamondRecords';

// The strict readers of the Android client. The keyed journal has looser ones in `courseDiamondValidators.ts`.

export const courseDiamondUnavailable = '课程钻石购买尚未开放，当前不会扣钻。';

export const courseDiamondInteger = (value: unknown, minimum = 0): value is number =>
  isSafeInteger(value, minimum);

export function readCourseDiamondQuote(value: unknown, courseId: string): CourseDiamondQuote {
  const quote = is
    .record({
      quoteId: is.string,
      courseId: is.equal(courseId),
      title: is.filled(500),
      currency: is.equal('CNY'),
      priceMinor: is.integer(1),
      diamondAmount: is.integer(1),
      validityDays: is.nullable(is.integer(1)),
      createdAt: isDateTime,
      expiresAt: isDateTime,
    })
    .where(endsAfterItsStart)
    .require(courseDiamondRecord(value), refusal('课程报价暂不完整，请重新获取报价'));
  // The result isn't used: the call is there for its check of the id, which is returned as it
  // came.
  nativeEntityId(quote.quoteId);
  return quote;
}

/** A receipt of this quote. Against one that is `held`, it's the same receipt and its refunds haven't shrunk. */
export function readCourseDiamondReceipt(
  value: unknown,
  quote: CourseDiamondQuote,
  held?: CourseDiamondReceipt | null,
): CourseDiamondReceipt {
  const mismatch = refusal('课程支付回执与原记录不符，已保留原请求，请稍后查询');
  // With a quote of 100 and a held receipt with 40 refunded, 41 passes and 39 or 101 doesn't; with
  // none held, the range is 0 to 100. The status must also agree with the count, so
  // `partially_refunded` with all 100 is refused. Ids are compared to the letter, and another
  // letter case fails.
  const receipt = is
    .record({
      id: held ? is.equal(held.id) : is.string,
      quoteId: is.equal(quote.quoteId),
      courseId: is.equal(quote.courseId),
      status: is.oneOf(COURSE_DIAMOND_RECEIPT_STATUSES),
      diamondAmount: is.equal(quote.diamondAmount),
      refundedDiamonds: is.integer(held?.refundedDiamonds ?? 0, quote.diamondAmount),
      paidAt: isDateTime,
    })
    .where(agreesWithItsRefunds)
    .require(courseDiamondRecord(value), mismatch);
  nativeEntityId(receipt.id);
  return receipt;
}
