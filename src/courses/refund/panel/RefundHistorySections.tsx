import { shortDate } from '../../../core/dateTime';
import { Button, Notice } from '../../../ui/widgets';
import { remainingDiamonds } from '../refundPurchase';
import { isSettled, refundStatusLabels } from '../refundRequest';
import {
  DecisionReason,
  HistoryPager,
  Line,
  pagePlace,
  type RefundSectionProps,
  Section,
} from './refundPanelParts';

export function PurchaseList({ state: { purchases, busy }, panel }: RefundSectionProps) {
  if (!purchases) return null;
  return (
    <Section>
      <Line>{`本人课程购买记录 · ${pagePlace(purchases)}`}</Line>
      {purchases.items.length === 0 && <Notice>当前未查到本人这门课程的钻石购买记录。</Notice>}
      {purchases.items.map(({ receipt: { id, paidAt, diamondAmount } }) => (
        <Button
          key={id}
          title={`查看购买 · ${shortDate(paidAt)} · ${diamondAmount}钻`}
          variant="light"
          disabled={busy}
          onPress={() => void panel.openPurchase(id)}
        />
      ))}
      <HistoryPager
        name="购买记录"
        list={purchases}
        disabled={busy}
        onPage={(page) => void panel.listPurchases(page)}
      />
    </Section>
  );
}

export function SelectedPurchase(props: RefundSectionProps) {
  const { state, panel, maySubmit } = props;
  const { selected, original, requests, requestsError, busy } = state;
  if (!selected) return null;
  const { purchase, refunds } = selected;
  const { id, diamondAmount, refundedDiamonds } = purchase.receipt;
  const areRequestsKnown = requests !== null && requestsError === '';
  const isOriginalOpen = original !== null && !isSettled(original.result);
  return (
    <Section>
      <Line strong>{`所选原购买：${diamondAmount}钻，累计已退${refundedDiamonds}钻`}</Line>
      <Line>{`逐笔退钻记录 · ${pagePlace(refunds)}`}</Line>
      {refunds.items.length === 0 && <Notice>当前未查到这笔购买已执行的退钻。</Notice>}
      {refunds.items.map((refund) => (
        <Line key={refund.id}>{`已退${refund.returnedDiamonds}钻 · ${shortDate(refund.createdAt)}`}</Line>
      ))}
      <HistoryPager
        name="退钻记录"
        list={refunds}
        disabled={busy}
        onPage={(page) => void panel.openPurchase(id, page)}
      />
      {requestsError !== '' && <Notice danger>{requestsError}</Notice>}
      <Button
        title="刷新这笔购买的申请记录"
        variant="light"
        disabled={busy}
        onPress={() => void panel.listRequests(id)}
      />
      {areRequestsKnown && <RequestList {...props} purchaseId={id} />}
      <Button
        title="申请这笔购买退钻"
        disabled={
          busy || !maySubmit || !areRequestsKnown || isOriginalOpen || remainingDiamonds(purchase) === 0
        }
        onPress={() => void panel.prepareRequest(id)}
      />
    </Section>
  );
}

function RequestList({ state, panel, purchaseId }: RefundSectionProps & { purchaseId: string }) {
  const { requests, requestFilter, busy } = state;
  if (!requests) return null;
  const filter = requestFilter ? ` · ${refundStatusLabels[requestFilter]}` : '';
  return (
    <>
      <Line>{`本人申请记录 · ${pagePlace(requests)}${filter}`}</Line>
      {requests.items.length === 0 && <Notice>当前页未查到申请记录；已有本机原申请仍需单独核对。</Notice>}
      {requests.items.map((request) => (
        <Button
          key={request.id}
          title={`查看申请 · ${refundStatusLabels[request.status]} · ${request.requestedDiamonds}钻`}
          variant="light"
          disabled={busy}
          onPress={() => void panel.openRequest(request)}
        />
      ))}
      <HistoryPager
        name="申请记录"
        list={requests}
        disabled={busy}
        onPage={(page) => void panel.listRequests(purchaseId, page, requestFilter)}
      />
    </>
  );
}

export function HistoryRequest({ state, panel, isLive }: RefundSectionProps) {
  const { historyRequest: request, selected, busy } = state;
  if (!request) return null;
  return (
    <Section>
      <Line strong>{`已从本人历史查询申请：${refundStatusLabels[request.status]}`}</Line>
      <Line>{`申请钻数：${request.requestedDiamonds}钻`}</Line>
      <DecisionReason request={request} />
      <Button
        title="查询历史申请详情"
        variant="light"
        disabled={busy || !isLive}
        onPress={() => void panel.openRequest(request)}
      />
      {!selected && (
        <Button
          title="查看这笔原购买"
          variant="light"
          disabled={busy}
          onPress={() => void panel.openPurchase(request.courseDiamondPurchaseId)}
        />
      )}
    </Section>
  );
}
