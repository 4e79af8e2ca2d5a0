import { randomUUID } from 'node:crypto';

import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';
import type { Comment } from '../world/posts';
import { hasBlockBetween, visiblePost } from '../world/safety';
import { publisherView } from '../world/views';

/** Oldest first, without those of people between whom and the reader there's a block. */
function commentsFor(world: World, postId: string, reader: Account) {
  const { id } = visiblePost(world, postId, reader);
  return world.posts.commentsOf(id).filter(({ authorId }) => !hasBlockBetween(world, authorId, reader.id));
}

function commentView(world: World, { authorId, ...comment }: Comment) {
  return { ...comment, author: publisherView(world, authorId) };
}

/** What members say under posts, and what they do against each other. */
export const postRoutes = routes({
  // A page when one is asked for, and otherwise all of them as a bare list.
  'GET /posts/{id}/comments': (request, world) => {
    const comments = commentsFor(world, request.params.id, request.account);
    if (request.query.page === undefined) return comments.map((comment) => commentView(world, comment));
    const page = pageOf(request, comments);
    return { ...page, items: page.items.map((comment) => commentView(world, comment)) };
  },

  'POST /posts/{id}/comments': ({ account, params, body }, world) => {
    const comments = commentsFor(world, params.id, account);
    const { parentCommentId = null } = body;
    const text = typeof body.body === 'string' ? body.body.trim() : '';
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
      createdAt: new Date(world.now()).toISOString(),
      pinned: false,
    };
    world.posts.commentsOf(params.id).push(comment);
    return commentView(world, comment);
  },

  'POST /posts/{id}/feature': ({ account, params, body }, world) => {
    const post = visiblePost(world, params.id, account);
    const membership = membershipOf(world.communities.byId(post.communityId)!, account.id);
    if (!membership?.capabilities.includes('content.manage')) throw refuse(403, 'FORBIDDEN', '没有管理权限');
    post.featured = body.featured === true;
    return { featured: post.featured };
  },

  'POST /reports': ({ account, body }, world) => {
    const { targetType, targetId, reason, detail } = body;
    if (![targetType, targetId, reason, detail].every((text) => typeof text === 'string' && text)) {
      throw refuse(400, 'VALIDATION_ERROR', '举报内容无效');
    }
    const report = {
      id: randomUUID(),
      reporterUserId: account.id,
      targetType: String(targetType),
      targetId: String(targetId),
      reason: String(reason),
      detail: String(detail),
      status: 'submitted' as const,
      createdAt: new Date(world.now()).toISOString(),
    };
    world.reports.push(report);
    return report;
  },

  'GET /me/blocked-users': ({ account }, world) =>
    world.blocks
      .filter(({ byId }) => byId === account.id)
      .map(({ userId, blockedAt }) => ({
        userId,
        nickname: publisherView(world, userId).nickname,
        blockedAt,
      })),

  'POST /users/{id}/block': ({ account, params }, world) => {
    const { id } = params;
    if (!world.accounts.byId(id) || id === account.id) throw refuse(404, 'USER_NOT_FOUND', '用户不存在');
    if (!world.blocks.some(({ byId, userId }) => byId === account.id && userId === id)) {
      world.blocks.push({ byId: account.id, userId: id, blockedAt: new Date(world.now()).toISOString() });
    }
    return { blocked: true };
  },
});
