import { useId } from 'react';

import { isStorageId, isUuidText } from '../../core/ids';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { Button, type Choice, ChoiceRow, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { ApplicationCard, ApplicationDetail } from './ApplicationCards';
import type { ApplicationFilter } from './createApplicationReads';
import { NOT_A_REVIEWER } from './createJoinReviewClient';
import { ReviewHistoryCard, UnconfirmedReviewCard } from './ReviewRecordCards';
import { REASON_MISSING, REVIEW_CONFIRMED, type Reviewer, useJoinApplications } from './useJoinApplications';

export interface AndroidJoinApplicationsScreenProps extends Reviewer {
  navigate?: Navigate;
}

const FILTERS: readonly Choice<ApplicationFilter>[] = [
  { value: 'pending', label: '待审核' },
  { value: 'approved', label: '已通过' },
  { value: 'rejected', label: '已拒绝' },
  { value: 'all', label: '全部' },
];

/** Where a community's managers answer those who ask to join. */
export function AndroidJoinApplicationsScreen(props: AndroidJoinApplicationsScreenProps) {
  const { accountId, token, communityId } = props;
  const key = useOpaqueRenderKey(`${accountId}:${token}:${communityId}`);
  if (isUuidText(communityId) && isStorageId(accountId)) return <Applications key={key} {...props} />;
  return (
    <Screen>
      <Notice danger>暂时无法打开社群，请返回后重试</Notice>
    </Screen>
  );
}

function Applications({ navigate, ...reviewer }: AndroidJoinApplicationsScreenProps) {
  const page = useJoinApplications(reviewer);
  const { list, detail, operation } = page;
  // The management keeps the places of its lists, but this one begins at its top each time.
  const listKey = useId();

  function goBack(): void {
    page.closeDetail();
    if (!detail) navigate?.('management', reviewer.communityId);
  }
  useAndroidLocalBack('joinApplications', detail !== null, goBack);

  const isOpen = page.isPermitted && !page.isAccessLost;
  const head = (
    <>
      {navigate ? (
        <AndroidSubpageHeader title="入群申请" backLabel="返回社群管理" onBack={goBack} />
      ) : (
        <Header eyebrow="JOIN REQUESTS" title="入群申请" />
      )}
      {isOpen && <ChoiceRow choices={FILTERS} selected={page.filter} onSelect={page.selectFilter} />}
      {isOpen && operation.message !== '' && (
        <Outcome inPlace={operation.message === REVIEW_CONFIRMED} danger={operation.failed}>
          {operation.message}
        </Outcome>
      )}
      {/* A screen reader says it where the applicant stands. */}
      {isOpen && page.unexplainedId !== '' && <Notice danger>{REASON_MISSING}</Notice>}
      {isOpen && (
        <>
          {page.journalError !== '' && (
            <>
              <Notice danger>{page.journalError}</Notice>
              <Button title="重新读取审核记录" variant="light" onPress={page.reloadJournal} />
            </>
          )}
          {page.unconfirmed.map((review) => (
            <UnconfirmedReviewCard
              key={`${'legacy' in review}:${review.id}`}
              review={review}
              busy={operation.busy}
              onCheck={() => void page.checkReview(review.id)}
            />
          ))}
          {page.history.length > 0 && <ReviewHistoryCard history={page.history} />}
        </>
      )}
    </>
  );
  return (
    <Screen
      androidCompact
      virtualized
      androidScrollKey={detail ? undefined : listKey}
      keptAbove={head}
      {...pagedScreenProps(list)}
      onRefresh={page.refresh}
    >
      {isOpen ? (
        <>
          <AndroidListStatus
            loading={list.loading}
            error={list.refreshError}
            count={page.applications.length}
            total={list.total}
            name="入群申请"
            unit="条"
            emptyMessage="暂无入群申请"
            onRetry={page.refresh}
          />
          {detail ? (
            <ApplicationDetail application={detail} page={page} />
          ) : (
            page.applications.map((application) => (
              <ApplicationCard key={application.id} application={application} page={page} />
            ))
          )}
        </>
      ) : (
        <>
          <Notice danger>{NOT_A_REVIEWER}</Notice>
          {page.isPermitted && <Button title="重新核对权限" variant="light" onPress={page.refresh} />}
        </>
      )}
    </Screen>
  );
}
