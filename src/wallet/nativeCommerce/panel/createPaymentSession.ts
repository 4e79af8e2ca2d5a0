/*
 * Runs the steps of a payment for the panel and holds what it shows. `open` starts by recovering
 * the original order, `prepare` gets a review for the member to confirm, and `pay` hands that
 * review to the client; their results mostly end in `show`, which picks the message. Actions run
 * one at a time through `run`. A shared generation number makes an action outdated when the member
 * cancels, leaves the app or closes the panel, so that its late result isn't shown.
 */
import { createViewState } from '../../../core/createViewState';
import { paidPostUuid } from '../../../core/ids';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { NativeCommerceClient } from '../createAndroidNativeCommerceClient';
import type { NativeCommerceChoice } from '../nativeCommerceQuote';
import { awaitsPayment, type NativeCommerceResult } from '../nativeCommerceResult';
import { NativePaymentReconfirmationRequired } from '../payment/nativePaymentOrder';
import { nativePaymentQuoteForChoice } from './nativePaymentChoice';
import { type NativePaymentConfirmation, readNativePaymentConfirmation } from './nativePaymentConfirmation';

export type NativePaymentClient = Pick<
  NativeCommerceClient,
  'canPay' | 'recover' | 'capability' | 'begin' | 'preparePayment' | 'confirmPayment'
>;

interface PaymentSessionOptions {
  choice: NativeCommerceChoice;
  client: NativePaymentClient;
  enabled: boolean;
  /** Whether the panel still shows this choice, with this client. */
  isShown: () => boolean;
  /** Tells when an action begins and when it has ended. */
  onRunning: (isRunning: boolean) => void;
  onOrders: (orderId?: string) => void;
  onRefresh: () => unknown;
}

interface PaymentSessionState {
  confirmation: NativePaymentConfirmation | null;
  message: string;
  busy: boolean;
  /** Whether the member may ask for the payment's details. */
  canContinue: boolean;
  orderId?: string;
}

type IsCurrent = () => boolean;

