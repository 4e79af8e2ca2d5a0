import { haveDistinctIds } from '../../core/areDistinct';
import { isSafeInteger } from '../../core/json';
import { withPageParams } from '../../core/paging/pages';
import { postJson, type Send } from '../../core/request/scopedRequest';
import { isProviderResultFor } from '../paymentOrder';
import {
  customRechargeSelection,
  packSelection,
  readRechargeOptions,
  readRechargePack,
  type RechargeOptions,
  type RechargePack,
  rechargeRecord,
  type RechargeSelection,
} from './rechargeCatalogue';
import { QUOTE_CHANGED } from './rechargeErrorMessage';
import type { DiamondRechargeJournal } from './rechargeJournal';
import {
  domesticRechargeRoute,
  readRechargeAttempt,
  readRechargePayment,
  readRechargePurchase,
  type RechargeAttempt,
  type RechargePayment,
  type RechargePurchase,
} from './rechargeReplies';

export interface RechargeCatalogue {
  packs: RechargePack[];
  options: RechargeOptions;
}

const LEDGER_PAGES = 10;
const LEDGER_PAGE_SIZE = 50;

/** What a recharge asks of the server, with every reply checked against the journal. */
export function createRechargeRequests(accountId: string, send: Send) {
  const command = (path: string, idempotencyKey: string) => send(path, { method: 'POST', idempotencyKey });

  async function catalogue(): Promise<RechargeCatalogue> {
    const [list, options] = await Promise.all([
      send('/diamond-packs/android'),
      send('/diamond-packs/recharge-options'),
    ]);
    if (!Array.isArray(list)) throw new Error('充值目录格式无效');
    const packs = list.map(readRechargePack).filter(({ active }) => active);
    if (!haveDistinctIds(packs)) throw new Error('充值目录标识重复');
    return { packs, options: readRechargeOptions(options) };
  }

  return {
    catalogue,

    /** Refuses a selection that isn't sold at this price any more. */
    async checkOffer({ packId, priceMinor, diamondAmount, amountMinor }: RechargeSelection): Promise<void> {
      const { packs, options } = await catalogue();
      const pack = packs.find(({ id }) => id === packId);
      const offer =
        amountMinor === undefined
          ? pack && packSelection(pack)
          : customRechargeSelection(String(amountMinor / 100), options);
      if (
        offer?.packId !== packId ||
        offer.priceMinor !== priceMinor ||
        offer.diamondAmount !== diamondAmount
      ) {
        throw new Error(QUOTE_CHANGED);
      }
    },

    async createPurchase({ selection, purchaseKey }: DiamondRechargeJournal): Promise<RechargePurchase> {
      const { packId, amountMinor } = selection;
      const reply = await postJson(send, '/me/diamonds/purchases', {
        packId,
        amountMinor,
        ...domesticRechargeRoute,
        rechargePolicyAccepted: true,
        idempotencyKey: purchaseKey,
      });
      return readRechargePurchase(reply, selection, purchaseKey);
    },

    async purchase(
      { selection, purchaseKey }: DiamondRechargeJournal,
      id: string,
    ): Promise<RechargePurchase> {
      const reply = await send(`/me/diamonds/purchases/${id}`);
      return readRechargePurchase(reply, selection, purchaseKey, id);
    },

    async createBusinessOrder(
      { businessKey }: DiamondRechargeJournal,
      purchase: RechargePurchase,
    ): Promise<void> {
      const { clientPlatform, preferredChannel } = domesticRechargeRoute;
      const reply = await postJson(send, '/orders', {
        subjectType: 'diamond',
        subjectId: purchase.id,
        clientPlatform,
        preferredChannel,
        idempotencyKey: businessKey,
      });
      const { id, payee, money, buyerUserId = accountId } = rechargeRecord(rechargeRecord(reply).order);
      if (
        id !== purchase.id ||
        rechargeRecord(payee).type !== 'official' ||
        rechargeRecord(money).paidMinor !== purchase.pack.priceMinor ||
        buyerUserId !== accountId
      ) {
        throw new Error('业务订单或官方收款主体不匹配');
      }
    },

    async createPayment(
      { paymentKey }: DiamondRechargeJournal,
      purchase: RechargePurchase,
    ): Promise<RechargePayment> {
      const body = JSON.stringify({ businessOrderId: purchase.id });
      const reply = await send('/payment-orders', { method: 'POST', body, idempotencyKey: paymentKey });
      return readRechargePayment(reply, purchase);
    },

    payment: async (purchase: RechargePurchase, id: string): Promise<RechargePayment> =>
      readRechargePayment(await send(`/payment-orders/${id}`), purchase, id),

    createAttempt: async (
      { attemptKey }: DiamondRechargeJournal,
      paymentId: string,
    ): Promise<RechargeAttempt> =>
      readRechargeAttempt(await command(`/payment-orders/${paymentId}/attempts`, attemptKey), paymentId),

    async activeAttempt(paymentId: string): Promise<RechargeAttempt | null> {
      const { attempt } = rechargeRecord(await send(`/payment-orders/${paymentId}/attempts/active`));
      return attempt === null ? null : readRechargeAttempt(attempt, paymentId);
    },

    /** Has the server ask WeChat. What it found shows only in the purchase and the payment order. */
    async askProvider(
      action: 'query' | 'close',
      key: string,
      purchase: RechargePurchase,
      paymentId: string,
    ): Promise<void> {
      const { order, attempt, providerResult } = rechargeRecord(
        await command(`/payment-orders/${paymentId}/${action}`, key),
      );
      if (order !== null) readRechargePayment(order, purchase, paymentId);
      readRechargeAttempt(attempt, paymentId);
      if (!isProviderResultFor(rechargeRecord(providerResult), purchase.pack.priceMinor)) {
        throw new Error('渠道查单结果不匹配');
      }
    },

    /** Only the member's own ledger proves that the diamonds have come. */
    async isCredited({ id, pack }: RechargePurchase): Promise<boolean> {
      const { userId, availableDiamonds } = rechargeRecord(await send('/me/diamonds'));
      if (userId !== accountId || !isSafeInteger(availableDiamonds)) throw new Error('钻石余额账户不匹配');

      for (let page = 1; page <= LEDGER_PAGES; page++) {
        const path = withPageParams('/me/diamonds/transactions/page', page, LEDGER_PAGE_SIZE);
        const { items, total } = rechargeRecord(await send(path));
        if (!Array.isArray(items) || !isSafeInteger(total, 0)) throw new Error('钻石流水格式无效');
        const credit = items.some((item) => {
          const { type, referenceType, referenceId, delta } = rechargeRecord(item);
          return (
            type === 'purchase' &&
            referenceType === 'diamond_purchase' &&
            referenceId === id &&
            delta === pack.diamondAmount
          );
        });
        if (credit) return true;
        if (!items.length || page * LEDGER_PAGE_SIZE >= total) return false;
      }
      return false;
    },
  };
}
