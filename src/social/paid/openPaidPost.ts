/*
 * Assembles what is needed to buy one post from a reader's account, token and post id. One context
 * joins the phone's ports, the reader's fields and the debit guard, and the gateway, scoped
 * request, journal and commerce client are all built from it. The guards are functions asked at
 * the time of use, so a page that closes later still stops a debit.
 */
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { createScopedPaidPostRequest } from '../../core/request/scopedRequest';
import { createAndroidDiamondReadClient } from '../../wallet/account/createAndroidDiamondReadClient';
import { createAndroidNativeCommerceClient } from '../../wallet/nativeCommerce/createAndroidNativeCommerceClient';
import { phoneCommercePorts } from '../../wallet/nativeCommerce/openNativeCommerceClient';
import { createAndroidPaidPostClient } from '../../wallet/paidPosts/createAndroidPaidPostClient';
import { createPendingPaidPost } from './createPendingPaidPost';

export interface PaidPostReader {
  accountId: string;
  token: string;
  postId: string;
  /** Whether the post's page is still there. */
  isCurrent: () => boolean;
  /** Whether money may move at this moment. */
  isEnabled: () => boolean;
}

export type PaidPostClients = ReturnType<typeof openPaidPost>;

/** All that a member needs to buy one post, on this phone's storage and the platform's server. */
export function openPaidPost({ isEnabled, ...reader }: PaidPostReader) {
  const canDebit = () => reader.isCurrent() && isEnabled();
  // Stricter than canDebit, as the build must allow it too. This one guards commerce orders and
  // payments; the diamond journal is held to canDebit alone.
  const canPay = () => canDebit() && androidProductionBusinessEnabled;
  // Later spreads win, so a reader's field would replace a port of the same name. isEnabled was
  // taken out of the reader and arrives only as part of canDebit.
  const context = { ...phoneCommercePorts(), ...reader, canDebit };
  const gateway = createAndroidPaidPostClient(context);
  const scoped = createScopedPaidPostRequest(context);
  const { wallet } = createAndroidDiamondReadClient({
    accountId: reader.accountId,
    token: reader.token,
    sessionId: context.newKey(),
    request: (path, options = {}) => scoped(path, options, reader.token),
  });
  return {
    gateway,
    wallet,
    journal: createPendingPaidPost({ ...context, gateway }),
    commerce: createAndroidNativeCommerceClient({
      ...context,
      // Depends on the build flag alone, so it can be true while canPay is false because the page
      // has gone.
      isContractAvailable: () => androidProductionBusinessEnabled,
      canCreateOrders: canPay,
      canPay,
    }),
    native: context.native,
    domestic: context.distribution === 'domestic',
  };
}
