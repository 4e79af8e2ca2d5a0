import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { isRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import { isFilledText } from '../../core/text';

const UNCONFIRMED = '屏蔽结果尚未确认，请重新核对，勿重复提交';

function isBlockedUser(entry: unknown): entry is { userId: string } {
  return (
    isRecord(entry) &&
    isFilledText(entry.userId) &&
    typeof entry.nickname === 'string' &&
    isDateTime(entry.blockedAt)
  );
}

/** The ids of those whom the member has blocked. */
export function readBlockedUserIds(reply: unknown): string[] {
  const ids = Array.isArray(reply) && reply.every(isBlockedUser) ? reply.map(({ userId }) => userId) : null;
  if (!ids || !areDistinct(ids)) {
    throw new UserInputError('屏蔽名单暂时无法确认，请稍后重新核对');
  }
  return ids;
}

/**
 * Blocks a user, unless the block list already names them, and reads the list again to be sure. Answers
 * whether they are blocked now; false also when nobody waits for the answer any more.
 */
export async function confirmAndroidUserBlock(
  token: string,
  userId: string,
  isCurrent: () => boolean,
): Promise<boolean> {
  if (!token || !userId || !isCurrent()) return false;
  const options = { retryCount: 0, suppressSessionExpiry: true };
  const isListed = async () => {
    const reply = await apiRequest('/me/blocked-users', { ...options, cache: 'no-store' }, token);
    return readBlockedUserIds(reply).includes(userId);
  };

  try {
    const isBlocked = await isListed();
    if (!isCurrent()) return false;
    if (isBlocked) return true;

    const path = `/users/${encodeURIComponent(userId)}/block`;
    const answer = await apiRequest(path, { ...options, method: 'POST' }, token);
    if (!isCurrent()) return false;
    if (!isRecord(answer) || answer.blocked !== true) throw new UserInputError(UNCONFIRMED);

    const isConfirmed = await isListed();
    if (!isCurrent()) return false;
    if (!isConfirmed) throw new UserInputError(UNCONFIRMED);
    return true;
  } catch (error) {
    if (!isCurrent()) return false;
    if (fieldsOf(error).status === 401) notifySessionExpiredFromExternal();
    throw error;
  }
}
