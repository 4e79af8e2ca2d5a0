/*
 * Decides whether an access context lets its holder read a report or export members.
 * `mayReadRecords` answers from a context already at hand; `assertCommunityReportAccess` first
 * asks for a refreshed one and throws on refusal. Both go by the same table of rights.
 */
import { grantedAccess, holds, type Right } from '../../core/session/requireRight';
import type { AccessContext } from '../../navigation/access';
import type { CommunityReportKind } from '../reports/reportAccess';
import type { ReviewerProps } from '../reviewerProps';

/** Unlike the data centre's rights, these ask for neither an active community nor a context version. */
const RIGHTS: Record<CommunityReportKind | 'export', Right> = {
  members: holds('members.manage'),
  // The settings right isn't enough for the audit: the role must be owner as well.
  audit: (access) => access.role === 'owner' && holds('community.settings.manage')(access),
  analytics: holds('finance.manage', 'growth.manage', 'data.export'),
  export: holds('data.export'),
};

type Holder = Pick<ReviewerProps, 'accountId' | 'communityId'>;

export const mayReadRecords = (
  access: AccessContext | null,
  holder: Holder,
  what: keyof typeof RIGHTS,
): boolean => grantedAccess(access, holder, RIGHTS[what]) !== null;

export class CommunityReportAccessError extends Error {
  constructor() {
    super('当前账号已无权读取这项社群报表，请刷新权限');
  }
}

export const reportPageChanged = () => new Error('当前报表页面已变化');

export async function assertCommunityReportAccess(
  context: Holder & Pick<ReviewerProps, 'onRefreshAccess'>,
  mode: CommunityReportKind,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<void> {
  const check = () => {
    if (signal.aborted || !isCurrent()) throw reportPageChanged();
  };
  check();
  const access = await context.onRefreshAccess(context.communityId);
  // Checked again because the page may have changed or the request been aborted during the
  // refresh; a refusal would then concern a page no longer current.
  check();
  if (!mayReadRecords(access, context, mode)) throw new CommunityReportAccessError();
}
