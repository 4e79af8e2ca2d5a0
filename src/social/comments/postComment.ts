import { isRecord } from '../../core/json';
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
  if (!isRecord(value) || !isRecord(value.author)) return null;
  const { id, body, parentCommentId, author } = value;
  if (typeof id !== 'string' || typeof body !== 'string' || typeof author.nickname !== 'string') return null;
  return {
    id,
    postId: textOf(value.postId),
    parentCommentId: textOf(parentCommentId) || null,
    body,
    createdAt: textOf(value.createdAt),
    author: { id: textOf(author.id), nickname: author.nickname },
  };
}
