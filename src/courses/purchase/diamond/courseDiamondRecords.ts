export const COURSE_DIAMOND_RECEIPT_STATUSES = ['paid', 'partially_refunded', 'refunded'] as const;

/** Fixes the price of a course in diamonds for a short time. */
export interface CourseDiamondQuote {
  quoteId: string;
  courseId: string;
  title: string;
  currency: 'CNY';
  priceMinor: number;
  diamondAmount: number;
  /** Null where the entitlement decides how long the course stays open. */
  validityDays: number | null;
  createdAt: string;
  expiresAt: string;
}

/** Proves a debit, and says how much of it has come back since. */
export interface CourseDiamondReceipt {
  id: string;
  quoteId: string;
  courseId: string;
  status: (typeof COURSE_DIAMOND_RECEIPT_STATUSES)[number];
  diamondAmount: number;
  refundedDiamonds: number;
  paidAt: string;
}

export const endsAfterItsStart = ({ createdAt, expiresAt }: CourseDiamondQuote): boolean =>
  Date.parse(expiresAt) > Date.parse(createdAt);

export const isQuoteExpired = ({ expiresAt }: CourseDiamondQuote, now: number): boolean =>
  Date.parse(expiresAt) <= now;

/** Whether the status is the one that the refunded diamonds make. */
export function agreesWithItsRefunds(receipt: CourseDiamondReceipt): boolean {
  const { status, diamondAmount, refundedDiamonds } = receipt;
  if (refundedDiamonds === 0) return status === 'paid';
  return status === (refundedDiamonds === diamondAmount ? 'refunded' : 'partially_refunded');
}
