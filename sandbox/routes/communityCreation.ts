/*
 * Creates a free community and puts its review off until later. All checks run before anything is
 * stored, and the verdict then changes the status and notifies the owner.
 */
import { randomUUID } from 'node:crypto';

import { textOf } from '../../src/core/text';
import { refuse, routes } from '../route';
import { communityView, createCommunity, ownedCommunities } from '../world/communities';

export const communityCreationRoutes = routes({
  'POST /communities': ({ account, body }, world) => {
    const { all } = world.communities;
    const name = textOf(body.name).trim();
    const description = textOf(body.description).trim();
    // Lengths count after trimming, so a single letter between spaces is too short. The fee must
    // be the number 0: a missing fee and the text '0' are refused too.
    if (name.length < 2 || name.length > 100 || description.length > 2000 || body.joinFeeMinor !== 0) {
      throw refuse(422, 'VALIDATION_ERROR', '请检查社群名称和介绍');
    }
    if (ownedCommunities(world, account.id).length > 0) {
      throw refuse(409, 'COMMUNITY_LIMIT_REACHED', '每个账号只能创建一个免费社群');
    }
    // Names are compared exactly, so a difference in capitals makes another name. Communities of
    // any status take up theirs.
    if (all.some((other) => other.name === name))
      throw refuse(409, 'COMMUNITY_NAME_TAKEN', '社群名称已被使用');

    const text = { name, description, facts: { 群主: account.id } };
    const community = createCommunity(randomUUID(), all.length, text, (id) => ({ id }), world.now());
    // While this status lasts, the community stays off the public page, which takes active ones
    // only.
    community.status = 'pending_review';
    community.createdAt = world.timestamp();
    all.push(community);
    // The callback keeps hold of the stored community and changes it in place. Any verdict other
    // than 'approved' suspends it.
    world.later.add('community review', (verdict) => {
      const isApproved = verdict === 'approved';
      community.status = isApproved ? 'active' : 'suspended';
      world.notifications.tell(account.id, {
        category: 'community',
        ...(isApproved
          ? { title: '社群已通过审核', body: `「${name}」已经公开，可以邀请大家加入了。` }
          : { title: '社群未通过审核', body: `「${name}」暂不能公开，如有疑问请通过意见反馈联系平台。` }),
        action: { screen: 'community', entityId: community.id },
      });
    });
    return { ...communityView(world, community), ownerUserId: account.id };
  },
});
