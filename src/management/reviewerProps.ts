import type { AccessContext } from '../navigation/access';

/** What the shell gives a screen that proves its right through the shell's own access context. */
export interface ReviewerProps {
  token: string;
  accountId: string;
  communityId: string;
  access: AccessContext | null;
  onRefreshAccess: (communityId: string) => Promise<AccessContext | null>;
}
