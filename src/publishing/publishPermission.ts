import { UserInputError } from '../core/messages/inputErrors';
import { evaluatePublishAccess, type PublishAccessMode } from '../management/managementAccess';
import type { AccessContext } from '../navigation/access';

export interface Publisher {
  accountId: string;
  communityId: string;
  /** Answers nothing when a newer refresh has overtaken this one. */
  onRefreshAccess: (communityId?: string) => Promise<AccessContext | null>;
}

const REFUSED = { post: '：图文', activity: '：活动', course: '：课堂', plaza: '：投稿广场', notice: '' };

/** Asks the server whether the member may publish this here, and answers the community as it is now. */
export async function assertServerPermission(publisher: Publisher, mode: PublishAccessMode) {
  const { accountId, communityId, onRefreshAccess } = publisher;
  const access = await onRefreshAccess(communityId);
  const decision = evaluatePublishAccess(access, accountId, communityId, mode);
  if (!decision.allowed) throw new UserInputError(decision.reason + REFUSED[mode]);
  return access?.currentCommunity;
}
