/*
 * Runs the paid entry of a ticket as page work: each action asks the registration client where the
 * seat stands and puts the answer into one shared state, which the page reads through the returned
 * view. `register` and `retryOriginal` ask the member first, while `refreshAfterPayment` looks
 * again outside the page's queue of actions. Values of the page are read through `props()` at the
 * moment of use, so a dialog or a reply that takes long meets what the page shows by then.
 */
import type { Operation } from '../../core/currentness/createOperations';
import { createPageWork } from '../../core/currentness/createPageWork';
import { ensure } from '../../core/ensure';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJsonText } from '../../core/json';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { validRecoveryPhone } from '../../core/recoveryRules';
import { openReadOnlyRuntime } from './openTicketRuntime';
import type { PaidEntryProps } from './paidEntryProps';
import { androidActivityOriginalRecoveryEnabled } from './seat/createAndroidPaidActivityRegistrationClient';
import type { PaidRegistrationResult } from './seat/paidRegistrationResult';
import type { TicketWish } from './seat/reserveSeat';

interface PaidEntryState {
  result: PaidRegistrationResult | null;
  /**
   * As it stood when the last action ended. The client itself says no while the payment panel asks the server for
   * permission, and a render at that moment would start the panel afresh.
   */
  canPay: boolean;
}

type Action = () => Promise<PaidRegistrationResult>;
type Outdates = (result: PaidRegistrationResult) => boolean;

/**
 * Any registration in the result counts, a waitlisted or closed one too, because each makes what
 * the page has read out of date.
 */
const holdsSeat: Outdates = ({ registration }) => registration !== null;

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

/** The paid entry of a ticket. `props` answers what the page shows at this moment. */
export function createPaidEntry(first: PaidEntryProps, props: () => PaidEntryProps) {
  // Tells one stay on the page from the next. `isShown()` can't do that alone: if the member
  // leaves during stay 0 and comes back, it is true again, but the count is 1 and the old reply is
  // dropped.
  let stays = 0;
  const page = createPageWork<PaidEntryState>(
    { result: null, canPay: false },
    {
      sentenceFor: nonpaymentError,
      begin: () => void restore(),
      end: () => {
        stays += 1;
        props().onBusyChange(false);
      },
      finishesAway: true,
    },
  );
  const { state, change, isShown } = page;

  // Chosen once, from the first props. The read-only runtime refuses `canRegister`, so with it
  // `maySubmit` is false whatever `enabled` says.
  const { registration, commerce } = first.runtime ?? openReadOnlyRuntime(first, isShown);
  const maySubmit = (enabled = props().enabled) =>
    isShown() && enabled === true && registration.canRegister();

  const act =
    (action: Action, outdatesPage?: Outdates): Operation =>
    async ({ isCurrent }) => {
      props().onBusyChange(true);
      try {
        const result = await action();
        if (isCurrent()) change({ result });
        // An empty lookup also arrives as `originalRequest`, but with the state `idle`; only the
        // other states mean that this phone holds a request.
        if (isCurrent() && result.originalRequest && result.state !== 'idle') props().onStored();
        if (isCurrent() && outdatesPage?.(result)) await props().onRefresh();
      } finally {
        // Stands in `finally` so that a failed action brings `canPay` up to date as well.
        change({ canPay: commerce.canPay() });
        if (isCurrent()) props().onBusyChange(false);
      }
    };
  const run = (action: Action, outdatesPage?: Outdates) => page.run(act(action, outdatesPage));
  const restore = () => run(registration.restore);

  async function register(): Promise<void> {
    // Until the first answer is in, `result` is null and this does nothing. Any state but `idle`
    // means that something is already recorded.
    if (!maySubmit() || state().result?.state !== 'idle') return;
    const wish = wishOf(props());
    if (wish.attendeeName.trim() === '' || !validRecoveryPhone(wish.attendeePhone.trim())) {
      return page.say('请填写参加人姓名和有效手机号', { failed: true });
    }
    const text = '将先预留名额，核对金额和收款方后再确认付款；本次确认不会直接扣款。';
    // The page may change while the dialog is open. If the price goes from 4500 to 5000 meanwhile,
    // the two wishes differ as JSON and `begin` isn't called.
    const mayRegister = async () =>
      (await isConfirmed('报名并核对付款？', text, { text: '确认报名' })) &&
      maySubmit() &&
      isSameJsonText(wishOf(props()), wish);
    await page.askAndRun(
      mayRegister,
      act(() => registration.begin(wish), holdsSeat),
    );
  }

  async function retryOriginal(): Promise<void> {
    const { result } = state();
    const mayRetry =
      androidActivityOriginalRecoveryEnabled() && result?.originalRequest?.mayRetryOriginalRequest;
    if (!mayRetry || !maySubmit()) return;
    const text = '只恢复此前确认的报名资料，不会创建新的报名请求或直接付款。';
    // Compares by identity: a result that came in during the dialog voids the consent, even if its
    // content is the same.
    const agrees = async () =>
      (await isConfirmed('恢复同一原报名请求？', text, { text: '确认恢复原请求' })) &&
      maySubmit() &&
      state().result === result;
    await page.askAndRun(agrees, act(registration.retryOriginalRegistration, holdsSeat));
  }

  /** A paid order isn't a seat yet: this fails until the server has confirmed the registration. */
  async function refreshAfterPayment(): Promise<void> {
    if (!isShown()) return;
    const mine = stays;
    const result = await registration.restore();
    if (mine !== stays || !isShown()) return;
    // Stored before `ensure` can throw, so the page shows the real state along with the failure.
    change({ result, canPay: commerce.canPay() });
    ensure(result.state === 'confirmed', '报名权益尚未由服务端确认，请保留原订单，不要重复付款。');
    await props().onRefresh();
  }

  return {
    ...page.view,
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
      if (isShown()) props().onOrders(orderId);
    },
    showMyActivities(): void {
      if (isShown()) props().onMyActivities();
    },
  };
}
