import { useOperation } from '../../core/currentness/useOperation';
import { isUuidText } from '../../core/ids';
import { useController } from '../../core/useController';
import { Button, Outcome, SelfCheckingPanel } from '../../ui/widgets';
import { allowsAndroidCommerceWrites } from '../../wallet/commerceAvailability/commerceAvailability';
import { useAndroidCommerceAvailabilityState } from '../../wallet/commerceAvailability/useAndroidCommerceAvailability';
import { AndroidPaidActivityEntry } from './AndroidPaidActivityEntry';
import { createCashPurchasePanel } from './createCashPurchasePanel';
import type { CashPurchaseProps } from './paidEntryProps';

/** Decides whether a paid ticket can be offered at all, and then shows its entry. */
export function AndroidActivityCashPurchase(props: CashPurchaseProps) {
  const {
    accountId,
    token,
    activityId,
    communityId,
    ticketId,
    amountMinor,
    existingRegistration: known,
  } = props;
  const ticket = { accountId, token, activityId, communityId, ticketId, amountMinor };
  const isReady = useAndroidCommerceAvailabilityState(accountId, token) === 'ready';
  const mayWrite = allowsAndroidCommerceWrites(isReady);
  const [{ status, message }, purchase] = useController(
    () => createCashPurchasePanel(ticket, isReady, mayWrite),
    [...Object.values(ticket), known?.id, isReady, mayWrite],
  );
  const isKnown =
    isUuidText(known?.id) &&
    known.activityId === activityId &&
    known.ticketTypeId === ticketId &&
    known.amountMinor === amountMinor;

  return (
    <SelfCheckingPanel>
      <Outcome>{message}</Outcome>
      {isReady && status !== 'checking' && status !== 'unavailable' ? (
        <AndroidPaidActivityEntry
          {...props}
          runtime={purchase.runtime}
          enabled={mayWrite && status === 'ready'}
        />
      ) : (
        isKnown && <KnownRegistration {...props} purchase={purchase} />
      )}
      {isReady && <Button title="重新核对活动购买资格" variant="light" onPress={purchase.reload} />}
    </SelfCheckingPanel>
  );
}

/** What is left to a member who holds a seat while nothing can be paid. */
function KnownRegistration(props: CashPurchaseProps & { purchase: object }) {
  const { purchase, onRefresh, onMyActivities, onOrders } = props;
  const { isCurrent, busy, message, run, stop } = useOperation([purchase], {
    sentenceFor: () => '报名记录未刷新成功，请稍后重新核对；不会重新报名或付款。',
  });
  const refresh = () => run(() => onRefresh().then(() => '报名记录已刷新，请以当前状态为准。'));
  function leaveFor(place: () => void): void {
    if (!isCurrent()) return;
    stop();
    place();
  }

  return (
    <>
      {message !== '' && <Outcome>{message}</Outcome>}
      <Button title="核对这笔报名" variant="light" disabled={busy} onPress={() => void refresh()} />
      <Button title="查看我的活动" variant="light" onPress={() => leaveFor(onMyActivities)} />
      <Button title="查看我的订单" variant="light" onPress={() => leaveFor(onOrders)} />
    </>
  );
}
