import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { PAGE_SIZE } from '../../core/paging/pages';
import { type Checked, is } from '../../core/shape';

const blockedUser = is.record({ userId: isUuidText, nickname: is.string, blockedAt: isDateTime });

export type BlockedUser = Checked<typeof blockedUser>;

const users = is.list(blockedUser).where((list) => areDistinct(list.map(({ userId }) => userId)));

const unreadable = () => new Error('屏蔽名单无法核对');

export const readBlockedUsers = (reply: unknown): BlockedUser[] => users.require(reply, unreadable);

export const readBlockedUsersPage = (reply: unknown, page: number) =>
  is
    .record({ items: users, total: is.integer(0), page: is.equal(page), pageSize: is.equal(PAGE_SIZE) })
    .where(({ items, total }) => items.length <= Math.min(total, PAGE_SIZE))
    .require(reply, unreadable);
