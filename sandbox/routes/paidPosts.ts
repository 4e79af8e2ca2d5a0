/*
 * Sells paid posts in two ways. As goods of the kind paid_post they get an offer with a price in
 * money; through the diamond route they are paid from the account's diamonds and recorded in
 * world.postPurchases. Both compare the offer id the client saw with the current one, so a changed
 * offer is refused instead of sold.
 */
import { randomUUID } from 'node:crypto';

import { found, oncePerKey } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { goods } from '../world/goods';
import { isUnlocked, type PostPurchase, postPurchased } from '../world/posts';

/**
 * Answers null instead of undefined, since the GET route passes this on as its answer.
 */
const purchaseOf = (world: World, account: Account, postId: string) =>
  world.postPurchases.find((one) => one.postId === postId && one.userId === account.id) ?? null;

goods.add('paid_post', {
  virtual: true,
  offer({ account, body }, world) {
    const post = found(world.posts.byId(String(body.subjectId)), 'POST_NOT_FOUND', '图文不存在');
    const { offerId, priceMinor } = found(post.paid, 'PAID_POST_NOT_FOUND', '付费内容不存在');
    // A request without expectedOfferId accepts the current offer. A post that is already unlocked
    // is refused with the same code as a changed offer.
    if ((body.expectedOfferId ?? offerId) !== offerId || isUnlocked(world, post, account)) {
      throw refuse(409, 'OFFER_CHANGED', '报价或授权已变化');
    }
    const { id: subjectId, title: subjectTitle, communityId } = post;
    // The paid order itself unlocks the post.
    return { subjectId, subjectTitle, communityId, priceMinor, deliver() {} };
  },
});

/** Posts that are sold for diamonds. */
export const paidPostRoutes = routes({
  'GET /posts/paid-capabilities': () => ({
    diamondPaymentsEnabled: true,
    paymentsEnabled: true,
    publishingEnabled: true,
    privateAttachmentsEnabled: true,
  }),

  'GET /posts/{id}/diamond-purchase': ({ account, params }, world) => purchaseOf(world, account, params.id),

  'POST /posts/{id}/diamond-purchase': (request, world) => {
    const { account, params, body } = request;
    const offer = found(world.posts.byId(params.id)?.paid, 'PAID_POST_NOT_FOUND', '付费内容不存在');
    return oncePerKey(request, world, () => {
      const { availableDiamonds, accountRestricted } = world.diamonds.of(account.id);
      // An earlier purchase of the post stops a second one here, even if the new request comes
      // under another key.
      if (body.offerId !== offer.offerId || purchaseOf(world, account, params.id)) {
        throw refuse(409, 'OFFER_CHANGED', '报价或授权已变化');
      }
      if (accountRestricted) throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
      // An exact balance is enough: 100 diamonds buy an offer of 100, while 99 are refused.
      if (availableDiamonds < offer.diamondAmount) {
        throw refuse(422, 'PAID_DIAMOND_INSUFFICIENT', '钻石不足');
      }
      // The offer's id and amount are copied, so the purchase keeps what was agreed at that
      // moment.
      const purchase: PostPurchase = {
        id: randomUUID(),
        userId: account.id,
        postId: params.id,
        offerId: offer.offerId,
        diamondAmount: offer.diamondAmount,
        status: 'paid',
        paidAt: world.timestamp(),
      };
      // The checks above come first because nothing below undoes a step. The purchase is recorded
      // and the diamonds are taken off before the event goes out, so its listeners find both in
      // place.
      world.postPurchases.push(purchase);
      world.diamonds.move(account.id, 'paid_post', -offer.diamondAmount, 'post', params.id);
      postPurchased.emit(purchase, world);
      return purchase;
    });
  },
});
