import { useEffect } from 'react';

import { notifySessionExpiredFromExternal } from '../../../core/api';
import { isUuidText } from '../../../core/ids';
import { isFilledText } from '../../../core/text';
import { useLatest } from '../../../navigation/useLatest';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import {
  Button,
  ButtonRow,
  Card,
  Field,
  Notice,
  Outcome,
  SectionTitle,
  SpacedButton,
} from '../../../ui/widgets';
import type { CourseReviewPanel, CourseReviewState } from './createCourseReviewPanel';
import { type CourseRefundReviewer, useCourseRefundReviews } from './useCourseRefundReviews';

export interface RefreshHandle {
  refresh: () => void;
  refreshing: boolean;
}

interface PanelProps extends CourseRefundReviewer {
  onRefreshChange?: (handle: RefreshHandle | null) => void;
  onManageCommunity?: () => void;
}

/** Where an operator decides the requests of learners who want diamonds back. */
export function CourseDiamondRefundReviewPanel(props: PanelProps) {
  const { accountId, token, communityId, readEnabled, writeEnabled, onManageCommunity } = props;
  const ifCurrent = (leave: () => void) => () => {
    if (props.isCurrent?.() ?? true) leave();
  };

  if (!readEnabled) return <Notice>课程退钻审核暂未开放。</Notice>;
  if (!isUuidText(accountId) || !isFilledText(token)) {
    return (
      <Card>
        <Notice>请先登录后查看课程退钻审核。</Notice>
        <Button title="前往登录" onPress={ifCurrent(notifySessionExpiredFromExternal)} />
      </Card>
    );
  }
  if (!isUuidText(communityId)) {
    return (
      <Card>
        <Notice>请先在社群管理中选择社群，再查看课程退钻审核。</Notice>
        {onManageCommunity && <Button title="前往社群管理" onPress={ifCurrent(onManageCommunity)} />}
      </Card>
    );
  }
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, communityId, writeEnabled])}>
      <Reviews {...props} />
    </OpaqueRenderScope>
  );
}

function Reviews(props: PanelProps) {
  const [state, panel] = useCourseRefundReviews(props);
  const { busy, message, failure } = state;
  const latest = useLatest(props);
  useEffect(() => {
    latest.current.onRefreshChange?.({ refresh: () => void panel.refresh(), refreshing: busy });
  }, [latest, panel, busy]);
  useEffect(() => () => latest.current.onRefreshChange?.(null), [latest]);

  const wayOut = (title: string, go: () => void) => (
    <SpacedButton title={title} disabled={busy} onPress={() => panel.isCurrent() && go()} />
  );
  const section = { state, panel, writeEnabled: props.writeEnabled };
  return (
    <Card>
      <SectionTitle>课程退钻审核</SectionTitle>
      {message !== '' && <Outcome danger={failure !== null}>{message}</Outcome>}
      {failure === 'session' && wayOut('重新登录', notifySessionExpiredFromExternal)}
      {failure === 'permission' && props.onManageCommunity && wayOut('返回社群管理', props.onManageCommunity)}
      {failure === 'load' && wayOut('重新加载', () => void panel.refresh())}
      <StoredDecision {...section} />
      <Queue {...section} />
      <DecisionForm {...section} />
    </Card>
  );
}

interface SectionProps {
  state: CourseReviewState;
  panel: CourseReviewPanel;
  writeEnabled: boolean;
}

function StoredDecision({ state: { record, busy }, panel, writeEnabled }: SectionProps) {
  if (!record) return null;
  return (
    <>
      <Notice>已保存原审核记录；查询或重试均沿用原编号和原内容。</Notice>
      <Button title="查询原审核结果" variant="light" disabled={busy} onPress={() => void panel.lookUp()} />
      {record.phase === 'conflict' && (
        <Button title="重新核对原审核" disabled={busy} onPress={() => void panel.recheck()} />
      )}
      {record.phase === 'pending' && (
        <Button title="按原内容重试" disabled={busy || !writeEnabled} onPress={() => void panel.retry()} />
      )}
    </>
  );
}

function Queue({ state: { queue, busy }, panel }: SectionProps) {
  if (!queue) return null;
  const { items, total, page, pageCount } = queue;
  const turn = (title: string, to: number) => (
    <Button title={title} variant="light" disabled={busy} onPress={() => void panel.refresh(to)} />
  );
  return (
    <>
      {items.map(({ id, courseTitle, requestedDiamonds }) => (
        <Button
          key={id}
          title={`${courseTitle} · 申请 ${requestedDiamonds} 钻`}
          variant="light"
          disabled={busy}
          onPress={() => void panel.select(id)}
        />
      ))}
      {total === 0 && <Notice>当前没有待审核的课程退钻申请。</Notice>}
      <ButtonRow>
        {page > 1 && turn('上一页', page - 1)}
        {page < pageCount && turn('下一页', page + 1)}
      </ButtonRow>
    </>
  );
}

function DecisionForm({ state, panel, writeEnabled }: SectionProps) {
  const { selected, record, reconfirming, busy } = state;
  if (selected?.request.status !== 'pending') return null;
  const disabled = busy || !writeEnabled || (record?.result === null && !reconfirming);
  return (
    <>
      <Notice>{`申请 ${selected.request.requestedDiamonds} 钻 · 当前可退 ${selected.remainingDiamonds} 钻`}</Notice>
      <Field
        aria-label="批准退回的钻数"
        placeholder="批准退回的钻数（整数）"
        keyboardType="number-pad"
        editable={!busy}
        value={state.diamonds}
        onChangeText={panel.setDiamonds}
      />
      <Field
        aria-label="审核原因"
        placeholder="审核原因"
        editable={!busy}
        value={state.reason}
        onChangeText={panel.setReason}
      />
      <ButtonRow>
        <Button title="同意退钻" disabled={disabled} onPress={() => void panel.approve()} />
        <Button title="拒绝申请" variant="danger" disabled={disabled} onPress={() => void panel.reject()} />
      </ButtonRow>
    </>
  );
}
