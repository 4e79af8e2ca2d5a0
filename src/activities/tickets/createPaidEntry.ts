import { createViewState } from '../../core/createViewState';
import { ensure } from '../../core/ensure';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJsonText } from '../../core/json';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { validRecoveryPhone } from '../../core/recoveryRules';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { openReadOnlyRuntime } from './openTicketRuntime';
import type { PaidEntryProps } from './paidEntryProps';
import { androidActivityOriginalRecoveryEnabled } from './seat/createAndroidPaidActivityRegistrationClient';
import type { PaidRegistrationResult } from './seat/paidRegistrationResult';
import type { TicketWish } from './seat/reserveSeat';

interface PaidEntryState {
  result: PaidRegistrationResult | null;
  error: string;
  busy: boolean;
  /**
   * As it stood when the last action ended. The client itself says no while the payment panel asks the server for
   * permission, and a render at that moment would start the panel afresh.
   */
  canPay: boolean;
}

type Operation = () => Promise<PaidRegistrationResult>;
type Outdates = (result: PaidRegistrationResult) => boolean;

const wishOf = ({
  ticketId,
  amountMinor,
  attendeeName,
  attendeePhone,
  answers,
}: PaidEntryProps): TicketWish => ({
  ticketId,
  expectedAmountMinor: amountMinor,
  attendeeName,
  attendeePhone,
  answers: { ...answers },
});

/** One stay of the paid entry. `props` answers what the page shows at this moment. */
export function createPaidEntry(first: PaidEntryProps, props: () => PaidEntryProps) {
  const { getSnapshot, subscribe, change } = createViewState<PaidEntryState>({
    result: null,
    error: '',
    busy: false,
    canPay: false,
  });
  let isShown = false;
  let generation = 0;
  let isAsking = false;
  let owesRestore = false;

  const isInFront = () => isShown && isInForeground();
  const { registration, commerce } = first.runtime ?? openReadOnlyRuntime(first, isInFront);
  const maySubmit = (enabled = props().enabled) =>
    isInFront() && enabled === true && registration.canRegister();

  /** The answer holds until the app is left or another action begins. */
  function fromNow(): () => boolean {
    const mine = generation;
    return () => mine === generation && isInFront();
  }

  async function run(operation: Operation, outdatesPage?: Outdates): Promise<void> {
    if (!isInFront() || getSnapshot().busy) return;
    generation += 1;
    const isCurrent = fromNow();
    change({ busy: true, error: '' });
    props().onBusyChange(true);
    try {
      const result = await operation();
      if (isCurrent()) change({ result, canPay: commerce.canPay() });
      if (isCurrent() && outdatesPage?.(result)) await props().onRefresh();
    } catch (failure) {
      if (isCurrent()) change({ error: nonpaymentError(failure) });
    }
    if (!isShown) return;
    change({ busy: false, canPay: commerce.canPay() });
    props().onBusyChange(false);
    if (owesRestore && isInFront()) {
      owesRestore = false;
      await restore();
    }
  }

  const restore = (): Promise<void> => run(registration.restore);

  /** A yes counts only while everything is as it was when the question was put. */
  async function submitAfter(question: () => Promise<boolean>, isSame: () => boolean, operation: Operation) {
    const isCurrent = fromNow();
    isAsking = true;
    const agrees = await question();
    isAsking = false;
    if (agrees && isCurrent() && maySubmit() && isSame())
      await run(operation, (result) => result.registration !== null);
  }

  const mayAsk = () => maySubmit() && !getSnapshot().busy && !isAsking;

  async function register(): Promise<void> {
    if (!mayAsk() || getSnapshot().result?.state !== 'idle') return;
    const wish = wishOf(props());
    if (wish.attendeeName.trim() === '' || !validRecoveryPhone(wish.attendeePhone.trim())) {
      return change({ error: '请填写参加人姓名和有效手机号' });
    }
    const text = '将先预留名额，核对金额和收款方后再确认付款；本次确认不会直接扣款。';
    await submitAfter(
      () => isConfirmed('报名并核对付款？', text, { text: '确认报名' }),
      () => isSameJsonText(wishOf(props()), wish),
      () => registration.begin(wish),
    );
  }

  async function retryOriginal(): Promise<void> {
    const { result } = getSnapshot();
    const mayRetry =
      androidActivityOriginalRecoveryEnabled() && result?.originalRequest?.mayRetryOriginalRequest;
    if (!mayRetry || !mayAsk()) return;
    const text = '只恢复此前确认的报名资料，不会创建新的报名请求或直接付款。';
    await submitAfter(
      () => isConfirmed('恢复同一原报名请求？', text, { text: '确认恢复原请求' }),
      () => getSnapshot().result === result,
      registration.retryOriginalRegistration,
    );
  }

  /** A paid order isn't a seat yet: this fails until the server has confirmed the registration. */
  async function refreshAfterPayment(): Promise<void> {
    if (!isInFront()) return;
    const isCurrent = fromNow();
    const result = await registration.restore();
    if (!isCurrent()) return;
    change({ result, canPay: commerce.canPay() });
    ensure(result.state === 'confirmed', '报名权益尚未由服务端确认，请保留原订单，不要重复付款。');
    await props().onRefresh();
  }

  return {
    getSnapshot,
    subscribe,
    commerce,
    maySubmit,
    restore,
    register,
    retryOriginal,
    refreshAfterPayment,
    adopt: ({ id, ticketTypeId, amountMinor }: NonNullable<PaidEntryProps['existingRegistration']>) =>
      run(() => registration.resumeKnown(id, ticketTypeId, amountMinor)),
    // The page keeps its free tickets shut for as long as it believes that the journal is there.
    chooseAgain: () => run(registration.clearClosed, () => true),
    showOrders(orderId?: string): void {
      if (isInFront()) props().onOrders(orderId);
    },
    showMyActivities(): void {
      if (isInFront()) props().onMyActivities();
    },
    open() {
      isShown = true;
      void restore();
      const stop = appLifecycle.onState((state) => {
        if (state !== 'active') generation += 1;
        else if (getSnapshot().busy) owesRestore = true;
        else void restore();
      });
      return () => {
        isShown = false;
        generation += 1;
        stop();
        props().onBusyChange(false);
      };
    },
  };
}
