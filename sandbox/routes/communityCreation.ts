import { randomUUID } from 'node:crypto';

import { textOf } from '../../src/core/text';
import { refuse, routes } from '../route';
import { communityView, createCommunity, ownedCommunities } from '../world/communities';

export const communityCreationRoutes = routes({
  'POST /communities': ({ account, body }, world) => {
    const { all } = world.communities;
    const name = textOf(body.name).trim();
    const description = textOf(body.description).trim();
    if (name.length < 2 || name.length > 100 || description.length > 2000 || body.joinFeeMinor !== 0) {
      throw refuse(422, 'VALIDATION_ERROR', '请检查社群名称和介绍');
    }
    if (ownedCommunities(world, account.id).length > 0) {
      throw refuse(409, 'COMMUNITY_LIMIT_REACHED', '每个账号只能创建一个免费社群');
    }
    if (all.some((other) => other.name === name))
      throw refuse(409, 'COMMUNITY_NAME_TAKEN', '社群名称已被使用');

    const text = { name, description, facts: { 群主: account.id } };
    const community = createCommunity(randomUUID(), all.length, text, (id) => ({ id }), world.now());
    community.status = 'pending_review';
    community.createdAt = world.timestamp();
    all.push(community);
    world.later.add('community review', (verdict) => {
      community.status = verdict === 'approved' ? 'active' : 'suspended';
    });
    return { ...communityView(world, community), ownerUserId: account.id };
  },
});
