import type { WechatNativePort } from '../../core/finance/wechatPay';
import { sendAnnounced } from '../../core/journal/announce';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import type { OriginalOrderRecovery } from '../orders/originalOrderRecovery';
import { isOpenPayment } from '../paymentOrder';
import { createRechargeRequests, type RechargeCatalogue } from './createRechargeRequests';
import { checkRechargeSelection, type RechargeSelection } from './rechargeCatalogue';
import {
  beginningFailure,
  rechargeUnavailableError,
  WECHAT_MISSING,
  WECHAT_TOO_OLD,
} from './rechargeErrorMessage';
import {
  createRechargeJournalStore,
  type DiamondRechargeJournal,
  newRechargeJournal,
  operationKey,
} from './rechargeJournal';
import {
  domesticWechatRequest,
  isPayableAttempt,
  type RechargePayment,
  type RechargePurchase,
} from './rechargeReplies';
import type { DiamondPurchaseRecovery } from './recovery/diamondPurchaseRecovery';
import type { PaymentRecoveryResult } from './recovery/paymentRecoveryResult';

export interface RechargeContext extends ClientContext {
  accountId: string;
  distribution: string;
  storage: TextStorage;
  newKey: () => string;
  /** Whether money may move now. */
  canTransact: () => boolean;
  purchaseRecovery?: DiamondPurchaseRecovery;
  originalOrderRecovery?: OriginalOrderRecovery;
  native?: Pick<WechatNativePort, 'inspect' | 'open'>;
}

export interface DomesticRechargeClient {
  accountId: string;
  distribution: 'android_domestic';
  canTransact: () => boolean;
  catalogue: () => Promise<RechargeCatalogue>;
  /** Finds out how the recharge on record stands. Creates nothing. */
  restore: () => Promise<PaymentRecoveryResult>;
  /** Begins a recharge, unless one is on record: then it's settled, and the selection ignored. */
  start: (selection: RechargeSelection) => Promise<PaymentRecoveryResult>;
  /** Takes the recharge on record back to WeChat where nothing could be paid twice. */
  resume: () => Promise<PaymentRecoveryResult>;
  /** Has the server close the payment that is still open. */
  close: () => Promise<PaymentRecoveryResult>;
}

function pending(
  purchase: RechargePurchase | null,
  more: Pick<PaymentRecoveryResult, 'pendingReason' | 'afterSalesState'> = {},
): PaymentRecoveryResult {
  return { state: 'pending', orderId: purchase?.id ?? null, ...(purchase && { purchase }), ...more };
}

const refundOf = ({ status }: RechargePayment) =>
  status === 'refunded' || status === 'partially_refunded' ? status : undefined;

/**
 * Diamonds for WeChat money: a purchase, its business order, a payment order and an attempt, each written into
 * the journal before it is asked for. Whatever interrupts that is settled by asking the server, so that no
 * wish is paid twice; and only the member's ledger says that the diamonds are there.
 */
