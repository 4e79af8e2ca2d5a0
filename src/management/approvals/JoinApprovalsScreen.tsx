/*
 * Draws the searchable list of join applications and lets a reviewer approve or reject the pending
 * ones. The filter and search text live here and go into `useJoinApprovals`, which owns the list,
 * the typed reasons and the outcome. A pressed button passes through `decide`, which hands the
 * request and its confirmation question to the pending action.
 */
import { useState } from 'react';

import { labelFor } from '../../core/labels';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { useIOSPendingAction } from '../../ui/useIOSPendingAction';
import {
  Button,
  ButtonRow,
  Empty,
  Field,
  Header,
  Notice,
  Outcome,
  RecordCard,
  Screen,
  SpacedButton,
} from '../../ui/widgets';
import type { ReviewerProps } from '../reviewerProps';
import { JOIN_STATUS_LABELS, type JoinDecision, type ListedApplication } from './joinApplication';
import { useJoinApprovals } from './useJoinApprovals';

const questionFor = (decision: JoinDecision, nickname: string) =>
  decision === 'approved'
    ? { title: '通过入群申请', message: `确认允许 ${nickname} 加入当前社群？` }
    : { title: '拒绝入群申请', message: '确认拒绝该申请并记录审批原因？' };

/**
 * Empty parts are dropped before joining, so an approval without a reason reads 已通过, while a
 * rejection for 不合适 reads 已拒绝 · 不合适.
 */
const statusLine = ({ status, reviewReason }: ListedApplication) =>
  [labelFor(JOIN_STATUS_LABELS, status), reviewReason].filter(Boolean).join(' · ');

/** Nothing leads here on Android, where the workspace has a review of its own. */
export function JoinApprovalsScreen(props: ReviewerProps) {
  const [filter, setFilter] = useState<'pending' | 'all'>('pending');
  const [search, setSearch] = useState('');
  const { allowed, list, outcome, reasons, typeReason, review } = useJoinApprovals(props, filter, search);
  const action = useIOSPendingAction({ sessionKey: props.token, entityId: props.communityId });
  const { visibleItems, loading, refreshError: error } = list;

  // This return has to stay below the hooks, since React needs them called in the same order when
  // the right is lost or gained between renders.
  if (!allowed) {
    return (
      <Screen>
        <Notice>当前社群没有入群审批权限。</Notice>
      </Screen>
    );
  }

  // The function closes over the reasons of the render whose button was pressed. An application
  // nobody typed a reason for has no map entry and sends the empty string, which `review` accepts
  // for approvals but refuses for rejections.
  const decide = ({ id, applicantNickname }: ListedApplication, decision: JoinDecision) =>
    void action.perform(
      () => review(id, decision, reasons.get(id) ?? ''),
      questionFor(decision, applicantNickname),
    );

  // The outcome starts with an empty message, so nothing is drawn for it before the first
  // decision.
  const head = (
    <>
      <Header eyebrow="JOIN REQUESTS" title="入群申请审批" />
      <Field
        accessibilityLabel="搜索入群申请"
        placeholder="搜索申请人"
        value={search}
        onChangeText={setSearch}
      />
      <SpacedButton
        title={filter === 'pending' ? '查看全部申请' : '只看待审核'}
        variant="light"
        onPress={() => setFilter(filter === 'pending' ? 'all' : 'pending')}
      />
      {outcome.message !== '' && <Outcome inPlace={!outcome.failed}>{outcome.message}</Outcome>}
    </>
  );
  // The empty state waits until loading has ended without an error, so a failed read isn't shown
  // as an empty list. Decided cards stay visible but lose the reason field and both buttons. The
  // limit of 500 characters matches what `joinApplication` accepts as a review reason.
  return (
    <Screen virtualized keptAbove={head} {...pagedScreenProps(list)}>
      {error !== '' && <Notice danger>{error}</Notice>}
      {loading && <Notice>正在读取申请…</Notice>}
      {!loading && !error && visibleItems.length === 0 && <Empty>暂无入群申请</Empty>}
      {visibleItems.map((application) => (
        <RecordCard
          key={application.id}
          title={application.applicantNickname}
          lines={[application.message || '未填写申请说明']}
          footnote={statusLine(application)}
        >
          {application.status === 'pending' && (
            <>
              <Field
                accessibilityLabel={`审批原因 ${application.id}`}
                placeholder="审批原因（拒绝时必填）"
                maxLength={500}
                value={reasons.get(application.id) ?? ''}
                onChangeText={(reason) => typeReason(application.id, reason)}
              />
              <ButtonRow>
                <Button title="通过申请" disabled={loading} onPress={() => decide(application, 'approved')} />
                <Button
                  title="拒绝申请"
                  variant="danger"
                  disabled={loading}
                  onPress={() => decide(application, 'rejected')}
                />
              </ButtonRow>
            </>
          )}
        </RecordCard>
      ))}
    </Screen>
  );
}
