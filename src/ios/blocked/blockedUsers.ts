import { isListReply, withItems } from '../../core/paging/listReply';
import type { Send } from '../../core/request/scopedRequest';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const blockedUser = is.record({ userId: isFilledText, nickname: is.string });

export type BlockedUser = Checked<typeof blockedUser>;

const unreadable = () => new Error('屏蔽名单无法核对');
const readUsers = (list: unknown) => is.list(blockedUser).require(list, unreadable);

export function readBlockedPage(reply: unknown) {
  if (!isListReply(reply)) throw unreadable();
  return withItems(reply, readUsers);
}

/** Succeeds only when the server's whole list no longer holds the user. */
export async function unblock(send: Send, userId: string, signal: AbortSignal): Promise<void> {
  const reply = await send(`/users/${encodeURIComponent(userId)}/block`, { method: 'DELETE', signal });
  is.record({ blocked: is.equal(false) }).require(reply, unreadable);
  const users = readUsers(await send('/me/blocked-users', { signal }));
  if (users.some((user) => user.userId === userId)) throw unreadable();
}
