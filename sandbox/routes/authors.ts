/*
 * Shows one member's public profile and works to another member. Both routes first go through
 * authorFor, so a block hides the works as well as the profile.
 */
import { clampedPageOf, found } from '../answers';
import { routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { plazaView } from '../world/plaza';
import { hasBlockBetween } from '../world/safety';

function authorFor(world: World, id: string, reader: Account): Account {
  // A block is treated like an unknown id, so the reader can't tell from the answer that there is
  // one.
  const author = hasBlockBetween(world, id, reader.id) ? null : world.accounts.byId(id);
  return found(author, 'USER_NOT_FOUND', '用户不存在');
}

/** Members as everyone sees them, with what the plaza shows of them. */
export const authorRoutes = routes({
  'GET /search/people/{id}': ({ account, params }, world) => {
    const { id, nickname, avatarUrl, bio, joinedAt } = authorFor(world, params.id, account);
    return { id, nickname, avatarUrl, bio, memberSince: joinedAt };
  },

  'GET /search/people/{id}/works': (request, world) => {
    const { id } = authorFor(world, request.params.id, request.account);
    const { subjectType } = request.query;
    // Each entry is turned into the reader's view before the author is compared. An entry without
    // a view for this reader has no publisher and drops out here, so it doesn't count towards the
    // page either.
    const works = world.plaza.all
      .filter((entry) => !subjectType || entry.subjectType === subjectType)
      .map((entry) => plazaView(world, entry, request.account))
      .filter((work) => work?.publisher.userId === id);
    // Without a subjectType the filter lets all kinds through, and the answer says 'all'.
    return {
      ...clampedPageOf(request, works),
      contractVersion: 'author-public-works-v1',
      visibility: 'approved_public',
      authorId: id,
      subjectType: subjectType ?? 'all',
    };
  },
});
