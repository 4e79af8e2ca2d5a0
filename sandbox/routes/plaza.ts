/*
 * Answers the plaza's entries as a page, without posts hidden by a block and narrowed to one
 * subject type if asked.
 */
import { pageOf } from '../answers';
import { routes } from '../route';
import { plazaView } from '../world/plaza';
import { hasBlockBetween } from '../world/safety';

export const plazaRoutes = routes({
  'GET /plaza': (request, world) => {
    const { account, query } = request;
    const entries = world.plaza.all.filter(({ subjectType, subjectId }) => {
      const authorId = subjectType === 'post' ? world.posts.byId(subjectId)?.authorId : undefined;
      // A post that can no longer be found has no author and is hidden too. Entries of other types
      // skip the block check.
      const isHidden = subjectType === 'post' && (!authorId || hasBlockBetween(world, authorId, account.id));
      return !isHidden && (!query.subjectType || query.subjectType === subjectType);
    });
    return pageOf(request, entries, (entry) => plazaView(world, entry, account));
  },
});
