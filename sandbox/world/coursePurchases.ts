import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Course } from './courses';

const DIAMONDS_PER_FEN = 1;

/** A price in diamonds that holds for a short time. */
export interface CourseQuote {
  quoteId: string;
  userId: string;
  courseId: string;
  priceMinor: number;
  diamondAmount: number;
  expiresAt: string;
}

/** A course that was paid with diamonds. A refund raises `refundedDiamonds`; the status follows from that. */
export interface CourseDiamondPurchase {
  id: string;
  userId: string;
  courseId: string;
  quoteId: string;
  operationKey: string;
  /** The entitlement that the purchase gave. */
  entitlementId: string;
  diamondAmount: number;
  refundedDiamonds: number;
  paidAt: string;
}

/** An operation key under which nothing will be debited any more. */
export interface ClosedKey {
  userId: string;
  operationKey: string;
  terminalId: string;
  finalizedAt: string;
}

export const diamondPriceOf = ({ priceMinor }: Course): number => priceMinor * DIAMONDS_PER_FEN;

/** Who paid which of their courses with diamonds, at a time when the app still let them. */
const EARLIER: [nickname: string, course: string, refundedDiamonds?: number][] = [
  ['林小满', '阳台种菜第一年', 1280],
  ['陈知远', '写读书笔记：从抄一句话到写一页纸'],
];

function createCoursePurchases({ accounts, courses, learning }: World) {
  const all = EARLIER.map(([nickname, title, refundedDiamonds = 0]): CourseDiamondPurchase => {
    const name = `diamond purchase of ${title} by ${nickname}`;
    const userId = accounts.named(nickname).id;
    const course = courses.titled(title);
    const entitlement = learning.entitlementOf(userId, course.id)!;
    return {
      id: idOf(name),
      userId,
      courseId: course.id,
      quoteId: idOf(`quote of ${name}`),
      operationKey: idOf(`key of ${name}`),
      entitlementId: entitlement.id,
      diamondAmount: diamondPriceOf(course),
      refundedDiamonds,
      paidAt: entitlement.startsAt,
    };
  });
  const quotes: CourseQuote[] = [];
  const closedKeys: ClosedKey[] = [];
  return {
    /** All diamond purchases of courses, newest first. */
    all,
    of: (userId: string) => all.filter((purchase) => purchase.userId === userId),
    quotes,
    closedKeys,
  };
}

/** A purchase as its buyer gets it. */
export function courseReceiptView(purchase: CourseDiamondPurchase) {
  const { id, quoteId, courseId, diamondAmount, refundedDiamonds, paidAt } = purchase;
  const refundedStatus = refundedDiamonds === diamondAmount ? 'refunded' : 'partially_refunded';
  const status = refundedDiamonds === 0 ? 'paid' : refundedStatus;
  return {
    kind: 'course_diamond_purchase',
    id,
    quoteId,
    courseId,
    status,
    diamondAmount,
    refundedDiamonds,
    paidAt,
  };
}

declare module '../world' {
  interface World {
    coursePurchases: ReturnType<typeof createCoursePurchases>;
  }
}

addToWorld('coursePurchases', createCoursePurchases);
