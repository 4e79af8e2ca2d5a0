/*
 * Loads one community log page by page for a React screen. With the checks enabled, each page
 * first proves the right, then sends the request, makes sure the answer is still wanted, verifies
 * whose records came and reduces them to display records. Refusals are kept apart from ordinary
 * load errors, so the screen can hide records already loaded.
 */
import { useState } from 'react';

import { apiRequest } from '../../core/api';
import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { shutFlag } from '../../core/release/shutFlag';
import type { ReviewerProps } from '../reviewerProps';
import { type LogMode, type LogRecord, readLogPage } from './recordLines';
import { assertCommunityReportAccess, CommunityReportAccessError, reportPageChanged } from './recordRights';
import { MemberEventScopeError, verifyCommunityAuditPage, verifyIOSMemberEventPage } from './recordVerifiers';

/** Proves the right before each page and checks whose records came. Without it the shell's context is trusted. */
export const communityLogChecksEnabled = shutFlag('communityLogChecksEnabled');

export type LogReader = Omit<ReviewerProps, 'access'> & { mode: LogMode };

const LOGS = {
  members: { path: 'member-events', filterName: 'memberUserId' },
  audit: { path: 'audit', filterName: 'action' },
};

/** One log under one filter. While there is a `refusal`, none of its records may be shown. */
export function useLogPages(reader: LogReader, filter: string, focused: boolean) {
  const { token, communityId, mode } = reader;
  const isCurrent = useIOSReadScope(filter, focused);
  const [refusal, setRefusal] = useState('');

  async function readPage(page: number, pageSize: number, signal: AbortSignal) {
    // Read once per page, so the check before the request and the one after it agree even if the
    // flag changes in between.
    const isChecked = communityLogChecksEnabled();
    if (isChecked) await assertCommunityReportAccess(reader, mode, signal, isCurrent);
    // Cleared after the right is proved; a failed check therefore leaves an earlier refusal in
    // place.
    setRefusal('');
    const { path, filterName } = LOGS[mode];
    const query = filter ? `?${filterName}=${encodeURIComponent(filter)}` : '';
    const log = `/communities/${encodeURIComponent(communityId)}/${path}${query}`;
    const reply = await apiRequest(withPageParams(log, page, pageSize), { signal }, token);
    if (!isCurrent() || signal.aborted) throw reportPageChanged();
    // Verification needs the raw reply, as `readLogPage` drops item fields such as `communityId`.
    if (isChecked && mode === 'audit') verifyCommunityAuditPage(reply, communityId, page, pageSize, filter);
    if (isChecked && mode === 'members') {
      verifyIOSMemberEventPage(reply, communityId, filter || null, page, pageSize);
    }
    return readLogPage(reply, mode);
  }

  const list = usePagedList<LogRecord>({
    scopeKey: filter,
    identify: ({ id }) => id,
    paused: !focused,
    replaceOnRefresh: true,
    loadPage: (page, pageSize, signal) =>
      readPage(page, pageSize, signal).catch((error: unknown) => {
        // These two errors put the loaded records in doubt, so they also set `refusal`. Others,
        // such as a lost connection, leave it alone; both kinds are thrown on for the list to
        // handle.
        if (error instanceof MemberEventScopeError || error instanceof CommunityReportAccessError) {
          setRefusal(error.message);
        }
        throw error;
      }),
  });
  return { list, refusal, isCurrent };
}
