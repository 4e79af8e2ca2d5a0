import { clampedPageOf } from '../answers';
import { routes } from '../route';
import { postView } from '../world/posts';
import { hasBlockBetween } from '../world/safety';

/** The posts that a member has saved. One that a block hides stays in the list, without its content. */
export const savedPostRoutes = routes({
  'GET /posts/saved/page': (request, world) => {
    const { account } = request;
    const saved = world.posts.all.filter(({ saves }) => saves.by.has(account.id));
    return clampedPageOf(request, saved, (post) => {
      const { id, title, body, author } = postView(world, post, account);
      const isHidden = hasBlockBetween(world, post.authorId, account.id);
      return { postId: id, post: isHidden ? null : { id, title, body, author } };
    });
  },

  'DELETE /posts/{id}/save': ({ account, params }, world) => {
    world.posts.byId(params.id)?.saves.by.delete(account.id);
    return { postId: params.id, saved: false };
  },
});
