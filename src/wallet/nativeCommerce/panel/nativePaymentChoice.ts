/*
 * Turns what a screen offers into a choice, a choice into a quote, and an amount into the text of
 * a price. Reading a post gives null on failure, as there is then nothing to buy, while the other
 * two throw.
 */
import { isSafeInteger } from '../../../core/json';
import { yuanText } from '../../../core/money';
import { readPaidPostOffer } from '../../paidPosts/paidPostReplies';
import { type NativeCommerceCapability, readNativeCommerceCapability } from '../nativeCommerceCapability';
import { NativeCommerceError } from '../nativeCommerceError';
import {
  type NativeCommerceChoice,
  type NativeCommerceQuote,
  nativeCommerceQuote,
} from '../nativeCommerceQuote';

/** Null for a post that has nothing locked, or whose offer can't be read. */
export function nativePaymentChoiceForPost(post: unknown): NativeCommerceChoice | null {
  try {
    const offer = readPaidPostOffer(post);
    if (!offer || offer.unlocked) return null;
    return {
      productType: 'paid_post',
      productId: offer.postId,
      communityId: offer.communityId,
      expectedOfferId: offer.offerId,
      expectedAmountMinor: offer.priceMinor,
    };
  } catch {
    return null;
  }
}

/** Throws unless the capability allows this very product to be paid in the app. */
export function nativePaymentQuoteForChoice(
  choice: NativeCommerceChoice,
  capability: NativeCommerceCapability | null,
): NativeCommerceQuote {
  const { allowed, collectionScene, providerMode } = readNativeCommerceCapability(capability, choice);
  // Being allowed isn't enough: the capability has to name the choice's community too.
  if (!allowed || capability?.communityId !== choice.communityId) throw new NativeCommerceError();
  // The price and offer stay those the member saw; the capability adds just the scene and the
  // provider mode.
  return nativeCommerceQuote({ ...choice, collectionScene, providerMode });
}

/**
 * Zero and negative amounts throw, so the panel can't show them as a price.
 */
export function nativePaymentAmount(amountMinor: unknown): string {
  if (!isSafeInteger(amountMinor, 1)) throw new NativeCommerceError();
  return yuanText(amountMinor);
}
