import { isDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { is } from '../../core/shape';
import {
  agreesWithItsRefunds,
  COURSE_DIAMOND_RECEIPT_STATUSES,
  type CourseDiamondReceipt,
} from '../purchase/diamond/courseDiamondRecords';
import { type CourseRefundOwner, isSameOwner } from './refundPort';
import { diamondCount, MAX_DIAMONDS } from './refundRequest';

export const receiptOf = (courseId: string) =>
  is
    .record({
      id: isUuidText,
      quoteId: isUuidText,
      courseId: is.equal(courseId),
      status: is.oneOf(COURSE_DIAMOND_RECEIPT_STATUSES),
      diamondAmount: diamondCount,
      refundedDiamonds: is.integer(0, MAX_DIAMONDS),
      paidAt: isDateTime,
    })
    .where((receipt) => receipt.refundedDiamonds <= receipt.diamondAmount && agreesWithItsRefunds(receipt));

/** A purchase is known from the server's history, or from this phone's own record of it. */
export type CourseRefundPurchase = { receipt: CourseDiamondReceipt } & (
  | { history: CourseRefundOwner; original?: never }
  | { history?: never; original: CourseRefundOwner & { operationKey: string } }
);

export const remainingDiamonds = ({ receipt }: CourseRefundPurchase): number =>
  receipt.diamondAmount - receipt.refundedDiamonds;

export function sameCourseRefundPurchase(a: CourseRefundPurchase, b: CourseRefundPurchase): boolean {
  const fixed = ['id', 'courseId', 'quoteId', 'paidAt'] as const;
  if (fixed.some((field) => a.receipt[field] !== b.receipt[field])) return false;
  if (a.history) return b.history !== undefined && isSameOwner(a.history, b.history);
  return a.original.operationKey === b.original?.operationKey;
}
