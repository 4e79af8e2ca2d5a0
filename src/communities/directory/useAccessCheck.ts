import { accessContextPath, readMemberAccess } from '../../core/session/memberAccess';
import { useReading } from '../../core/useReading';
import type { AccessContext } from '../../navigation/access';
import type { CommunityRead } from '../createCommunityReads';

export interface AccessCheckOptions {
  accountId: string;
  /** The access context that the shell holds. */
  access: AccessContext | null;
  /** The occasion changes each time that the page is shown or hidden. */
  occasion: string;
  isVisible: boolean;
  /** The page is on show for the first time, and what the shell holds is fresh. */
  isFresh: boolean;
  read: CommunityRead;
  /** Has the shell read again what the member may do. */
  onRefreshAccess: () => Promise<AccessContext | null>;
}

/** Keeps a page that has come back closed until the server says that the member's access is as it was. */
export function useAccessCheck(options: AccessCheckOptions) {
  const { accountId, access, occasion, isVisible, isFresh, read, onRefreshAccess } = options;
  const known = readMemberAccess(access);
  const expected = JSON.stringify({ ...known, userId: accountId });
  const isAsKnown = (context: unknown) => JSON.stringify(readMemberAccess(context)) === expected;
  const path = accessContextPath(known.communityId);
  const check = useReading([occasion, expected, read], {
    async read(signal) {
      if (isAsKnown(await read(path, signal))) return true;
      const renewed = await onRefreshAccess();
      if (!renewed) throw new Error('The access has changed.');
      // Once the page is given what has changed, it asks again.
      return isAsKnown(renewed);
    },
    failure: () => '请重新核对社群权限，或返回当前社群后重新进入。',
    paused: isFresh || !isVisible,
  });
  return { isReady: isFresh || check.value === true, error: check.error, checkAgain: check.reload };
}
