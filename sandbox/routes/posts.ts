/*
 * Serves published posts with their likes, saves and comments, and a public view for strangers.
 * postFor is the common way in: it turns a block between author and reader into the same 404 as a
 * missing post, and commentsFor builds on it. Reactions and new comments are written into the
 * world's own objects, so later reads show them. Reading a single post looks for an unpublished
 * one first.
 */
import { randomUUID } from 'node:crypto';

import { clampedPageOf, found, pageOf, textOf } from '../answers';
import { openRoutes, refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Comment, commentAdded, commentView, type Post, postView } from '../world/posts';
import { reactionCount, toggleReaction } from '../world/reactions';
import { hasBlockBetween } from '../world/safety';
import { unpublishedPostFor } from '../world/unpublishedPosts';
import { communityOf, managedCommunity } from './communities';

/** Answers the post, or a 404 if the reader may not see it. */
function postFor(world: World, id: string, reader: Account): Post {
  const post = world.posts.byId(id);
  // An unknown id leaves this undefined, and found then refuses the missing post itself.
  const isHidden = post && hasBlockBetween(world, post.authorId, reader.id);
  return found(isHidden ? null : post, 'POST_NOT_FOUND', '内容不存在');
}

/** A post's comments, oldest first. A block between writer and reader hides a comment. */
function commentsFor(world: World, postId: string, reader: Account): Comment[] {
  // Goes through postFor, so comments cannot be read where the post itself is hidden.
  const { id } = postFor(world, postId, reader);
  return world.posts.commentsOf(id).filter(({ authorId }) => !hasBlockBetween(world, authorId, reader.id));
}

/** Posts, and what members think and say of them. */
export const postRoutes = routes({
  'GET /communities/{id}/posts/page': (request, world) => {
    const { account, params } = request;
    // Blocked authors are removed before the page is cut, so their posts do not leave gaps in it.
    const posts = world.posts
      .newestOf(communityOf(world, params.id).id)
      .filter(({ authorId }) => !hasBlockBetween(world, authorId, account.id));
    return pageOf(request, posts, (post) => postView(world, post, account));
  },

  'GET /posts/{id}': ({ account, params }, world) =>
    postView(
      world,
      unpublishedPostFor(world, params.id, account) ?? postFor(world, params.id, account),
      account,
    ),

  'POST /posts/{id}/like': ({ account, params }, world) => {
    // The set of likes belongs to the stored post, and toggling changes it in place. The count is
    // taken afterwards and includes the change.
    const { likes } = postFor(world, params.id, account);
    return { active: toggleReaction(likes, account.id), count: reactionCount(likes) };
  },

  'POST /posts/{id}/save': ({ account, params }, world) => {
    const { saves } = postFor(world, params.id, account);
    return { active: toggleReaction(saves, account.id), count: reactionCount(saves) };
  },

  'POST /posts/{id}/feature': ({ account, params, body }, world) => {
    // The post is looked up before the right is checked, because its community decides which right
    // is needed.
    const post = postFor(world, params.id, account);
    managedCommunity(world, post.communityId, account, 'content.manage');
    // Sets the flag instead of toggling it. Anything but a literal true, such as a missing field,
    // takes the post out of the featured ones.
    post.featured = body.featured === true;
    return { id: post.id, communityId: post.communityId, featured: post.featured };
  },

  // The comments come as a page when one is asked for, and otherwise as a bare list.
  'GET /posts/{id}/comments': (request, world) => {
    const comments = commentsFor(world, request.params.id, request.account);
    const view = (comment: Comment) => commentView(world, comment);
    return request.query.page === undefined ? comments.map(view) : pageOf(request, comments, view);
  },

  // Pinned comments come first; comments of the same moment stand in the order of their ids.
  'GET /posts/{id}/comments/page': (request, world) => {
    // commentsFor returns a filtered copy, so sorting in place leaves the stored order alone. A
    // pinned comment from 12:00 comes before an unpinned one from 11:00; times count only between
    // two of the same kind.
    const comments = commentsFor(world, request.params.id, request.account).sort(
      (a, b) =>
        Number(b.pinned) - Number(a.pinned) ||
        Date.parse(a.createdAt) - Date.parse(b.createdAt) ||
        (a.id < b.id ? -1 : 1),
    );
    return clampedPageOf(request, comments, (comment) => commentView(world, comment));
  },

  'POST /posts/{id}/comments': ({ account, params, body }, world) => {
    // These are the comments the writer can see. A reply to one that is hidden by a block is thus
    // refused like a reply to a missing one.
    const comments = commentsFor(world, params.id, account);
    const { parentCommentId = null } = body;
    const text = textOf(body.body);
    // The limit applies to the text as textOf returns it: 2,000 characters pass and 2,001 do not.
    if (!text || text.length > 2000) throw refuse(400, 'VALIDATION_ERROR', '评论内容无效');
    if (parentCommentId !== null && !comments.some(({ id }) => id === parentCommentId)) {
      throw refuse(404, 'COMMENT_NOT_FOUND', '评论不存在');
    }
    const comment: Comment = {
      id: randomUUID(),
      postId: params.id,
      parentCommentId: parentCommentId as string | null,
      authorId: account.id,
      body: text,
      createdAt: world.timestamp(),
      pinned: false,
    };
    // Pushed to the post's own list, since the array above is a filtered copy and would lose the
    // comment. Listeners of the event then find it already stored.
    world.posts.commentsOf(params.id).push(comment);
    commentAdded.emit(comment, world);
    return commentView(world, comment);
  },
});

/** Strangers see the free text of what stands in the plaza. */
export const publicPostRoutes = openRoutes({
  'GET /public/posts/{id}': ({ params }, { plaza, posts }) => {
    // A post that is not in the plaza gets the same 404 as one that does not exist, so a stranger
    // cannot tell them apart.
    const isPublic = plaza.all.some(({ subjectId }) => subjectId === params.id);
    const { id, title, body } = found(
      isPublic ? posts.byId(params.id) : null,
      'POST_NOT_FOUND',
      '内容不存在',
    );
    // The fields are picked by name, so a paid part or other data of the post does not reach the
    // public answer.
    return { id, title, body };
  },
});
