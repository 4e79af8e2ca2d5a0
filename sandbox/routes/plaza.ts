import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { reactionCount, toggleReaction } from '../world/reactions';
import { plazaView, postView } from '../world/views';

function postOf(world: World, id: string) {
  const post = world.posts.byId(id);
  if (!post) throw refuse(404, 'POST_NOT_FOUND', '内容不存在');
  return post;
}

export const plazaRoutes = routes({
  'GET /plaza': (request, world) => {
    const { subjectType } = request.query;
    const entries = world.plaza.all.filter((entry) => !subjectType || entry.subjectType === subjectType);
    const page = pageOf(request, entries);
    return { ...page, items: page.items.map((entry) => plazaView(world, entry, request.account)) };
  },

  'GET /posts/{id}': ({ account, params }, world) => postView(world, postOf(world, params.id), account),

  'POST /posts/{id}/like': ({ account, params }, world) => {
    const { likes } = postOf(world, params.id);
    return { active: toggleReaction(likes, account.id), count: reactionCount(likes) };
  },

  'POST /posts/{id}/save': ({ account, params }, world) => {
    const { saves } = postOf(world, params.id);
    return { active: toggleReaction(saves, account.id), count: reactionCount(saves) };
  },
});
