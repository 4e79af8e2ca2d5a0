import { recordOf } from '../../core/json';
import { textOf } from '../../core/text';

/** A comment that can be shown. Whether it can be answered is checked when someone tries. */
export interface PostComment {
  id: string;
  postId: string;
  /** Null for a comment on the post itself. */
  parentCommentId: string | null;
  body: string;
  createdAt: string;
  author: { id: string; nickname: string };
}

/** Null for an entry without a text or an author. */
export function readPostComment(value: unknown): PostComment | null {
  const { id, postId, parentCommentId, body, createdAt, author } = recordOf(value);
  const { id: authorId, nickname } = recordOf(author);
  if (typeof id !== 'string' || typeof body !== 'string' || typeof nickname !== 'string') return null;
  return {
    id,
    postId: textOf(postId),
    parentCommentId: textOf(parentCommentId) || null,
    body,
    createdAt: textOf(createdAt),
    author: { id: textOf(authorId), nickname },
  };
}
