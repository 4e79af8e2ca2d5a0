/*
 * Reads a community's analytics and its two history logs. Arguments are checked first, then `get`
 * settles the right and asks for the report, and the matching reader holds the reply against the
 * query. Both requests go through the same sender, so cancelling and session expiry work alike for
 * the access check and the report.
 */
import { nativeEntityId } from '../../core/ids';
import { isOneOf, isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, scopedNonpaymentRequest, type Send } from '../../core/request/scopedRequest';
import { requireRight } from '../../core/session/requireRight';
import { ANALYTICS_PERIODS, readCommunityAnalytics } from './communityAnalytics';
import { readAuditPage, readMemberEventPage } from './historyPage';
import { type CommunityReportKind, REPORT_RIGHTS, reportRefusal } from './reportAccess';
import { incompleteReport } from './reportErrors';
import { communityAuditFilters } from './reportFormats';

export interface CommunityReportsConfig extends ClientContext {
  accountId: string;
}

export type CommunityReportsClient = ReturnType<typeof createCommunityReportsClient>;

/**
 * The keys are report kinds as well, so `get` can look up the right for a history without
 * translating its kind.
 */
const HISTORIES = {
  members: { path: 'member-events', filterName: 'memberUserId', read: readMemberEventPage },
  audit: { path: 'audit', filterName: 'action', read: readAuditPage },
};
export type HistoryKind = keyof typeof HISTORIES;

/**
 * With a callback in the config, the inner sender is told to keep quiet about an expired session
 * and the report is made here instead. Without one, the plain sender is used as it is.
 */
function reportRequests(config: CommunityReportsConfig): Send {
  const { isCurrent, onSessionExpired } = config;
  const send = scopedNonpaymentRequest(config);
  if (!onSessionExpired) return send;
  return async (path, options) => {
    try {
      return await send(path, { ...options, suppressSessionExpiry: true, cache: 'no-store' });
    } catch (failure) {
      // This comes before the look at the status, so a late 401 for an account or list already
      // left doesn't report the present session as expired.
      if (!isCurrent() || options?.signal?.aborted)
        throw new UserInputError('账号、社群或列表已变化，请重新加载');
      if (fieldsOf(failure).status === 401) onSessionExpired();
      throw failure;
    }
  };
}

/** Reads a community's figures and logs, each time after proving the right anew. */
export function createCommunityReportsClient(config: CommunityReportsConfig, communityId: string) {
  const base = `/communities/${nativeEntityId(communityId)}`;
  const holder = { accountId: config.accountId, communityId };
  const send = reportRequests(config);

  // A refusal throws at the first step, so the report request is never sent without the right. The
  // signal goes to both steps and can cancel either.
  async function get(kind: CommunityReportKind, path: string, signal?: AbortSignal): Promise<unknown> {
    const refusal = () => new UserInputError(reportRefusal(kind));
    await requireRight(send, holder, REPORT_RIGHTS[kind], refusal, { signal });
    return send(`${base}/${path}`, { signal });
  }

  return {
    async analytics(days: number, signal?: AbortSignal) {
      if (!ANALYTICS_PERIODS.includes(days)) throw new UserInputError('请选择有效的统计周期');
      return readCommunityAnalytics(
        await get('analytics', `analytics?days=${days}`, signal),
        communityId,
        days,
      );
    },

    async history(kind: HistoryKind, filter: string, page: number, pageSize: number, signal?: AbortSignal) {
      // Pages run from 1 to 100000 and sizes from 1 to 100. The kind is checked at run time too,
      // since `HISTORIES[kind]` couldn't be taken apart for an unknown one.
      const isInBounds = isSafeInteger(page, 1, 100_000) && isSafeInteger(pageSize, 1, 100);
      if (!isOneOf(['members', 'audit'], kind) || !isInBounds) throw incompleteReport();
      // Only the exact values of the filter list pass: `community.member` does, the full action
      // `community.member.updated` doesn't.
      if (kind === 'audit' && !communityAuditFilters.some(({ value }) => value === filter))
        throw incompleteReport();
      // Called for its check alone: a malformed member id throws here, before a request is made.
      if (kind === 'members' && filter) nativeEntityId(filter);

      const { path, filterName, read } = HISTORIES[kind];
      // Follows the page parameters, hence the leading `&`, as in `&action=community.plan`. An
      // empty filter adds nothing.
      const filtered = filter ? `&${filterName}=${encodeURIComponent(filter)}` : '';
      const reply = await get(kind, withPageParams(path, page, pageSize) + filtered, signal);
      // The reader gets the values that were sent, so a reply for another community, page or
      // member can be refused.
      return read(reply, { communityId, filter, page, pageSize });
    },
  };
}
