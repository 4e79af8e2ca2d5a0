import { UserInputError } from '../../core/messages/inputErrors';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import {
  androidReplyAcknowledged,
  androidReplyParentAvailable,
  type CommentBody,
  type ReplyTarget,
} from './commentRules';

export type CommentOutcome =
  | 'sent'
  /** It may have arrived or not, and must not be sent again before the member has looked. */
  | 'unknown'
  | 'parentGone'
  | 'forbidden'
  /** Not sent: the member has changed the text, or chosen another comment to answer. */
  | 'edited'
  /** Not sent: the member is elsewhere. */
  | 'left';

export interface CommentPorts {
  token: string;
  postId: string;
  /** The signed-in member, when known. */
  userId: string | null;
  request: ApiRequest;
  /** Ends when the member leaves the page or the app. */
  stay: AbortSignal;
  isUnchanged: () => boolean;
  reportExpiry: (error: unknown) => void;
  /** Where comments are read in numbered pages, this looks for the answered one on its page. */
  checkReplyTarget?: (commentId: string, page: number, signal: AbortSignal) => Promise<boolean>;
}

/** Sends a comment once. A reply goes only to a comment that still stands, and counts only when the server repeats it. */
export async function sendComment(
  comment: CommentBody,
  target: ReplyTarget | null,
  ports: CommentPorts,
): Promise<CommentOutcome> {
  const { token, postId, userId, request, stay, isUnchanged } = ports;
  const path = `/posts/${encodeURIComponent(postId)}/comments`;
  const options = { retryCount: 0, suppressSessionExpiry: true };
  async function stillStands(parent: ReplyTarget): Promise<boolean> {
    if (!ports.checkReplyTarget) {
      return androidReplyParentAvailable(await request(path, { ...options, signal: stay }, token), parent);
    }
    if (parent.page === undefined) throw new UserInputError('评论信息暂时无法核对，请刷新后重试。');
    return ports.checkReplyTarget(parent.id, parent.page, stay);
  }

  let isSent = false;
  try {
    if (target) {
      const stands = await stillStands(target);
      if (stay.aborted) return 'left';
      if (!isUnchanged()) return 'edited';
      if (!stands) return 'parentGone';
    }
    if (stay.aborted) return 'left';

    isSent = true;
    const body = JSON.stringify(comment);
    const answer = await request(path, { ...options, method: 'POST', body }, token);
    return !target || androidReplyAcknowledged(answer, target, comment.body, userId) ? 'sent' : 'unknown';
  } catch (error) {
    ports.reportExpiry(error);
    const { status } = fieldsOf(error);
    if (isSent && (!status || status === 408 || Number(status) >= 500)) return 'unknown';
    if (isSent && target && (status === 400 || status === 404)) return 'parentGone';
    if (status === 403) return 'forbidden';
    throw error;
  }
}
