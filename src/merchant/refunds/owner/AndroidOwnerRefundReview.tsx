import { useState } from 'react';
import { View } from 'react-native';

import { typedYuan } from '../../../core/money';
import { type AccessContext, androidBusinessPermission } from '../../../navigation/access';
import type { Navigate } from '../../../navigation/routes';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { useListTop } from '../../../ui/pageSight';
import { SightMark } from '../../../ui/SightMark';
import { Button, Notice, Outcome, Pager, RecordCard, Screen, TextLine } from '../../../ui/widgets';
import { isSameSession, type MerchantSession } from '../../merchantPorts';
import { CourseDiamondRefundReviewPanel, type RefreshHandle } from '../course/CourseDiamondRefundReviewPanel';
import { OWNER_QUEUE_PAGE_SIZE } from './createOwnerRefundRecoveryClient';
import { OwnerDecisionForm } from './OwnerDecisionForm';
import { accessLossSentence } from './ownerRefundFailure';
import { ownerRefundAvailabilityMessage } from './ownerRefundRelease';
import type { OwnerRefundPorts } from './ownerRefundScope';
import { type OwnerRefundDesk, useOwnerRefundReview } from './useOwnerRefundReview';

interface OwnerRefundReviewProps extends MerchantSession {
  access: AccessContext | null;
  navigate: Navigate;
  ports?: OwnerRefundPorts;
}

/** Where a community decides the refunds that its buyers have asked for. */
export function AndroidOwnerRefundReview(props: OwnerRefundReviewProps) {
  const { accountId, token, communityId, access, ports } = props;
  const isAllowed = androidBusinessPermission(access, accountId, communityId, ['finance.manage']);
  if (!isAllowed || (ports && !isSameSession(ports, props))) {
    return (
      <Screen androidCompact>
        <Notice danger>{accessLossSentence(403)}</Notice>
      </Screen>
    );
  }
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, communityId, access?.contextVersion])}>
      <Workspace {...props} />
    </OpaqueRenderScope>
  );
}

function Workspace({ accountId, token, communityId, navigate, ports }: OwnerRefundReviewProps) {
  const session = { accountId, token, communityId };
  const desk = useOwnerRefundReview(session, ports);
  const { busy, message, failed, review } = desk;
  const [coursePanel, setCoursePanel] = useState<RefreshHandle | null>(null);
  const back = () => navigate('management', communityId);

  function refresh(): void {
    desk.load();
    coursePanel?.refresh();
  }

  return (
    <Screen androidCompact refreshing={busy || coursePanel?.refreshing} onRefresh={refresh}>
      <AndroidSubpageHeader title="退款审核" backLabel="返回社群管理" onBack={back} />
      <CourseDiamondRefundReviewPanel
        {...session}
        readEnabled={false}
        writeEnabled={false}
        isCurrent={desk.isCurrent}
        onRefreshChange={setCoursePanel}
        onManageCommunity={back}
      />
      <Notice>{ownerRefundAvailabilityMessage(desk.enabled, desk.writesEnabled)}</Notice>
      {review && <SightMark cue={review.refund.id} />}
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      <PendingDecision {...desk} />
      <Receipt {...desk} />
      {review && (
        <OwnerDecisionForm
          review={review}
          busy={busy}
          mayDecide={desk.mayDecide}
          draft={desk.draft}
          onEdit={desk.edit}
          onDecide={desk.decide}
        />
      )}
      <Queue {...desk} />
      {failed && <Button title="重新加载待审列表" variant="light" disabled={busy} onPress={desk.load} />}
    </Screen>
  );
}

function PendingDecision({ pending, busy, enabled, lookUp, open }: OwnerRefundDesk) {
  if (!pending) return null;
  const disabled = busy || !enabled;
  return (
    <RecordCard title={`待核对的原审核：${pending.refundNo}`} lines={[`原订单：${pending.orderNo}`]}>
      <Notice>
        {pending.rejected
          ? '原审核请求已确认未执行，记录仍保留。请重新核对退款，确认后才能提交新的决定。'
          : '原请求保留期间不会创建新的审核请求。'}
      </Notice>
      <Button title="查询原审核结果" disabled={disabled || pending.legacy} onPress={lookUp} />
      {pending.legacy && <Notice>旧版记录缺少原请求资料，请联系平台核对，不会改用新请求重提。</Notice>}
      <Button
        title="核对原退款当前状态"
        variant="light"
        disabled={disabled}
        onPress={() => open(pending.refundId)}
      />
    </RecordCard>
  );
}

function Receipt({ receipt }: OwnerRefundDesk) {
  if (!receipt) return null;
  const { approvedMinor } = receipt;
  return (
    <RecordCard
      title={
        approvedMinor === null
          ? '原退款申请已拒绝'
          : `已批准 ${typedYuan(approvedMinor)} 元退款，等待渠道处理`
      }
    >
      <Notice>这是原审核回执，不是渠道到账凭证。</Notice>
    </RecordCard>
  );
}

function Queue({ queue, page, busy, enabled, open, setPage }: OwnerRefundDesk) {
  const [top, showTop] = useListTop();
  if (!queue) return null;
  const turnTo = (next: number) => () => {
    setPage(next);
    showTop();
  };
  return (
    <>
      <View ref={top} collapsable={false}>
        <TextLine kind="hint">{`待审第 ${queue.page} 页 · 共 ${queue.total} 条`}</TextLine>
      </View>
      {queue.items.map(({ id, number, statusLabel }) => (
        <RecordCard key={id} lines={[`${number} · ${statusLabel}`]}>
          <Button
            title={`核对退款 ${number}`}
            variant="light"
            disabled={busy || !enabled}
            onPress={() => open(id)}
          />
        </RecordCard>
      ))}
      {queue.total === 0 && <Notice>当前没有待审申请；这不代表任何原审核已成功。</Notice>}
      <Pager
        name="待审"
        hasPrevious={page > 1}
        hasNext={page * OWNER_QUEUE_PAGE_SIZE < queue.total}
        disabled={busy}
        onPrevious={turnTo(page - 1)}
        onNext={turnTo(page + 1)}
      />
    </>
  );
}
