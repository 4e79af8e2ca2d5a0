import { refuse } from '../route';
import type { World } from '../world';
import type { Account } from './accounts';
import type { Post } from './posts';

/** Whom a member doesn't want to meet. */
export interface Block {
  byId: string;
  userId: string;
  blockedAt: string;
}

export interface Report {
  id: string;
  reporterUserId: string;
  targetType: string;
  targetId: string;
  reason: string;
  detail: string;
  status: 'submitted' | 'reviewing' | 'resolved' | 'rejected';
  createdAt: string;
}

/** Neither sees what the other writes, whoever blocked whom. */
export function hasBlockBetween(world: World, one: string, other: string): boolean {
  return world.blocks.some(
    ({ byId, userId }) => (byId === one && userId === other) || (byId === other && userId === one),
  );
}

/** The post, for everyone who may see it. */
export function visiblePost(world: World, id: string, reader: Account): Post {
  const post = world.posts.byId(id);
  if (!post || hasBlockBetween(world, post.authorId, reader.id)) {
    throw refuse(404, 'POST_NOT_FOUND', '内容不存在');
  }
  return post;
}
