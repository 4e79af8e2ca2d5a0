/*
 * Joins published and unpublished posts, keeps those of the requesting account and answers them as
 * a page.
 */
import { pageOf } from '../answers';
import { routes } from '../route';
import { postView } from '../world/posts';

/** A member's own posts in every state, the newest first. */
export const ownPostRoutes = routes({
  'GET /posts': (request, world) => {
    const { account } = request;
    // Spreading into a new array keeps the sort from reordering the world's own lists.
    const posts = [...world.posts.all, ...world.unpublishedPosts]
      .filter(({ authorId }) => authorId === account.id)
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    return pageOf(request, posts, (post) => ({
      ...postView(world, post, account),
      tipDiamondCount: 0,
    }));
  },
});
