import { randomUUID } from 'node:crypto';

import { oncePerKey, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { MemberOrder, PostPurchase } from '../world/memberOrders';

/** Newest first. */
function ordersOf(world: World, account: Account): MemberOrder[] {
  const orders: MemberOrder[] = [...world.payments.sales.map(({ order }) => order), ...world.pastOrders];
  return orders.filter(({ buyerUserId }) => buyerUserId === account.id);
}

function paidPostOf(world: World, id: string) {
  const post = world.posts.byId(id);
  if (!post?.paid) throw refuse(404, 'PAID_POST_NOT_FOUND', '付费内容不存在');
  return { post, offer: post.paid };
}

const purchaseOf = (world: World, account: Account, postId: string) =>
  world.postPurchases.find((one) => one.postId === postId && one.userId === account.id) ?? null;

/** What members bought, and posts that are sold for diamonds. */
export const diamondRoutes = routes({
  'GET /orders/mine/page': (request, world) =>
    pageOf(
      request,
      ordersOf(world, request.account).filter(({ subjectType }) => subjectType !== 'diamond'),
    ),

  'GET /orders/{id}': ({ account, params }, world) =>
    ordersOf(world, account).find(({ id }) => id === params.id) ??
    refuse(404, 'ORDER_NOT_FOUND', '订单不存在'),

  'GET /posts/paid-capabilities': () => ({ diamondPaymentsEnabled: true, paymentsEnabled: false }),

  'GET /posts/{id}/diamond-purchase': ({ account, params }, world) => purchaseOf(world, account, params.id),

  'POST /posts/{id}/diamond-purchase': (request, world) => {
    const { account, params, body } = request;
    const { post, offer } = paidPostOf(world, params.id);
    return oncePerKey(request, world, () => {
      const { availableDiamonds, accountRestricted } = world.diamonds.of(account.id);
      if (body.offerId !== offer.offerId || purchaseOf(world, account, post.id)) {
        throw refuse(409, 'OFFER_CHANGED', '报价或授权已变化');
      }
      if (accountRestricted) throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
      if (availableDiamonds < offer.diamondAmount) {
        throw refuse(422, 'PAID_DIAMOND_INSUFFICIENT', '钻石不足');
      }
      const purchase: PostPurchase = {
        id: randomUUID(),
        userId: account.id,
        postId: post.id,
        offerId: offer.offerId,
        diamondAmount: offer.diamondAmount,
        status: 'paid',
        paidAt: new Date(world.now()).toISOString(),
      };
      world.postPurchases.push(purchase);
      world.diamonds.move(account.id, 'paid_post', -offer.diamondAmount, 'post', post.id);
      return purchase;
    });
  },
});