/** One stay of the payment panel: it finds the original order, has it reviewed, and hands over to WeChat. */
export function createPaymentSession(options: PaymentSessionOptions) {
  const { choice, client, enabled, isShown, onRunning, onOrders, onRefresh } = options;
  const { getSnapshot, subscribe, change } = createViewState<PaymentSessionState>({
    confirmation: null,
    message: '',
    busy: false,
    canContinue: false,
  });
  let isOpen = false;
  // Raised to outdate the running action. An action that began as 3 is dropped for good once this
  // is 4.
  let generation = 0;
  // Set when the app comes back during an action; the recovery then follows that action.
  let owesRecovery = false;

  // Enough for looking at orders, which has to work when paying isn't allowed.
  const isInFront = () => isOpen && isShown() && isInForeground();
  const isPermitted = () => isInFront() && enabled && client.canPay();
  const say = (message: string, canContinue = false) => change({ confirmation: null, canContinue, message });

  // Does nothing while another action is busy or paying isn't permitted. A cancelled action keeps
  // `busy` until its call has settled, so a second one can't overlap it.
  async function run(action: (isCurrent: IsCurrent) => Promise<void>): Promise<void> {
    if (getSnapshot().busy || !isPermitted()) return;
    const mine = ++generation;
    const isCurrent = () => mine === generation && isPermitted();
    // Goes before the change of state: the panel reads this flag when it draws again, and without
    // it a moment in which `canPay` is false would replace the session.
    onRunning(true);
    change({ busy: true, confirmation: null });
    try {
      await action(isCurrent);
    } catch (failure) {
      if (isCurrent()) sayFailure(failure);
    }
    onRunning(false);
    change({ busy: false });
    // Has to wait until `busy` is false, or `run` would turn the recovery away.
    if (owesRecovery && isPermitted()) {
      owesRecovery = false;
      await recover();
    }
  }

  function sayFailure(failure: unknown): void {
    if (failure instanceof NativePaymentReconfirmationRequired) {
      say('付款信息已变化，请重新核对金额和收款方后确认。', true);
    } else {
      say('付款信息暂时无法核对，请查询原订单，先不要再次付款。');
    }
  }

  function remember({ order }: NativeCommerceResult): void {
    if (order) change({ orderId: paidPostUuid(order.id) });
  }

  async function show(result: NativeCommerceResult, isCurrent: IsCurrent): Promise<void> {
    if (!isCurrent()) return;
    remember(result);
    const { state, order } = result;
    // Looked for first, since the next check takes an order that no longer awaits payment as
    // ended.
    if (order?.status === 'paid') return refreshContent(isCurrent);
    if (order && !awaitsPayment(result)) return say('原订单已结束，请在我的订单中查看详情。');
    if (state === 'idle') return say('继续将创建待付款订单，不会立即扣款。', true);
    // Without an order here, one was asked for but its outcome is unknown, so continuing stays
    // closed.
    say('原订单尚未确认付款，可重新核对付款信息；请勿重复下单。', order !== null);
  }

  async function refreshContent(isCurrent: IsCurrent): Promise<void> {
    say('原订单已付款，正在更新内容，请勿重复付款。');
    // Caught here because a failed refresh says nothing against the payment; `sayFailure` would
    // call the payment itself uncertain.
    try {
      await onRefresh();
      if (isCurrent()) say('已核对原订单付款状态，请以最新内容权限为准。');
    } catch {
      if (isCurrent()) say('原订单已付款，内容暂未刷新，请查看原订单，不要再次付款。');
    }
  }

  const recover = (): Promise<void> =>
    run(async (isCurrent) => {
      change({ canContinue: false });
      await show(await client.recover(choice), isCurrent);
    });

  const prepare = () =>
    run(async (isCurrent) => {
      const capability = await client.capability(choice);
      // Checked before `begin`, so that nothing is ordered after a cancel.
      if (!isCurrent()) return;
      const began = await client.begin(nativePaymentQuoteForChoice(choice, capability));
      if (!isCurrent()) return;
      remember(began);
      // The order may turn out to be paid or closed already, in which case there is nothing to
      // prepare.
      if (!awaitsPayment(began)) return show(began, isCurrent);
      const prepared = await client.preparePayment(choice);
      if (!prepared.review) return show(prepared, isCurrent);
      if (!isCurrent()) return;
      const confirmation = readNativePaymentConfirmation(prepared, choice);
      change({ confirmation, message: '请核对金额和收款方，确认后将打开微信。' });
    });

  async function pay(): Promise<void> {
    const review = getSnapshot().confirmation?.review;
    if (!review) return;
    // A review is good for one press; after a failure the member has to prepare again.
    change({ confirmation: null });
    await run(async (isCurrent) => {
      say('正在前往微信，返回后会查询原订单。');
      // The client gets `isCurrent` as well, so a cancel can still stop it before WeChat opens.
      await show(await client.confirmPayment(choice, review, isCurrent), isCurrent);
    });
  }

  /** A call that is under way goes on, and what it reaches stays in the journal. Only its outcome isn't shown. */
  function cancel(): void {
    generation += 1;
    say('已取消本次确认，原订单保留，可在我的订单中查看。', true);
  }

  return {
    getSnapshot,
    subscribe,
    recover,
    prepare,
    pay,
    cancel,
    showOrders(): void {
      if (!isInFront()) return;
      // Drops an open confirmation before the member leaves. The order's id survives, because
      // `say` doesn't touch it.
      cancel();
      onOrders(getSnapshot().orderId);
    },
    open() {
      // Set before the recovery, which `run` would refuse otherwise.
      isOpen = true;
      void recover();
      const stop = appLifecycle.onState((state) => {
        // Any state but active outdates the action, and opening WeChat does so too. The outcome is
        // then found by the recovery on return.
        if (state !== 'active') {
          generation += 1;
          say('已离开付款确认，返回后请重新核对原订单。');
        } else if (getSnapshot().busy) {
          owesRecovery = true;
        } else {
          void recover();
        }
      });
      return () => {
        isOpen = false;
        generation += 1;
        stop();
      };
    },
  };
}
