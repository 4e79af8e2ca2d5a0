import { useState } from 'react';

import { apiRequest } from '../../core/api';
import { userFacingError, userStatusLabel } from '../../core/messages/userFacing';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { useIOSPendingAction } from '../../ui/useIOSPendingAction';
import {
  Button,
  ButtonRow,
  Empty,
  Header,
  Notice,
  Outcome,
  RecordCard,
  Screen,
  SectionTitle,
} from '../../ui/widgets';
import {
  awaitsReview,
  type ContentReport,
  readContentReports,
  REPORT_VERDICTS,
  type ReportVerdict,
} from './contentReports';

export interface ModerationScreenProps {
  token: string;
  communityId: string;
  navigate: Navigate;
}

export function ModerationScreen(props: ModerationScreenProps) {
  return (
    <OpaqueRenderScope identity={`${props.token}:${props.communityId}`}>
      <ReportQueue {...props} />
    </OpaqueRenderScope>
  );
}

function ReportQueue({ token, communityId, navigate }: ModerationScreenProps) {
  const [outcome, setOutcome] = useState<{ message: string; failed: boolean } | null>(null);
  const action = useIOSPendingAction({ sessionKey: token, entityId: communityId }, { enabled: true });
  const list = usePagedList<ContentReport>({
    scopeKey: communityId,
    identify: ({ id }) => id,
    async loadPage(page, pageSize, signal) {
      const path = withPageParams(`/communities/${encodeURIComponent(communityId)}/reports`, page, pageSize);
      return readContentReports(await apiRequest(path, { signal }, token));
    },
  });
  const { visibleItems, loading, refreshError: error } = list;

  async function review(id: string, { body, done }: ReportVerdict): Promise<void> {
    try {
      await apiRequest(
        `/reports/${encodeURIComponent(id)}/review`,
        { method: 'POST', body: JSON.stringify(body) },
        token,
      );
    } catch (failure) {
      return setOutcome({
        message: userFacingError(failure, '处理失败', { operation: 'write' }),
        failed: true,
      });
    }
    setOutcome({ message: done, failed: false });
    // A refresh reads only the first page, and a report of a later one mustn't invite a second review.
    list.updateItems((reports) => reports.map((one) => (one.id === id ? { ...one, isHandled: true } : one)));
    list.refresh();
  }

  const head = (
    <>
      <Header
        eyebrow="CONTENT MODERATION"
        title="内容举报审核"
        action={<Button title="返回" variant="light" onPress={() => navigate('management', communityId)} />}
      />
      {outcome && (
        <Outcome inPlace={!outcome.failed} danger={outcome.failed}>
          {outcome.message}
        </Outcome>
      )}
      {action.pending && (
        <Notice>{action.phase === 'confirming' ? '等待你确认操作' : '正在处理请求…'}</Notice>
      )}
    </>
  );
  return (
    <Screen virtualized keptAbove={head} {...pagedScreenProps(list)}>
      {error !== '' && <Notice danger>{error}</Notice>}
      <SectionTitle>举报队列</SectionTitle>
      <Notice>{`共 ${list.total} 条 · 当前显示 ${visibleItems.length} 条 · 每批 10 条`}</Notice>
      {!loading && visibleItems.length === 0 && <Empty>暂无内容举报</Empty>}
      {visibleItems.map((report) => (
        <RecordCard
          key={report.id}
          kicker={`${userStatusLabel(report.status)} · ${userStatusLabel(report.targetType)}`}
          title={report.reason}
          lines={[report.detail || '未填写补充说明']}
          footnote={`目标 ${report.targetId.slice(0, 8)} · 举报人 ${report.reporterUserId.slice(0, 8)}`}
        >
          {awaitsReview(report) && (
            <ButtonRow>
              {REPORT_VERDICTS.map((verdict) => (
                <Button
                  key={verdict.title}
                  title={verdict.title}
                  variant={verdict.variant}
                  disabled={action.pending}
                  onPress={() => void action.perform(() => review(report.id, verdict), verdict.question)}
                />
              ))}
            </ButtonRow>
          )}
        </RecordCard>
      ))}
    </Screen>
  );
}
