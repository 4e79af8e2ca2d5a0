import { pageOf } from '../answers';
import { routes } from '../route';
import { reactionCount, toggleReaction } from '../world/reactions';
import { hasBlockBetween, visiblePost } from '../world/safety';
import { plazaView, postView } from '../world/views';

export const plazaRoutes = routes({
  'GET /plaza': (request, world) => {
    const { account, query } = request;
    const entries = world.plaza.all.filter(({ subjectType, subjectId }) => {
      const authorId = subjectType === 'post' ? world.posts.byId(subjectId)?.authorId : undefined;
      const isHidden = authorId !== undefined && hasBlockBetween(world, authorId, account.id);
      return !isHidden && (!query.subjectType || query.subjectType === subjectType);
    });
    const page = pageOf(request, entries);
    return { ...page, items: page.items.map((entry) => plazaView(world, entry, account)) };
  },

  'GET /posts/{id}': ({ account, params }, world) =>
    postView(world, visiblePost(world, params.id, account), account),

  'POST /posts/{id}/like': ({ account, params }, world) => {
    const { likes } = visiblePost(world, params.id, account);
    return { active: toggleReaction(likes, account.id), count: reactionCount(likes) };
  },

  'POST /posts/{id}/save': ({ account, params }, world) => {
    const { saves } = visiblePost(world, params.id, account);
    return { active: toggleReaction(saves, account.id), count: reactionCount(saves) };
  },
});
