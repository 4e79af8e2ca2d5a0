import { isDateTime } from '../../../core/dateTime';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { REDEMPTION_TARGETS } from './prepareBusinessAction';

const paidPreview = is
  .record({
    codeId: isFilledText,
    kind: is.oneOf(REDEMPTION_TARGETS),
    targetId: isFilledText,
    targetOptionId: is.nullable(isFilledText),
    targetTitle: isFilledText,
    communityId: isFilledText,
    communityName: isFilledText,
    discountBps: is.integer(1, 9999),
    promoterUserId: is.nullable(isFilledText),
    validUntil: isDateTime,
    requiresPayment: is.equal(true),
    joinAgreement: is.nullable(is.string),
  })
  .where(({ validUntil }) => Date.parse(validUntil) > serverNow());

/** What a code is for that only gives a discount. */
export type PaidRedemptionPreview = Checked<typeof paidPreview>;

export const validPaidRedemptionPreview = (reply: unknown): reply is PaidRedemptionPreview =>
  paidPreview.read(reply) !== null;