export function createDomesticRechargeClient(context: RechargeContext): DomesticRechargeClient {
  const { accountId, native, purchaseRecovery, originalOrderRecovery } = context;

  function check(): void {
    if (!context.isCurrent()) throw new Error('账号已切换，原充值记录保留在原账号下');
    if (context.distribution !== 'domestic') throw new Error('Google Play 不使用国内微信充值接口');
  }
  function checkMoney(): void {
    check();
    if (context.canTransact() !== true) throw rechargeUnavailableError();
  }
  const canTransact = () =>
    context.distribution === 'domestic' && context.isCurrent() && context.canTransact() === true;

  const journals = createRechargeJournalStore({ accountId, storage: context.storage, check });
  const onSessionExpired =
    context.onSessionExpired &&
    (() => {
      if (context.isCurrent()) context.onSessionExpired?.();
    });
  function openRequests(checkAnswer: () => void) {
    const send = scopedRequest({ ...context, onSessionExpired, check: checkAnswer }, { retryCount: 0 });
    return createRechargeRequests(accountId, async (path, options) => {
      if (options?.method === 'POST') checkMoney();
      return send(path, options);
    });
  }
  const server = openRequests(check);
  // The answer settles what was written down, also once the member has gone.
  const creating = openRequests(() => {});
  const lasting = createRechargeJournalStore({ accountId, storage: context.storage, check: () => {} });

  function begin<T>(
    journal: DiamondRechargeJournal,
    step: DiamondRechargeJournal['step'],
    send: () => Promise<T>,
    takeBack: () => Promise<void>,
  ): Promise<T> {
    async function write(): Promise<void> {
      // The phone may end an app that has left, before the mark could be taken back.
      checkMoney();
      await journals.save(journal, { step });
      checkMoney();
    }
    return sendAnnounced({ write, send, takeBack, check });
  }

  async function readyWechat() {
    checkMoney();
    if (!native) throw rechargeUnavailableError();
    const inspection = await native.inspect();
    check();
    if (inspection.installed !== true) throw new Error(WECHAT_MISSING);
    if (inspection.paymentSupported !== true) throw new Error(WECHAT_TOO_OLD);
    return { wechat: native, inspection };
  }

  /** Reads the payment order, which from then on is the journal's. */
  async function followPayment(
    journal: DiamondRechargeJournal,
    purchase: RechargePurchase,
    paymentId: string,
  ): Promise<RechargePayment> {
    const payment = await server.payment(purchase, paymentId);
    await journals.save(journal, { paymentId, step: 'ready' });
    return payment;
  }

  async function startPayment(
    journal: DiamondRechargeJournal,
    purchase: RechargePurchase,
  ): Promise<RechargePayment> {
    // An order that is marked as begun is only ever looked for. Without the mark, `resume` asks again with its key.
    const { step } = journal;
    const unmark = () => lasting.save(journal, { step });
    await begin(journal, 'business', () => creating.createBusinessOrder(journal, purchase), unmark);
    const payment = await begin(journal, 'payment', () => creating.createPayment(journal, purchase), unmark);
    await journals.save(journal, { paymentId: payment.id, step: 'ready' });
    return payment;
  }

  async function startPurchase(journal: DiamondRechargeJournal, isNew: boolean): Promise<RechargePurchase> {
    // The refusal of a second request tells nothing about the first.
    const forget = async () => (isNew ? lasting.remove() : undefined);
    const asked = begin(journal, 'purchase', () => creating.createPurchase(journal), forget);
    const purchase = await asked.catch((failure: unknown) => {
      throw isNew ? beginningFailure(failure) : failure;
    });
    await journals.save(journal, { purchaseId: purchase.id });
    return purchase;
  }

  /** Goes on from the journal's step to WeChat, and answers what the server says afterwards. */
  async function launch(journal: DiamondRechargeJournal, isNew = false): Promise<PaymentRecoveryResult> {
    const { wechat, inspection } = await readyWechat();
    const purchase = journal.purchaseId
      ? await server.purchase(journal, journal.purchaseId)
      : await startPurchase(journal, isNew);
    if (purchase.status !== 'pending') return conclude(purchase);

    const payment = journal.paymentId
      ? await followPayment(journal, purchase, journal.paymentId)
      : await startPayment(journal, purchase);
    if (!isOpenPayment(payment)) return settle(journal, true);

    const attempt = await server.createAttempt(journal, payment.id);
    if (!attempt.clientAction || !isPayableAttempt(attempt)) return settle(journal, true);
    const payRequest = domesticWechatRequest(purchase, payment, attempt, inspection);
    checkMoney();
    try {
      await wechat.open(payRequest);
    } catch (failure) {
      check();
      const result = await settle(journal, true);
      if (result.state === 'pending') throw failure;
      return result;
    }
    check();
    return settle(journal, true);
  }

  async function query(
    journal: DiamondRechargeJournal,
    purchase: RechargePurchase,
    paymentId: string,
  ): Promise<void> {
    // A query whose answer was lost is sent again with its own key.
    const queryKey = journal.queryKey ?? operationKey(context.newKey());
    if (!journal.queryKey) await journals.save(journal, { queryKey });
    await server.askProvider('query', queryKey, purchase, paymentId);
    await journals.save(journal, { queryKey: null });
  }

  /** Finds the purchase that the journal began, or says why it isn't known. */
  async function findPurchase(
    journal: DiamondRechargeJournal,
  ): Promise<PaymentRecoveryResult['pendingReason']> {
    if (journal.purchaseId) return undefined;
    if (!purchaseRecovery) return 'purchase_missing';
    const { purchaseKey, selection } = journal;
    const found = await purchaseRecovery.lookup({ idempotencyKey: purchaseKey, selection: { ...selection } });
    check();
    if (!found.purchase) return found.status === 'unavailable' ? 'lookup_unavailable' : 'purchase_missing';
    const { id } = await server.purchase(journal, found.purchase.id);
    await journals.save(journal, { purchaseId: id });
  }

  async function findPayment(
    journal: DiamondRechargeJournal,
    purchase: RechargePurchase,
  ): Promise<PaymentRecoveryResult['pendingReason']> {
    if (journal.paymentId) return undefined;
    if (!originalOrderRecovery || journal.step === 'purchase') return 'lookup_unavailable';
    const found = await originalOrderRecovery.lookup({
      idempotencyKey: journal.businessKey,
      subjectType: 'diamond',
      subjectId: purchase.id,
      clientPlatform: 'android',
      expectedPaidMinor: purchase.pack.priceMinor,
      expectedPayeeType: 'official',
      knownBusinessOrderId: purchase.id,
    });
    check();
    if (found.status === 'unavailable') return 'lookup_unavailable';
    if (found.status === 'not_found') return 'order_not_found';
    if (found.status !== 'found') return 'payment_not_found';
    await followPayment(journal, purchase, found.payment.id);
  }

  /**
   * Settles the journal from what the server knows. It creates nothing; after a trip to WeChat (`launched`) it
   * also has the server ask WeChat while the attempt is open.
   */
  async function settle(journal: DiamondRechargeJournal, launched = false): Promise<PaymentRecoveryResult> {
    const unknown = await findPurchase(journal);
    if (!journal.purchaseId) return pending(null, { pendingReason: unknown });

    let purchase = await server.purchase(journal, journal.purchaseId);
    if (purchase.status === 'failed' || purchase.status === 'reversed') return conclude(purchase);

    const pendingReason = launched ? undefined : await findPayment(journal, purchase);
    if (pendingReason) return pending(purchase, { pendingReason });
    const { paymentId } = journal;
    if (!paymentId) return conclude(purchase);

    let payment = await followPayment(journal, purchase, paymentId);
    if (launched && !refundOf(payment) && (await server.activeAttempt(paymentId)) && canTransact()) {
      await query(journal, purchase, paymentId);
      purchase = await server.purchase(journal, purchase.id);
      payment = await followPayment(journal, purchase, paymentId);
    }
    return conclude(purchase, payment);
  }

  /** The journal goes only with the payment's definite end or with the diamonds in the ledger. */
  async function conclude(
    purchase: RechargePurchase,
    payment?: RechargePayment,
  ): Promise<PaymentRecoveryResult> {
    const { id, status } = purchase;
    const unpaid = status === 'pending' && (payment?.status === 'closed' || payment?.status === 'failed');
    if (status === 'failed' || status === 'reversed' || unpaid) {
      await journals.remove();
      const reversal = status === 'reversed' && { afterSalesState: status };
      return { state: 'failed', orderId: id, purchase, ...reversal };
    }
    const afterSalesState = payment && refundOf(payment);
    if (afterSalesState) return pending(purchase, { afterSalesState });
    const paid = !payment || payment.status === 'paid_unsettled' || payment.status === 'settled';
    if (status !== 'succeeded' || !paid || !(await server.isCredited(purchase))) return pending(purchase);
    await journals.remove();
    return { state: 'credited', orderId: id, purchase };
  }

  /** Runs alone on the journal, if there is one. */
  async function withJournal(
    operation: (journal: DiamondRechargeJournal) => Promise<PaymentRecoveryResult>,
    otherwise: () => Promise<PaymentRecoveryResult> = async () => ({ state: 'idle', orderId: null }),
  ): Promise<PaymentRecoveryResult> {
    check();
    return journals.exclusive(async () => {
      const journal = await journals.read();
      return journal ? operation(journal) : otherwise();
    });
  }

  return {
    accountId,
    distribution: 'android_domestic',
    canTransact,
    catalogue: server.catalogue,
    restore: () => withJournal((journal) => settle(journal)),

    start: (selection) =>
      withJournal(
        (journal) => settle(journal),
        async () => {
          await readyWechat();
          checkRechargeSelection(selection);
          await server.checkOffer(selection);
          return launch(newRechargeJournal(accountId, selection, context.newKey), true);
        },
      ),

    resume: () =>
      withJournal(async (journal) => {
        const result = await settle(journal);
        if (result.state !== 'pending' || result.afterSalesState) return result;
        const { purchaseId, paymentId, step } = journal;
        // What may have arrived is never sent again where the server can be asked for the original.
        if (purchaseRecovery && !purchaseId) return result;
        if (originalOrderRecovery && !paymentId && !(purchaseId && step === 'purchase')) return result;
        return launch(journal);
      }),

    async close() {
      checkMoney();
      return withJournal(async (journal) => {
        const result = await settle(journal);
        const { purchaseId, paymentId, closeKey } = journal;
        if (result.state !== 'pending' || result.afterSalesState || !purchaseId || !paymentId) return result;
        const purchase = await server.purchase(journal, purchaseId);
        await server.askProvider('close', closeKey, purchase, paymentId);
        return settle(journal, true);
      });
    },
  };
}
