/*
 * Sells goods for payment inside the app and tells beforehand whether such a sale would go
 * through. Both routes rely on offerOf: the capability route turns its refusal into an answer with
 * allowed set to false, while the order route lets it stop the sale. The payee that offerOf
 * settles on also picks the merchant kind in the capability answer.
 */
import { found, oncePerKey } from '../answers';
import { Refusal, refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { goods } from '../world/goods';
import type { Offer } from '../world/payments';

/** What belongs to a community is collected by its merchant, unless the goods name a payee themselves. */
function offerOf(request: SandboxRequest<never, Account>, world: World): Offer {
  const { subjectType, communityId = null } = request.body;
  const offer = found(goods.get(subjectType), 'PRODUCT_UNAVAILABLE', '商品不存在').offer(request, world);
  // A missing communityId has become null above, so goods without a community match only a request
  // that names none.
  if ((offer.communityId ?? null) !== communityId) throw refuse(409, 'PRODUCT_UNAVAILABLE', '所属社群不一致');
  const community = world.communities.byId(String(communityId));
  if (offer.payee || !community) return offer;
  const merchant = world.merchants.of(community.id);
  // A missing merchant and a closed one share the code APP_NOT_READY, by which permissionFor tells
  // this case from other refusals.
  if (!merchant || world.payments.closedMerchants.has(community.id)) {
    throw refuse(409, 'APP_NOT_READY', '商户暂不可收款');
  }
  return { ...offer, payee: { type: 'merchant', displayName: merchant.legalName } };
}

function permissionFor(request: SandboxRequest<never, Account>, world: World) {
  try {
    const isMerchant = offerOf(request, world).payee?.type === 'merchant';
    return {
      allowed: true,
      status: 'enabled',
      reasonCode: 'APP_READY',
      channel: 'wechat',
      paymentProduct: 'app',
      collectionScene: isMerchant ? 'community_merchant' : 'platform_direct',
      providerMode: isMerchant ? 'wechat_partner' : 'wechat_direct',
    };
  } catch (refusal) {
    // Only a refusal is turned into an answer; other errors go on up.
    if (!(refusal instanceof Refusal)) throw refusal;
    const isMerchantClosed = refusal.code === 'APP_NOT_READY';
    return {
      allowed: false,
      status: isMerchantClosed ? 'merchant_unavailable' : 'disabled',
      reasonCode: isMerchantClosed ? 'APP_NOT_READY' : 'PRODUCT_UNAVAILABLE',
      channel: null,
      paymentProduct: null,
      collectionScene: null,
      providerMode: null,
    };
  }
}

/** Orders for content that is paid with WeChat inside the app. */
export const appOrderRoutes = routes({
  'GET /commerce/app-capabilities'(request, world) {
    // offerOf reads a body, so the query is put into that shape under the field names of an order.
    const { productType, productId, communityId } = request.query;
    const body = { subjectType: productType, subjectId: productId, communityId };
    return {
      ...request.query,
      virtualProduct: goods.get(productType)?.virtual ?? false,
      ...permissionFor({ ...request, body }, world),
    };
  },

  'POST /commerce/app-orders'(request, world) {
    const { account, body } = request;
    const { order, commercePayment } = oncePerKey(request, world, () => {
      const offer = offerOf(request, world);
      // The comparison is strict and comes before the sale: at a price of 1990, an expected 1990
      // passes, while 1900 or the text '1990' is refused.
      if (offer.priceMinor !== body.expectedAmountMinor) throw refuse(409, 'PRICE_CHANGED', '价格已变化');
      return world.payments.sell({
        ...offer,
        subjectType: String(body.subjectType),
        buyerUserId: account.id,
      });
    });
    return { order, commercePayment, paymentProduct: 'app' };
  },
});
