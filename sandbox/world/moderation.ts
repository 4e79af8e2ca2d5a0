import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Comment, Post } from './posts';
import type { Report } from './safety';
import { HOUR_MS, timeText } from './time';

const COMPLAINTS: [reason: string, detail: string, status: Report['status']][] = [
  ['剧透', '第三段直接写了结局，这一章还没轮到。', 'submitted'],
  ['广告或引流', '看着像在给书店拉生意，请管理员看一下。', 'reviewing'],
  ['不友善', '', 'submitted'],
  ['与社群无关', '和读书没什么关系。', 'rejected'],
  ['侵犯隐私', '里面提到了别人的真名。', 'submitted'],
  ['重复发布', '上周发过一次差不多的。', 'rejected'],
  ['未注明出处', '这段摘抄没有写是哪本书。', 'submitted'],
];

/** The reading club has more than a page of reports, about posts and comments in turn. */
export function earlierReports({ communities, posts, startedAt }: World): Report[] {
  const { id: communityId, firstMembers: members } = communities.reading;
  return posts
    .newestOf(communityId)
    .slice(0, 14)
    .map((post, i) => {
      const [reason, detail, status] = COMPLAINTS[i % COMPLAINTS.length]!;
      const comment = i % 2 === 1 ? posts.commentsOf(post.id).at(-1) : undefined;
      return {
        id: idOf(`report ${i}`),
        communityId,
        reporterUserId: members[(i + 4) % members.length]!.accountId,
        targetType: comment ? 'comment' : 'post',
        targetId: (comment ?? post).id,
        reason,
        detail,
        status,
        createdAt: timeText(startedAt - (i + 1) * HOUR_MS),
      };
    })
    .toReversed();
}

/** A comment that was taken off the reading club's newest post, a little before the last one that stayed. */
export const removedComment = (
  { communities, posts }: World,
  body: string,
  minutesBefore: number,
): Comment[] =>
  posts
    .newestOf(communities.reading.id)
    .slice(0, 1)
    .flatMap(({ id }) => posts.commentsOf(id).slice(-1))
    .map(({ postId, createdAt }) => ({
      id: idOf(`removed comment ${body}`),
      postId,
      parentCommentId: null,
      authorId: communities.reading.firstMembers.at(-1)!.accountId,
      body,
      createdAt: timeText(Date.parse(createdAt) - minutesBefore * 60_000),
      pinned: false,
    }));

/** The published post that is, or holds, what a report is about. */
export const reportedPost = ({ posts }: World, targetId: string): Post | undefined =>
  posts.byId(targetId) ??
  posts.all.find((post) => posts.commentsOf(post.id).some(({ id }) => id === targetId));

/** Takes a post, or a comment with its answers, from everyone but the managers. */
export function hideContent(world: World, targetId: string): void {
  const post = reportedPost(world, targetId);
  if (!post) return;
  if (post.id === targetId) {
    world.posts.all.splice(world.posts.all.indexOf(post), 1);
    world.unpublishedPosts.push({ ...post, status: 'hidden' });
    return;
  }
  const comments = world.posts.commentsOf(post.id);
  const hidden = comments.filter(
    ({ id, parentCommentId }) => id === targetId || parentCommentId === targetId,
  );
  for (const comment of hidden) comments.splice(comments.indexOf(comment), 1);
  world.hiddenComments.push(...hidden);
}

declare module '../world' {
  interface World {
    hiddenComments: Comment[];
  }
}

addToWorld('hiddenComments', (world) =>
  removedComment(world, '最后一章那封信其实是她自己写的，你们读到就知道了。', 1),
);
