import { addToWorld, type World } from '../world';
import type { Comment, Post } from './posts';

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
  const inState = (status: ManagedComment['status'], comments: Comment[]) =>
    comments.filter((comment) => comment.postId === postId).map((comment) => ({ comment, status }));
  return [
    ...inState('active', world.posts.commentsOf(postId)),
    ...inState('hidden', world.hiddenComments),
    ...inState('deleted', world.deletedContent.comments),
  ];
}

declare module '../world' {
  interface World {
    /** Only the managers' lists still show these. */
    deletedContent: { posts: Post[]; comments: Comment[] };
  }
}

addToWorld('deletedContent', () => ({ posts: [], comments: [] }));
