import { Fragment, useState } from 'react';

import { useIOSReadScope } from '../../../core/currentness/useIOSReadScope';
import { verifyAccess } from '../../../core/finance/financialRequest';
import { userFacingError } from '../../../core/messages/userFacing';
import { type PagedListResult, usePagedList } from '../../../core/paging/usePagedList';
import { useReading } from '../../../core/useReading';
import type { RefreshHandle } from '../../../merchant/refunds/course/CourseDiamondRefundReviewPanel';
import { useIOSPanelBack } from '../../../ui/ios/routeContext';
import { SightMark } from '../../../ui/SightMark';
import { Button, Notice, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { FinancialLines } from '../../finance/FinancialLines';
import { useFinancialFocus } from '../../finance/useFinancialRead';
import { merchantRefund } from '../operations/merchantRefund';
import { savedMerchantRefunds } from './draft/refundCatalogue';
import { RefundForm } from './draft/RefundForm';
import type { OwnerQueueRefund } from './ownerQueueRefund';
import type { HeldEdits } from './refundDecision';
import { loadMerchantRefundPage } from './refundQueue';
import { type FinanceScope, scopeText } from '../financeScope';
import { IOSOwnerRefundReview } from './review/IOSOwnerRefundReview';

export interface RefundsProps {
  scope: FinanceScope;
  /** Decisions may be sent. */
  enabled: boolean;
  /** A refund opens in the review with request keys, and not in the draft form. */
  recoveryEnabled: boolean;
  onClose?: () => void;
  onRefreshChange?: (handle: RefreshHandle | null) => void;
}

/** The cash refunds of one scope: those that wait for the owner, and those with a draft on this phone. */
export function Refunds({ scope, enabled, recoveryEnabled, onClose, onRefreshChange }: RefundsProps) {
  const [opened, setOpened] = useState<OwnerQueueRefund | null>(null);
  const [isDenied, setDenied] = useState(false);
  const [edits, setEdits] = useState<HeldEdits['edits']>({});
  const focused = useFinancialFocus();
  const scopeKey = scopeText(scope);
  const isCurrent = useIOSReadScope(scopeKey, focused);
  function close(): void {
    setEdits({});
    setOpened(null);
  }
  useIOSPanelBack(close, opened !== null);

  const catalogue = useReading([opened], {
    paused: !focused || isDenied,
    async read(signal) {
      await verifyAccess(scope, signal, 'finance', isCurrent);
      const saved = await savedMerchantRefunds(scope);
      await verifyAccess(scope, signal, 'finance', isCurrent);
      return saved;
    },
    failure: (error) => userFacingError(error, '本机原审核记录读取失败，请保留资料'),
  });
  const queue = usePagedList<OwnerQueueRefund>({
    scopeKey,
    paused: !focused,
    replaceOnRefresh: true,
    identify: ({ id }) => id,
    loadPage: (page, _size, signal) => loadMerchantRefundPage(scope, page, signal, isCurrent),
  });

  function deny(): void {
    setDenied(true);
    close();
  }

  if (!focused) return null;
  const wayOut = (title: string) =>
    onClose && <SpacedButton title={title} variant="light" onPress={onClose} />;
  if (isDenied) {
    return (
      <>
        <Notice danger>当前账号没有退款审核权限，请重新进入后核对。</Notice>
        {wayOut('返回管理菜单')}
      </>
    );
  }

  const saved = catalogue.value ?? [];
  return (
    <>
      <SectionTitle>准备退款审核</SectionTitle>
      <Notice>
        同意只代表审核决定，不代表已退分账、已原路退款或已撤销权益；这些结果由平台及原支付渠道处理。
      </Notice>
      {!enabled && <Notice>本版仅准备本机资料和查询原待办，暂不提交真实审核。</Notice>}
      {opened ? (
        <Fragment key={opened.id}>
          <SightMark cue={opened.id} />
          {recoveryEnabled ? (
            <IOSOwnerRefundReview
              {...{ scope, enabled, edits, setEdits, onRefreshChange }}
              refundId={opened.id}
              onClose={close}
              onAccessDenied={deny}
            />
          ) : (
            <RefundForm {...{ scope, enabled, edits, setEdits }} original={opened} onDone={close} />
          )}
        </Fragment>
      ) : (
        <>
          {wayOut('返回退款记录')}
          {catalogue.error !== '' && <Notice danger>{catalogue.error}</Notice>}
          {saved.length > 0 && <SectionTitle>本机保留的原审核记录</SectionTitle>}
          {saved.map((refund) => (
            <Button
              key={refund.id}
              title={`继续原审核 ${refund.refundNo}`}
              variant="light"
              onPress={() => setOpened(refund)}
            />
          ))}
          <Queue queue={queue} onOpen={setOpened} />
        </>
      )}
    </>
  );
}

interface QueueProps {
  queue: PagedListResult<OwnerQueueRefund>;
  onOpen: (refund: OwnerQueueRefund) => void;
}

function Queue({ queue, onOpen }: QueueProps) {
  const { visibleItems, total, loaded, loading, loadingMore, error } = queue;
  return (
    <>
      <SpacedButton
        title="重新读取待审核退款"
        variant="light"
        disabled={loading || loadingMore}
        onPress={() => queue.refresh()}
      />
      {error !== '' ? (
        <Notice danger>{error}</Notice>
      ) : (
        loaded && <Notice>{`待审核 ${total} 条，已显示 ${visibleItems.length} 条`}</Notice>
      )}
      {visibleItems.map((refund) => (
        <FinancialLines key={refund.id} {...merchantRefund(refund)}>
          <Button
            title={`准备审核 ${refund.refundNo}`}
            disabled={loading || error !== ''}
            onPress={() => onOpen(refund)}
          />
        </FinancialLines>
      ))}
      {queue.hasMore && (
        <Button title="显示更多退款待办" variant="light" disabled={loadingMore} onPress={queue.loadMore} />
      )}
    </>
  );
}
