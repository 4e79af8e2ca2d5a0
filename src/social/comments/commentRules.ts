import { isUuidText } from '../../core/ids';
import { isRecord, isSafeInteger, recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { isFilledText } from '../../core/text';

/** The longest comment, counted as the phone's text fields count. */
export const COMMENT_LENGTH = 2000;

/** The comment that a reply answers. */
export interface ReplyTarget {
  id: string;
  postId: string;
  nickname: string;
  /** Where it was chosen, when comments are read in numbered pages. */
  page?: number;
}

export interface CommentBody {
  body: string;
  parentCommentId?: string;
}

/** What is sent for a text, as a reply when there is a target. */
export function androidCommentBody(text: string, target: ReplyTarget | null, postId: string): CommentBody {
  const body = text.trim();
  if (!body || body.length > COMMENT_LENGTH) throw new UserInputError('评论需为1至2000个字。');
  if (!target) return { body };
  if (!isUuidText(target.id) || target.postId !== postId) {
    throw new UserInputError('回复对象已变化，请重新选择评论。');
  }
  return { body, parentCommentId: target.id };
}

export function androidCommentReplyTarget(comment: unknown, postId: string, page?: number): ReplyTarget {
  const { id, author, ...rest } = recordOf(comment);
  const nickname = isRecord(author) ? author.nickname : null;
  const isPage = page === undefined || isSafeInteger(page, 1);
  if (!isUuidText(id) || rest.postId !== postId || !isFilledText(nickname) || !isPage) {
    throw new UserInputError('这条评论暂时无法回复，请刷新后重试。');
  }
  return { id, postId, nickname, ...(page !== undefined && { page }) };
}

/** Whether the comment that is answered still stands in the post's whole list of comments. */
export function androidReplyParentAvailable(comments: unknown, target: ReplyTarget): boolean {
  const isComment = (entry: unknown) =>
    isRecord(entry) && typeof entry.id === 'string' && entry.postId === target.postId;
  if (!Array.isArray(comments) || !comments.every(isComment)) {
    throw new UserInputError('评论信息暂时无法核对，请刷新后重试。');
  }
  return comments.some(({ id }) => id === target.id);
}

/** Whether the server's answer is this very reply, by this very member when one is known. */
export function androidReplyAcknowledged(
  answer: unknown,
  target: ReplyTarget,
  body: string,
  userId?: string | null,
): boolean {
  if (!isRecord(answer) || !isRecord(answer.author)) return false;
  const { id: authorId } = answer.author;
  return (
    isUuidText(answer.id) &&
    answer.postId === target.postId &&
    answer.parentCommentId === target.id &&
    answer.body === body &&
    typeof authorId === 'string' &&
    (!userId || authorId === userId)
  );
}
