import { isOneOf, isRecord, type JsonRecord } from '../../core/json';
import { fieldsOf } from '../../core/request/apiError';

/** After such a refusal the server has certainly changed nothing. */
export const isCertainRefusal = (error: unknown): boolean =>
  isOneOf([400, 401, 403, 404, 422], fieldsOf(error).status);

/** Checks that a toggle ended where it should. */
export function verifySocialToggle(answer: unknown, expected: boolean): void {
  const count = isRecord(answer) && answer.active === expected ? answer.count : null;
  if (!Number.isInteger(count) || (count as number) < 0) {
    throw new Error('互动结果未确认，请刷新后核对');
  }
}

/** Answers the post when it is the one asked for and shows the expected state. */
export function verifyPostState(post: unknown, postId: string, field: string, expected: unknown): JsonRecord {
  if (!isRecord(post) || post.id !== postId || post[field] !== expected) {
    throw new Error('操作结果还没确认，请刷新查看，先不要重复操作');
  }
  return post;
}

/** Answers the comment when it is the new top-level one that was sent. */
export function verifyComment(comment: unknown, postId: string, authorId: string, body: string): JsonRecord {
  if (
    !isRecord(comment) ||
    !comment.id ||
    comment.postId !== postId ||
    !isRecord(comment.author) ||
    comment.author.id !== authorId ||
    comment.body !== body ||
    (comment.parentCommentId ?? null) !== null
  ) {
    throw new Error('评论目标或内容未确认');
  }
  return comment;
}
