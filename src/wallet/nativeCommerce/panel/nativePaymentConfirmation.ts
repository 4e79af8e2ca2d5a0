/*
 * Checks a prepared payment against the choice on the screen and makes from it the texts and the
 * review that the member confirms. The quote is compared first, then the order, the payment and
 * the payee. One mismatch throws and nothing is shown, so a confirmation can't mix details of two
 * purchases.
 */
import { paidPostUuid } from '../../../core/ids';
import { isDisplayText, isFilledText } from '../../../core/text';
import { isOpenPayment } from '../../paymentOrder';
import { NativeCommerceError } from '../nativeCommerceError';
import { type NativeCommerceChoice, nativeCommerceQuote, payeeTypeOf } from '../nativeCommerceQuote';
import type { NativeCommerceResult } from '../nativeCommerceResult';
import {
  nativePaymentKey,
  type NativePaymentReview,
  readNativeCollection,
  readNativePaymentPayee,
  sameNativePaymentPayee,
} from '../payment/nativePaymentState';
import { nativePaymentAmount } from './nativePaymentChoice';

/** What the member looks at before WeChat opens. */
export interface NativePaymentConfirmation {
  title: string;
  payeeName: string;
  amountLabel: string;
  review: NativePaymentReview;
}

/**
 * Compared strictly: a field left out of the choice has to be undefined in the quote as well.
 */
const CHOICE_FIELDS = [
  'expectedOfferId',
  'expectedAmountMinor',
  'productType',
  'productId',
  'communityId',
  'creationCodeNonRefundableAccepted',
  'communityAgreementAccepted',
] as const;

function ensure(condition: unknown): asserts condition {
  if (!condition) throw new NativeCommerceError();
}

/** Takes a prepared payment only if it's for what the screen shows, at that price. */
export function readNativePaymentConfirmation(
  prepared: NativeCommerceResult,
  choice: NativeCommerceChoice,
): NativePaymentConfirmation {
  const { order, payment, review } = prepared;
  ensure(order && payment && review);
  const quote = nativeCommerceQuote(prepared.quote);
  ensure(CHOICE_FIELDS.every((field) => quote[field] === choice[field]));
  // The order writes null for no community where the choice may leave the field out, hence the
  // `??`.
  ensure(
    order.status === 'pending_payment' &&
      order.subjectType === choice.productType &&
      order.subjectId === choice.productId &&
      order.communityId === (choice.communityId ?? null) &&
      order.money.paidMinor === choice.expectedAmountMinor &&
      order.payee?.type === payeeTypeOf(quote),
  );
  // Ties the parts together: the review names this payment, and the payment names this order. For
  // a choice of 300, both the order and the review have to say 300.
  ensure(
    review.amountMinor === choice.expectedAmountMinor &&
      payment.id === review.paymentOrderId &&
      payment.businessOrderId === order.id &&
      isOpenPayment(payment),
  );

  const collection = readNativeCollection(review.collection);
  // Throws for a stored review without a payee, so such a review can't be confirmed.
  const payee = readNativePaymentPayee(review.payee);
  ensure(sameNativePaymentPayee(payee, order.payee));
  // Official goes with no service provider, and a merchant with one. A merchant whose provider is
  // null is refused.
  ensure((payee.type === 'official') === (collection.serviceProviderMerchantId === null));
  // The title is shown as it is, so a blank, padded or undisplayable one is refused, not repaired.
  const title = order.subjectTitle;
  ensure(isFilledText(title) && title === title.trim() && isDisplayText(title, 300));

  return {
    title,
    payeeName: payee.displayName,
    amountLabel: nativePaymentAmount(review.amountMinor),
    // The client compares this with the stored review as JSON text, so the order of the fields matters.
    review: {
      reviewId: nativePaymentKey(review.reviewId),
      paymentOrderId: paidPostUuid(review.paymentOrderId),
      attemptId: paidPostUuid(review.attemptId),
      amountMinor: review.amountMinor,
      collection,
      payee,
    },
  };
}
