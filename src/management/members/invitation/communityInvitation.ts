import { isDateTime } from '../../../core/dateTime';
import { yuanText } from '../../../core/money';
import { PRODUCTION_WEB_ORIGIN } from '../../../core/settings';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { parseUrl } from '../../../core/url';
import { contractId, requireRecord, saying } from '../change/memberChangePatch';

export interface CommunityInvitation {
  name: string;
  condition: string;
  /** Whether the community is open for joining. */
  allowed: boolean;
  agreement: boolean;
  url: string;
}

const joinTermsOf = (communityId: string) =>
  is
    .record({
      id: contractId.where((id) => id === communityId),
      name: isFilledText,
      joinMode: is.oneOf(['direct', 'approval']),
      status: is.oneOf(['draft', 'pending_review', 'active', 'rejected', 'frozen', 'dissolved']),
      joinFeeMinor: is.integer(0),
      membershipDays: is.nullable(is.integer(1)),
      joinAgreement: is.string,
    })
    .where(
      ({ joinMode, joinFeeMinor }) => joinMode === 'direct' || joinFeeMinor === 0,
      saying('邀请条件存在冲突，请联系社群主核对'),
    );

function conditionOf({
  status,
  joinMode,
  joinFeeMinor,
  membershipDays,
}: Checked<typeof joinTermsOf>): string {
  if (status !== 'active') return '当前社群暂不开放加入';
  const period = membershipDays === null ? '' : `；成员有效期${membershipDays}天`;
  if (joinMode === 'approval') return `免费申请加入，需社群管理员审核${period}`;
  if (joinFeeMinor > 0) return `付费加入：${yuanText(joinFeeMinor)}；以实际入群确认页为准${period}`;
  return `免费直接加入，仍需本人确认${period}`;
}

const communityLink = (communityId: string) =>
  `${PRODUCTION_WEB_ORIGIN}/communities/${encodeURIComponent(communityId)}`;

export function communityInvitation(community: unknown, communityId: string): CommunityInvitation {
  const terms = joinTermsOf(communityId).require(
    requireRecord(community),
    saying('邀请条件暂时无法确认，请重新读取社群资料'),
  );
  return {
    name: terms.name,
    condition: conditionOf(terms),
    allowed: terms.status === 'active',
    agreement: isFilledText(terms.joinAgreement),
    url: communityLink(communityId),
  };
}

const promoterOf = (userId: string, communityId: string) =>
  is.record({
    id: is.text(1, Infinity),
    communityId: is.equal(communityId),
    userId: is.equal(userId),
    status: is.oneOf(['active', 'disabled']),
    inviteCode: is.matching(/^[A-Z0-9_-]{8,40}$/),
    createdAt: isDateTime,
  });

export type PromoterIdentity = Checked<typeof promoterOf>;

/** A promoter's own link to the community; null for someone who can't invite now. */
export function communityPromotionUrl(
  promoter: unknown,
  userId: string,
  communityId: string,
  invitation: CommunityInvitation,
): string | null {
  if (promoter === null) return null;
  const { status, inviteCode } = promoterOf(userId, communityId).require(
    requireRecord(promoter),
    saying('推广身份与当前账号或社群不一致，请重新核对'),
  );
  if (status === 'disabled' || !invitation.allowed) return null;
  const link = communityLink(communityId);
  if (parseUrl(invitation.url)?.href !== link) throw new Error('邀请链接暂时无法确认');
  return `${link}?invite=${inviteCode}`;
}
