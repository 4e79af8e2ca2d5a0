/*
 * Shows content managers the posts, comments and reports of a community and lets them decide each
 * report once. The lists are cut down to the community that `managedCommunity` returns for the
 * `content.manage` permission. Deciding a report may hide its target, and it leaves an entry in
 * the audit.
 */
import { countedPageOf, found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { type Account, publisherView } from '../world/accounts';
import { recordAudit } from '../world/audit';
import { commentsToManage, postsToManage } from '../world/managedContent';
import { hideContent } from '../world/moderation';
import type { Post } from '../world/posts';
import { managedCommunity } from './communities';

/**
 * `toSorted` returns a new array, so callers may sort the result again without disturbing the
 * world's own order.
 */
const newestFirst = <Item extends { createdAt: string }>(items: Item[]) =>
  items.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));

/**
 * `postsToManage` isn't limited to one community, so the filter is needed. It uses the id of the
 * community that passed the permission check.
 */
function managedPosts(world: World, communityId: string, account: Account): Post[] {
  const { id } = managedCommunity(world, communityId, account, 'content.manage');
  return postsToManage(world).filter((post) => post.communityId === id);
}

/** What content managers see of a community, and how they answer its reports. */
export const moderationRoutes = routes({
  'GET /communities/{id}/posts/manage/page'(request, world) {
    const posts = newestFirst(managedPosts(world, request.params.id, request.account));
    // Array sorting is stable, so pinned posts (1) move ahead of the others (0) and each group
    // stays newest first. Swapping the two sorts would lose the pinned order.
    posts.sort((a, b) => Number(b.pinned ?? false) - Number(a.pinned ?? false));
    return countedPageOf(request, posts, (post) => {
      const { id, communityId, title, body, pinned = false, featured, createdAt, paid } = post;
      // Deletion is known by the post's presence in this list and outranks the status the post
      // still carries.
      const status = world.deletedContent.posts.includes(post) ? 'deleted' : (post.status ?? 'published');
      const author = publisherView(world, post.authorId);
      const paidContent = paid && { offerId: paid.offerId };
      return { id, communityId, title, body, author, status, pinned, featured, createdAt, paidContent };
    });
  },

  'GET /communities/{id}/comments/manage/page'(request, world) {
    const comments = managedPosts(world, request.params.id, request.account).flatMap(({ id, title }) =>
      commentsToManage(world, id).map(({ comment, status }) => ({ ...comment, postTitle: title, status })),
    );
    // Sorted after the comments of all posts are joined, so the page runs by time and not post by
    // post. `authorId` is taken out and replaced by the author's public view.
    return countedPageOf(request, newestFirst(comments), ({ authorId, ...comment }) => ({
      ...comment,
      author: publisherView(world, authorId),
    }));
  },

  'GET /communities/{id}/reports'(request, world) {
    const { id } = managedCommunity(world, request.params.id, request.account, 'content.manage');
    return pageOf(request, world.reports.filter(({ communityId }) => communityId === id).toReversed());
  },

  'POST /reports/{id}/review'({ account, params, body: { decision, action } }, world) {
    // The path names no community, so the report must be found first to know whose permission to
    // check.
    const report = found(
      world.reports.find(({ id }) => id === params.id),
      'REPORT_NOT_FOUND',
      '举报不存在',
    );
    const { id: communityId } = managedCommunity(world, report.communityId ?? '', account, 'content.manage');
    if (decision !== 'resolved' && decision !== 'rejected')
      throw refuse(400, 'VALIDATION_ERROR', '处理结果无效');
    if (report.status === 'resolved' || report.status === 'rejected') {
      throw refuse(409, 'REPORT_REVIEWED', '举报已经处理');
    }
    report.status = decision;
    // Hiding needs both: a rejected report leaves its target alone even when `hide_target` is
    // sent.
    if (decision === 'resolved' && action === 'hide_target') hideContent(world, report.targetId);
    const { targetType, reason } = report;
    recordAudit(world, {
      communityId,
      action: `report.${decision}`,
      actorId: account.id,
      targetType,
      reason,
    });
    return report;
  },
});
