/*
 * Carries out what a content manager does to posts and comments: pinning, hiding, restoring and
 * deleting. An item's state is the list it stands in, so most actions move it between the live,
 * hidden and deleted lists of the world. managedPost and managedComment find the item and check
 * the right to manage it before a route acts. Each change is recorded through audit.
 */
import { found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { recordAudit } from '../world/audit';
import { commentsToManage, type ManagedComment, postsToManage } from '../world/managedContent';
import { hideContent } from '../world/moderation';
import type { Post } from '../world/posts';
import { managedCommunity } from './communities';

const changed = () => refuse(409, 'CONTENT_STATE_CHANGED', '内容状态已变化');

function takeOut(list: { id: string }[], id: string): void {
  const place = list.findIndex((item) => item.id === id);
  // Without this test a missing id would give -1, and splice would take out the last item. A miss
  // is normal, as callers try lists that may not hold the item.
  if (place >= 0) list.splice(place, 1);
}

function managedPost(world: World, id: string, account: Account): Post {
  const post = found(
    postsToManage(world).find((one) => one.id === id),
    'POST_NOT_FOUND',
    '内容不存在',
  );
  // The community is known only from the post, so the post is looked up first and an unknown id is
  // refused before the capability is checked.
  managedCommunity(world, post.communityId, account, 'content.manage');
  return post;
}

/** The comment with its post, if it's in one of the states that the action needs. */
function managedComment(world: World, id: string, account: Account, ...states: ManagedComment['status'][]) {
  const all = world.posts.all.flatMap((post) => commentsToManage(world, post.id));
  const { comment, status } = found(
    all.find((one) => one.comment.id === id),
    'COMMENT_NOT_FOUND',
    '评论不存在',
  );
  const post = managedPost(world, comment.postId, account);
  // The state is compared last, so only someone who may manage the comment learns that it has
  // changed.
  if (!states.includes(status)) throw changed();
  return { comment, post };
}

function reasonIn(body: Record<string, unknown>): string {
  const reason = textOf(body.reason) ?? '';
  if (reason.length < 2 || reason.length > 500) throw refuse(400, 'VALIDATION_ERROR', '请填写操作原因');
  return reason;
}

function audit(
  world: World,
  { communityId }: Post,
  { id }: Account,
  action: string,
  reason: string | null = null,
) {
  // The target type is the part before the first dot: 'comment.hidden' gives 'comment'.
  recordAudit(world, { communityId, action, actorId: id, targetType: action.split('.')[0], reason });
}

/** What a content manager does to one post or comment. Featuring a post stands with the posts. */
export const contentActionRoutes = routes({
  'POST /posts/{id}/pin'({ account, params, body }, world) {
    const post = managedPost(world, params.id, account);
    // A post can be managed without being published; only one that world.posts finds can be
    // pinned.
    if (!world.posts.byId(post.id)) throw changed();
    post.pinned = body.pinned === true;
    audit(world, post, account, post.pinned ? 'post.pinned' : 'post.unpinned');
    return { id: post.id, communityId: post.communityId, pinned: post.pinned };
  },

  'POST /posts/{id}/delete'({ account, params }, world) {
    const post = managedPost(world, params.id, account);
    if (world.deletedContent.posts.includes(post)) throw changed();
    // The post may be published or not, so it is taken out of both lists; the one that lacks it
    // stays as it is.
    takeOut(world.posts.all, post.id);
    takeOut(world.unpublishedPosts, post.id);
    // The deleted list gets a copy without pin and feature marks.
    world.deletedContent.posts.push({ ...post, pinned: false, featured: false });
    audit(world, post, account, 'post.deleted');
    return { deleted: true };
  },

  'POST /comments/{id}/pin'({ account, params, body }, world) {
    const { comment, post } = managedComment(world, params.id, account, 'active');
    comment.pinned = body.pinned === true;
    audit(world, post, account, comment.pinned ? 'comment.pinned' : 'comment.unpinned');
    return { ...comment, status: 'active' };
  },

  'POST /comments/{id}/moderate'({ account, params, body }, world) {
    const hides = body.hidden === true;
    // Only an active comment can be hidden and only a hidden one restored, so repeating an action
    // ends in CONTENT_STATE_CHANGED.
    const { comment, post } = managedComment(world, params.id, account, hides ? 'active' : 'hidden');
    // reasonIn runs while the arguments are worked out, so a bad reason throws before anything is
    // logged or changed.
    audit(world, post, account, hides ? 'comment.hidden' : 'comment.restored', reasonIn(body));
    comment.pinned = false;
    if (hides) hideContent(world, comment.id);
    else {
      takeOut(world.hiddenComments, comment.id);
      const comments = world.posts.commentsOf(post.id);
      comments.push(comment);
      // A restored comment was added at the end, so sorting by time puts it back in its old place.
      comments.sort((a, b) => a.createdAt.localeCompare(b.createdAt));
    }
    return { ...comment, status: hides ? 'hidden' : 'active' };
  },

  'POST /comments/{id}/delete'({ account, params, body }, world) {
    const { comment, post } = managedComment(world, params.id, account, 'active', 'hidden');
    audit(world, post, account, 'comment.deleted', reasonIn(body));
    comment.pinned = false;
    // Its answers are hidden with it.
    hideContent(world, comment.id);
    // After hiding, the comment must leave the hidden list as well, or it would stand there and
    // among the deleted ones.
    takeOut(world.hiddenComments, comment.id);
    world.deletedContent.comments.push(comment);
    return { ...comment, status: 'deleted' };
  },
});
