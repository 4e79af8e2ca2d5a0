/*
 * States the right each report needs and judges an access context by it. The client takes its rule
 * from the same table before a read, while `canReadCommunityReport` answers from a context the
 * caller already has.
 */
import { isUuidText } from '../../core/ids';
import { isKeyOf } from '../../core/json';
import { grantedAccess, holdsActively, type Right } from '../../core/session/requireRight';

export type CommunityReportKind = 'analytics' | 'members' | 'audit';

export const REPORT_RIGHTS: Record<CommunityReportKind, Right> = {
  analytics: holdsActively('finance.manage', 'growth.manage', 'data.export'),
  members: holdsActively('members.manage'),
  // Capabilities play no part here: an admin is refused whatever he holds, and an owner needs
  // none.
  audit: ({ isHere, isActive, contextVersion, role }) =>
    isHere && isActive && contextVersion !== null && role === 'owner',
};

export function canReadCommunityReport(
  access: unknown,
  accountId: string,
  communityId: string,
  kind: CommunityReportKind,
): boolean {
  // A missing account, a malformed community id or an unknown kind gives false before the table is
  // used.
  if (!accountId || !isUuidText(communityId) || !isKeyOf(REPORT_RIGHTS, kind)) return false;
  return grantedAccess(access, { accountId, communityId }, REPORT_RIGHTS[kind]) !== null;
}

export const reportRefusal = (kind: CommunityReportKind): string =>
  kind === 'audit' ? '经营审计仅向当前社群主开放' : '未获得查看权限，请联系管理员或社群主';
