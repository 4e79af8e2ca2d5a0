/*
 * Gathers posts and comments for the managers from the separate lists that hold them while they
 * are visible, hidden or deleted. It also sets up the list of deleted content with one post and a
 * removed comment, so that there is something to show from the start.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { removedComment } from './moderation';
import type { Comment, Post } from './posts';
import { DAY_MS, timeText } from './time';

export interface ManagedComment {
  comment: Comment;
  status: 'active' | 'hidden' | 'deleted';
}

/** Every post, whatever has become of it. */
export const postsToManage = ({ posts, unpublishedPosts, deletedContent }: World): Post[] => [
  ...posts.all,
  ...unpublishedPosts,
  ...deletedContent.posts,
];

export function commentsToManage(world: World, postId: string): ManagedComment[] {
  // The status comes from the list a comment is found in, not from the comment itself. The hidden
  // and deleted lists aren't kept by post, hence the filter.
  const inState = (status: ManagedComment['status'], comments: Comment[]) =>
    comments.filter((comment) => comment.postId === postId).map((comment) => ({ comment, status }));
  // Active comments come first, then hidden, then deleted; they aren't merged by date.
  return [
    ...inState('active', world.posts.commentsOf(postId)),
    ...inState('hidden', world.hiddenComments),
    ...inState('deleted', world.deletedContent.comments),
  ];
}

/**
 * Its author is the last of the reading community's first members, so that list mustn't be empty.
 */
const earlierDeletedPost = ({ communities: { reading }, startedAt }: World): Post => ({
  id: idOf('deleted post'),
  communityId: reading.id,
  authorId: reading.firstMembers.at(-1)!.accountId,
  title: '出一箱二手书，价格好商量',
  body: '搬家带不走，小说和教辅都有，想要的私信我。',
  contentColumn: '',
  featured: false,
  createdAt: timeText(startedAt - 6 * DAY_MS),
  likes: { by: new Set(), others: 0 },
  saves: { by: new Set(), others: 0 },
  attachments: [],
  paid: null,
});

declare module '../world' {
  interface World {
    /** Only the managers' lists still show these. */
    deletedContent: { posts: Post[]; comments: Comment[] };
  }
}

addToWorld('deletedContent', (world) => ({
  posts: [earlierDeletedPost(world)],
  comments: removedComment(world, '全场图书三折，要的加我。', 2),
}));
