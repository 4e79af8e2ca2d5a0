import { randomBytes, randomUUID } from 'node:crypto';

import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { PLATFORM_MERCHANT_ID, WECHAT_APP_ID } from '../../src/core/settings';
import { createEvent } from '../events';
import { addToWorld } from '../world';
import type { Cashier, CashierOrder } from './cashier';
import { timeText } from './time';

const ATTEMPT_MS = 15 * 60_000;

export interface BusinessOrder {
  id: string;
  orderNo: string;
  subjectType: string;
  subjectId: string;
  subjectTitle: string;
  communityId: string | null;
  buyerUserId: string;
  status: 'pending_payment' | 'paid' | 'partially_refunded' | 'refunded' | 'cancelled' | 'closed';
  createdAt: string;
  /** The price, also while nobody has paid. */
  money: { paidMinor: number };
  currency: 'CNY';
  minorUnitScale: 100;
  paymentChannel: 'wechat';
  medium: 'rmb';
  payee: { type: 'official' | 'merchant'; displayName: string };
}

/** A business order with its money, and what the buyer gets for it. */
export interface Sale {
  order: BusinessOrder;
  commercePayment: { id: string; channel: 'wechat'; status: 'pending' | 'succeeded' | 'failed' };
  /** The payment is null until the client asks for one. */
  payment: Payment | null;
  deliver: (sale: Sale) => void;
}

export interface Payment {
  id: string;
  status: 'created' | 'paying' | 'settled' | 'partially_refunded' | 'refunded' | 'closed' | 'failed';
  attemptId: string;
  attemptStatus: 'created' | 'pending_user' | 'succeeded' | 'closed';
  atCashier: CashierOrder;
}

export interface Offer
  extends
    Pick<BusinessOrder, 'subjectId' | 'subjectTitle'>,
    Partial<Pick<BusinessOrder, 'id' | 'communityId' | 'payee'>> {
  priceMinor: number;
  /** Gives the buyer what was paid for. It runs once, when the platform learns of the payment. */
  deliver: (sale: Sale) => void;
}

type NewOrder = Offer & Pick<BusinessOrder, 'subjectType' | 'buyerUserId'>;

/** An order was paid with money, and its buyer has got what it was for. */
export const orderPaid = createEvent<Sale>();

/** What a phone hands to WeChat to pay an order there. */
export const sdkAction = ({ prepayId }: CashierOrder, now: number) => ({
  type: 'sdk',
  payload: {
    appId: WECHAT_APP_ID,
    partnerId: PLATFORM_MERCHANT_ID,
    prepayId,
    package: 'Sign=WXPay',
    nonceStr: randomBytes(16).toString('hex'),
    timeStamp: String(Math.floor(now / 1000)),
    sign: randomBytes(48).toString('base64'),
  },
});

/** The platform's side of cash payments. */
function createPayments(cashier: Cashier, now: () => number, onPaid: (sale: Sale) => void) {
  const sales: Sale[] = [];

  /** Books a payment once, with all its consequences. */
  function book(sale: Sale, payment: Payment): void {
    if (payment.status !== 'created' && payment.status !== 'paying') return;
    payment.status = 'settled';
    payment.attemptStatus = 'succeeded';
    sale.order.status = 'paid';
    sale.commercePayment.status = 'succeeded';
    sale.deliver(sale);
    onPaid(sale);
  }

  return {
    /** All sales, newest first. */
    sales,
    /** The communities whose merchant can't take money at present. */
    closedMerchants: new Set<string>(),

    sell({ priceMinor, deliver, ...fields }: NewOrder): Sale {
      const order: BusinessOrder = {
        id: randomUUID(),
        orderNo: `ZT${now()}${sales.length % 10}`,
        communityId: null,
        status: 'pending_payment',
        createdAt: timeText(now()),
        money: { paidMinor: priceMinor },
        currency: 'CNY',
        minorUnitScale: 100,
        paymentChannel: 'wechat',
        medium: 'rmb',
        payee: { type: 'official', displayName: LEGAL_OPERATOR_NAME },
        ...fields,
      };
      const commercePayment = { id: randomUUID(), channel: 'wechat', status: 'pending' } as const;
      const sale: Sale = { order, commercePayment: { ...commercePayment }, payment: null, deliver };
      sales.unshift(sale);
      return sale;
    },

    pay(sale: Sale): Payment {
      if (sale.payment) return sale.payment;
      const payment: Payment = {
        id: randomUUID(),
        status: 'created',
        attemptId: randomUUID(),
        attemptStatus: 'created',
        atCashier: cashier.order(sale.order.subjectTitle, sale.order.money.paidMinor, () =>
          book(sale, payment),
        ),
      };
      sale.payment = payment;
      return payment;
    },

    /** Asks WeChat, and takes the order away there if it's to be closed and nobody has paid. */
    ask(sale: Sale, payment: Payment, close: boolean): 'pending' | 'success' | 'closed' {
      const { atCashier } = payment;
      if (close && atCashier.state === 'open') {
        atCashier.state = 'closed';
        payment.status = 'closed';
        payment.attemptStatus = 'closed';
      }
      if (atCashier.state === 'paid') book(sale, payment);
      return atCashier.state === 'open' ? 'pending' : atCashier.state === 'paid' ? 'success' : 'closed';
    },

    orderView({ order }: Sale, payment: Payment) {
      const direct = order.payee.type === 'official';
      return {
        id: payment.id,
        businessOrderId: order.id,
        collectionScene: direct ? 'platform_direct' : 'community_merchant',
        providerMode: direct ? 'wechat_direct' : 'wechat_partner',
        provider: 'wechat',
        channel: 'wechat',
        terminal: 'android',
        paymentProduct: 'app',
        currency: 'CNY',
        payableMinor: order.money.paidMinor,
        status: payment.status,
        capabilityVersion: 'v1',
        collectionBinding: {
          sellerMerchantId: direct ? PLATFORM_MERCHANT_ID : '1900000117',
          serviceProviderMerchantId: direct ? null : PLATFORM_MERCHANT_ID,
          capabilityVersion: 'v1',
        },
      };
    },

    /** Each delivery is signed anew: WeChat takes none that is older than five minutes. */
    attemptView({ id, attemptId, attemptStatus, atCashier }: Payment) {
      return {
        id: attemptId,
        paymentOrderId: id,
        terminal: 'android',
        paymentProduct: 'app',
        status: attemptStatus,
        expiresAt: timeText(now() + ATTEMPT_MS),
        clientAction: sdkAction(atCashier, now()),
      };
    },
  };
}

declare module '../world' {
  interface World {
    payments: ReturnType<typeof createPayments>;
  }
}

addToWorld('payments', (world) =>
  createPayments(world.cashier, world.now, (sale) => orderPaid.emit(sale, world)),
);
