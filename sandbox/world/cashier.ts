import { randomUUID } from 'node:crypto';

import { PLATFORM_MERCHANT_ID, WECHAT_APP_ID } from '../../src/core/settings';
import { addToWorld } from '../world';
import { createShares } from './shares';

/** What a member does in WeChat, or what happens to them there. Who is lost never comes back to the app. */
export const DECISIONS = ['pay', 'cancel', 'refuse', 'pay and get lost', 'get lost'] as const;
export type Decision = (typeof DECISIONS)[number];

export interface CashierOrder {
  prepayId: string;
  title: string;
  amountMinor: number;
  state: 'open' | 'paid' | 'closed';
  /** How often a phone had WeChat in front for this order. */
  openings: number;
  /** Tells the platform that the order is paid. */
  notify: () => void;
}

/** One visit of a member, from the app into WeChat and, as a rule, back. */
export interface Opening {
  id: string;
  order: CashierOrder;
  decision: Decision | null;
  answer: Promise<WechatAnswer>;
  leave: (answer: WechatAnswer) => void;
}

export interface WechatAnswer {
  result: 'returned' | 'cancelled' | 'refused';
  /** Whether the phone shows the app again before it hands over what WeChat said. */
  appFirst: boolean;
}

/** WeChat's side of every payment: only here is money counted. */
function createCashier() {
  const orders: CashierOrder[] = [];
  const openings: Opening[] = [];
  const cashier = {
    orders,
    openings,
    shares: createShares(),
    /** What the phone's WeChat says of itself. */
    phone: {
      ready: true,
      installed: true,
      paymentSupported: true,
      binding: { appId: WECHAT_APP_ID, merchantId: PLATFORM_MERCHANT_ID },
    },
    appFirst: false,
    /** With this off, the platform hears of a payment only when it asks. */
    notifies: true,
    /** What the next members do, in turn; without an entry they wait for `decide`. */
    next: [] as Decision[],
    /** Payments that were taken, and those that were refused because the order was paid or closed. */
    payments: 0,
    refusedPayments: 0,

    order(title: string, amountMinor: number, notify: () => void): CashierOrder {
      const prepayId = `wx${randomUUID().replaceAll('-', '')}`;
      const order: CashierOrder = { prepayId, title, amountMinor, state: 'open', openings: 0, notify };
      orders.unshift(order);
      return order;
    },

    /** A phone hands a member over. */
    open(order: CashierOrder): Opening {
      order.openings += 1;
      let leave: Opening['leave'] = () => {};
      const answer = new Promise<WechatAnswer>((resolve) => (leave = resolve));
      const opening: Opening = { id: randomUUID(), order, decision: null, answer, leave };
      openings.unshift(opening);
      const decision = cashier.next.shift();
      if (decision) cashier.decide(opening, decision);
      return opening;
    },

    decide(opening: Opening, decision: Decision): void {
      if (opening.decision) return;
      opening.decision = decision;
      if (decision.startsWith('pay')) cashier.pay(opening.order);
      if (decision.endsWith('lost')) return;
      const result = decision === 'cancel' ? 'cancelled' : decision === 'refuse' ? 'refused' : 'returned';
      opening.leave({ result, appFirst: cashier.appFirst });
    },

    /** Takes the money once; whoever got lost can still pay in WeChat. */
    pay(order: CashierOrder): void {
      if (order.state !== 'open') {
        cashier.refusedPayments += 1;
        return;
      }
      order.state = 'paid';
      cashier.payments += 1;
      if (cashier.notifies) order.notify();
    },
  };
  return cashier;
}

export type Cashier = ReturnType<typeof createCashier>;

declare module '../world' {
  interface World {
    cashier: Cashier;
  }
}

addToWorld('cashier', createCashier);
