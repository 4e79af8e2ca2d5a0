import { recordOf } from '../../core/json';
import { readMemberAccess } from '../../core/session/memberAccess';
import { isFilledText, textOf } from '../../core/text';
import { type Community, type CommunityRole, readCommunity, readRole } from '../community';

/** A community as its own page shows it. */
export interface HomeCommunity extends Community {
  planName: string;
  /** The columns that its posts are sorted into. */
  contentColumns: string[];
  joinMode: 'direct' | 'approval';
  /** What a newcomer has to agree to; may be empty. */
  joinAgreement: string;
  /** Null for everyone whose current community it isn't. */
  currentUserRole: CommunityRole | null;
}

export interface HomeView {
  community: HomeCommunity;
  /** It's the member's current community. */
  isMember: boolean;
}

/** Refuses answers for another community or another account. */
export function readHomeView(
  reply: unknown,
  accessReply: unknown,
  { communityId, accountId }: { communityId: string; accountId: string },
): HomeView {
  const community = readCommunity(reply);
  const access = readMemberAccess(accessReply);
  if (community?.id !== communityId || access.userId !== accountId) {
    throw new Error('社群响应与当前账号或社群不匹配，请重试');
  }
  const { planName, contentColumns, joinMode, joinAgreement } = recordOf(reply);
  const isMember = access.communityId === communityId;
  return {
    isMember,
    community: {
      ...community,
      planName: textOf(planName),
      contentColumns: Array.isArray(contentColumns) ? contentColumns.filter(isFilledText) : [],
      joinMode: joinMode === 'approval' ? 'approval' : 'direct',
      joinAgreement: textOf(joinAgreement),
      currentUserRole: isMember ? readRole(access.role) : null,
    },
  };
}
