import { uuid } from '../../core/ids';
import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { currentCommerceClientPlatform, runtimeConfig } from '../../core/release/runtimeConfig';
import type { ApiRequest } from '../../core/request/apiClient';
import type { ProviderPaymentContext } from '../../ios/checkout/hosted/useProviderPayments';
import { type OrderIntent, readOrderIntent } from '../../ios/checkout/orderIntent';
import type { StorePurchaseContext } from '../../ios/store/storePurchases';

export interface CheckoutMeans {
  token: string;
  request: ApiRequest;
  store: Pick<StorePurchaseContext, 'startPurchase'> | null;
  payments: Pick<ProviderPaymentContext, 'startProviderPayment'> | null;
}

/** What an app store is asked for, or null for an order that is paid elsewhere. */
function storeProductOf({ channel, clientPayload }: OrderIntent['payment']) {
  const { productId, appAccountToken, obfuscatedAccountId } = clientPayload ?? {};
  if (channel === 'apple_iap') {
    if (!productId || !appAccountToken) throw new Error('Apple IAP 社群会员商品配置不完整');
    return {
      productId,
      productType: 'subs',
      consumable: false,
      appleAccountToken: appAccountToken,
      successMessage: 'App Store 验单成功，社群会员已经开通',
    } as const;
  }
  if (channel !== 'google_play') return null;
  if (!productId || !obfuscatedAccountId) throw new Error('Google Play 社群会员商品配置不完整');
  return {
    productId,
    consumable: true,
    googleObfuscatedAccountId: obfuscatedAccountId,
    successMessage: 'Google Play 验单成功，社群会员已经开通',
  };
}

/** Orders a membership and hands it to the channel that the server chose. A store speaks in its own banner. */
export async function startMembershipCheckout(communityId: string, means: CheckoutMeans): Promise<string> {
  const { token, request, store, payments } = means;
  const body = JSON.stringify({
    subjectType: 'community_membership',
    subjectId: communityId,
    clientPlatform: currentCommerceClientPlatform(),
    preferredChannel: runtimeConfig.domesticPaymentChannel,
    idempotencyKey: `mobile-membership-${uuid()}`,
  });
  const intent = readOrderIntent(await request('/orders', { method: 'POST', body }, token));
  const target = { targetScreen: 'community', targetEntityId: communityId } as const;
  const product = storeProductOf(intent.payment);
  if (product) {
    if (!store) throw new Error('应用商店购买能力未安全启用');
    await store.startPurchase({ kind: 'commerce', recordId: intent.order.id, ...product, ...target });
    return '';
  }
  if (!payments) throw new Error('外部支付能力未安全启用');
  const successMessage = mobileUserCopy('服务端验签成功，社群会员已经开通');
  return payments.startProviderPayment({ intent, successMessage, ...target });
}
