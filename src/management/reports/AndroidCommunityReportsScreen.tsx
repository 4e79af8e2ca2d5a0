/*
 * Shows one community report, either the analytics or a log, once the access context at hand
 * permits it. The outer component settles the community, checks the member filter and the right,
 * and puts the workspace under an identity. The workspace builds the client and picks the view, so
 * no client exists until that first check has passed.
 */
import { useMemo } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import type { AccessContext } from '../../navigation/access';
import { createMemberReportTarget } from '../../navigation/memberReportTarget';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Notice, Screen } from '../../ui/widgets';
import { AnalyticsView } from './AnalyticsView';
import { createCommunityReportsClient } from './createCommunityReportsClient';
import { HistoryView } from './HistoryView';
import { canReadCommunityReport, type CommunityReportKind, reportRefusal } from './reportAccess';

export interface AndroidCommunityReportsProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  /** The current community when it's left out. */
  communityId?: string;
  memberUserId?: string;
  kind: CommunityReportKind;
  navigate: Navigate;
}

const TITLES = { analytics: '经营数据中心', members: '成员操作记录', audit: '经营审计' };

export function AndroidCommunityReportsScreen(props: AndroidCommunityReportsProps) {
  const { accountId, token, access, memberUserId, kind, navigate } = props;
  const communityId = props.communityId ?? access?.currentCommunity?.communityId ?? '';
  // A member filter belongs to the member log alone. With another kind, or an ID that
  // `createMemberReportTarget` turns down, the screen refuses instead of showing the unfiltered
  // report.
  const memberFits =
    memberUserId === undefined ||
    (kind === 'members' && createMemberReportTarget(communityId, memberUserId) !== null);

  if (!memberFits || !canReadCommunityReport(access, accountId, communityId, kind)) {
    return (
      <Screen androidCompact>
        <AndroidSubpageHeader
          title={TITLES[kind]}
          backLabel="返回社群管理"
          onBack={() => navigate('management', communityId)}
        />
        <Notice danger>{reportRefusal(kind)}</Notice>
      </Screen>
    );
  }
  // Holds what makes this a different report, including the context version, so a refreshed right
  // counts as a change too. JSON keeps the parts apart: `ab`, `c` and `a`, `bc` would be equal if
  // merely joined.
  const identity = JSON.stringify([
    accountId,
    token,
    communityId,
    access?.contextVersion,
    kind,
    memberUserId,
  ]);
  return (
    <OpaqueRenderScope identity={identity}>
      <ReportsWorkspace {...props} communityId={communityId} />
    </OpaqueRenderScope>
  );
}

function ReportsWorkspace(props: AndroidCommunityReportsProps & { communityId: string }) {
  const { accountId, token, communityId, memberUserId, kind, navigate } = props;
  const { isCurrent } = useLease([], { followsForeground: false });
  // Memoised because the analytics view reads again when it gets a new client; one built at each
  // render would restart the reading.
  const client = useMemo(() => {
    const onSessionExpired = () =>
      notifySessionExpiredFromExternal('登录已失效，请重新登录', 'COMMUNITY_REPORT_SESSION_EXPIRED');
    return createCommunityReportsClient(
      { accountId, token, request: apiRequest, isCurrent, onSessionExpired },
      communityId,
    );
  }, [accountId, token, communityId, isCurrent]);

  const header = (
    <AndroidSubpageHeader
      title={TITLES[kind]}
      backLabel={memberUserId ? '返回成员管理' : '返回社群管理'}
      onBack={() => navigate(memberUserId ? 'communitySettings' : 'management', communityId)}
    />
  );
  if (kind === 'analytics') return <AnalyticsView client={client} header={header} />;
  return (
    <HistoryView
      {...{ client, header, kind, memberUserId }}
      name={TITLES[kind]}
      onAllMembers={() => navigate('memberEvents', communityId)}
    />
  );
}
