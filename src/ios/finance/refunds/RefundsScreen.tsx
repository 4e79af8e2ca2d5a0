/*
 * Shows the refunds waiting for an owner's decision and the member's own requests on one screen.
 * Each list is paged and read by `useRefunds`, while one page controller holds the typed texts,
 * the requests on their way and the last message for both. A card calls the controller, which
 * posts the request and then has both lists read again through `refreshLists`.
 */
import { apiRequest } from '../../../core/api';
import { readEntries } from '../../../core/paging/listReply';
import { withPageParams } from '../../../core/paging/pages';
import { type PagedListResult, usePagedList } from '../../../core/paging/usePagedList';
import { useController } from '../../../core/useController';
import type { Navigate } from '../../../navigation/routes';
import { Empty, Notice, Screen, SectionTitle } from '../../../ui/widgets';
import { BackHeader } from '../BackHeader';
import { createRefundsPage } from './createRefundsPage';
import { OwnerQueueCard, OwnRefundCard } from './refundCards';
import { readShownRefund, type ShownRefund } from './shownRefund';

export interface RefundsScreenProps {
  token: string;
  navigate: Navigate;
}

/**
 * Reads one paged list of refunds. If `onFailure` is given, its result takes the place of a failed
 * reply; without it the failure is passed on to the list.
 */
function useRefunds(token: string, path: string, onFailure?: () => unknown) {
  return usePagedList<ShownRefund>({
    scopeKey: token,
    // The empty page of a failure would replace what was read before it.
    replaceOnRefresh: !onFailure && 'atReply',
    identify: ({ id }) => id,
    // The catch covers the request alone. A reply that arrives but can't be read still fails, for
    // the owner's queue as well.
    loadPage: async (page, size, signal) =>
      readEntries(
        await apiRequest(withPageParams(path, page, size), { signal }, token).catch(onFailure),
        readShownRefund,
      ),
  });
}

/** One entry for both sides of a refund: the owner decides, the buyer follows and appeals. */
export function RefundsScreen({ token, navigate }: RefundsScreenProps) {
  const own = useRefunds(token, '/refunds/mine/page');
  // Most members own no community, so a queue that can't be read counts as empty.
  const queue = useRefunds(token, '/refunds/owner-queue', () => []);
  // Counts as loading until both lists are done, which also decides how long a changed card stays
  // busy.
  const loading = own.loading || queue.loading;

  function refreshLists(): void {
    own.refresh();
    queue.refresh();
  }
  // Called when either list has more, so it can also reach one that has no further page.
  function loadMore(): void {
    own.loadMore();
    queue.loadMore();
  }
  // The page belongs to one token and keeps the `refreshLists` it was created with.
  const [state, page] = useController(
    () => createRefundsPage({ token, request: apiRequest, refreshLists }),
    [token],
  );

  // Draws either list; the two cards take the same props. A card is busy while its request is on
  // its way and, once that went through, until the lists are read again. Without the second part
  // its buttons would work on a row that is out of date. Texts are looked up by refund id, so a
  // refund in both lists would share them.
  const section = (
    title: string,
    list: PagedListResult<ShownRefund>,
    none: string,
    RefundCard: typeof OwnRefundCard,
  ) => (
    <>
      <SectionTitle>{title}</SectionTitle>
      <Notice>{`共 ${list.total} 条 · 当前显示 ${list.visibleItems.length} 条 · 每批 10 条`}</Notice>
      {list.visibleItems.length === 0 && <Empty>{none}</Empty>}
      {list.visibleItems.map((refund) => (
        <RefundCard
          key={refund.id}
          refund={refund}
          texts={state.texts.get(refund.id)}
          busy={state.sending.includes(refund.id) || (loading && state.changedId === refund.id)}
          page={page}
        />
      ))}
    </>
  );

  return (
    <Screen
      virtualized
      // The card that a sentence is about can be far down the list.
      stickyHeader={state.message ? <Notice>{state.message}</Notice> : undefined}
      refreshing={loading}
      onRefresh={refreshLists}
      loadingMore={own.loadingMore || queue.loadingMore}
      moreError={own.moreError}
      onEndReached={own.hasMore || queue.hasMore ? loadMore : undefined}
    >
      <BackHeader
        eyebrow="REFUND & ARBITRATION"
        title="退款、审核与申诉"
        onBack={() => navigate('account')}
      />
      <Notice>
        同一个用户入口按身份显示功能：社群主审核退款；用户查看自己的申请并在被拒后申诉。平台仲裁和渠道退款只在独立后台处理。
      </Notice>
      {own.refreshError !== '' && <Notice danger>{own.refreshError}</Notice>}
      {section('社群主审核队列', queue, '当前账号没有待审核退款', OwnerQueueCard)}
      {section('我的退款申请', own, '暂无退款申请', OwnRefundCard)}
    </Screen>
  );
}
