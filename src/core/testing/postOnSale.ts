import type { Sandbox } from '../../../sandbox/sandbox';

/** A post that the demo member hasn't bought, as a screen would offer it and as the server would quote it. */
export function postOnSale({ world }: Pick<Sandbox, 'world'>) {
  const post = world.posts.titled('一个人走山，我会提前做的七件事');
  const choice = {
    productType: 'paid_post',
    productId: post.id,
    communityId: post.communityId,
    expectedAmountMinor: post.paid!.priceMinor,
    expectedOfferId: post.paid!.offerId,
  } as const;
  const quote = { ...choice, collectionScene: 'community_merchant', providerMode: 'wechat_partner' } as const;
  return { post, choice, quote };
}
