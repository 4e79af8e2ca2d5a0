/*
 * Keeps each member's diamonds as a balance, two running totals and a ledger, next to the packs on
 * sale. Balances change through `move`, which updates them and writes the entry in one go. The
 * demo members get their past by replaying a fixed history through that same function, so their
 * totals agree with their ledgers.
 */
import { randomUUID } from 'node:crypto';

import { idOf } from '../ids';
import { addToWorld } from '../world';
import type { Account } from './accounts';
import { HOUR_MS, timeText } from './time';

export interface DiamondPack {
  id: string;
  name: string;
  priceMinor: number;
  diamondAmount: number;
  active: boolean;
  developmentDefault: false;
}

export interface DiamondPurchase {
  id: string;
  userId: string;
  pack: DiamondPack;
  channel: 'wechat';
  status: 'pending' | 'succeeded' | 'reversed' | 'failed';
  idempotencyKey: string;
  createdAt: string;
}

export interface LedgerEntry {
  id: string;
  type: string;
  /**
   * Positive for what comes in, negative for what is spent.
   */
  delta: number;
  balanceAfter: number;
  referenceType: string;
  referenceId: string;
  createdAt: string;
}

/**
 * `cumulativePurchased` counts only entries of the type `purchase`, so granted and refunded
 * diamonds raise the balance but not this total.
 */
export interface DiamondAccount {
  userId: string;
  availableDiamonds: number;
  cumulativePurchased: number;
  cumulativeTipped: number;
  accountRestricted: boolean;
}

const DIAMONDS_PER_YUAN = 100;

/**
 * Name and id follow from the price unless they are given. 10 yuan become 1000 fen, 1000 diamonds
 * and the name `1000 钻`.
 */
const pack = (
  yuan: number,
  name = `${yuan * DIAMONDS_PER_YUAN} 钻`,
  id = idOf(`pack ${yuan}`),
): DiamondPack => ({
  id,
  name,
  priceMinor: yuan * 100,
  diamondAmount: yuan * DIAMONDS_PER_YUAN,
  active: true,
  developmentDefault: false,
});

/** What the demo members did with their diamonds so far, the oldest first. */
const HISTORY: [type: string, delta: number, referenceType: string][] = [
  ['purchase', 3000, 'diamond_purchase'],
  ['bonus_grant', 100, 'campaign'],
  ['tip', -66, 'post'],
  ['paid_post', -300, 'post'],
  ['course_purchase', -1280, 'course'],
  ['purchase', 5000, 'diamond_purchase'],
  ['tip', -188, 'post'],
  ['tip_reversal', 188, 'post'],
  ['course_refund', 1280, 'course'],
  ['commerce_spend', -990, 'activity'],
  ['tip', -20, 'post'],
  ['paid_post', -500, 'post'],
  ['commerce_refund', 990, 'activity'],
];

function createDiamonds(members: readonly Account[], now: () => number) {
  const accounts = new Map<string, DiamondAccount & { ledger: LedgerEntry[] }>();

  // Even a mere look creates the account, empty at first. What comes back is the stored object
  // itself, so a change to it changes the account.
  function of(userId: string) {
    const empty = { availableDiamonds: 0, cumulativePurchased: 0, cumulativeTipped: 0 };
    const account = accounts.get(userId) ?? { userId, ...empty, accountRestricted: false, ledger: [] };
    accounts.set(userId, account);
    return account;
  }

  /** Moves diamonds and notes why. */
  function move(
    userId: string,
    type: string,
    delta: number,
    referenceType: string,
    referenceId: string,
    time = now(),
  ): void {
    const account = of(userId);
    // Must precede the ledger entry, whose `balanceAfter` includes this move. The balance isn't
    // compared with the amount, so a caller that spends has to do that first.
    account.availableDiamonds += delta;
    if (type === 'purchase') account.cumulativePurchased += delta;
    // A tip has a negative delta, so subtracting it raises the total, and a reversal lowers it
    // again. The sample history gives 66 + 188 - 188 + 20 = 86.
    if (type === 'tip' || type === 'tip_reversal') account.cumulativeTipped -= delta;
    account.ledger.unshift({
      id: randomUUID(),
      type,
      delta,
      balanceAfter: account.availableDiamonds,
      referenceType,
      referenceId,
      createdAt: timeText(time),
    });
  }

  for (const { id } of members) {
    HISTORY.forEach(([type, delta, referenceType], i) => {
      // Entries lie 53 hours apart, from 689 hours ago to 53 hours ago. `move` puts each at the
      // front without looking at its time, so the history must run from oldest to newest. It ends
      // with a balance of 7214.
      const time = now() - (HISTORY.length - i) * 53 * HOUR_MS;
      move(id, type, delta, referenceType, idOf(`${type} ${i}`), time);
    });
  }

  // The packs are made through an arrow function because `map` also passes an index, which `pack`
  // would take for the name.
  return {
    packs: [10, 30, 50, 100, 200, 500].map((yuan) => pack(yuan)),
    options: {
      policyVersion: '2026-01',
      custom: {
        packId: idOf('pack custom'),
        minimumMinor: 100,
        maximumMinor: 100_000,
        incrementMinor: 100,
        diamondsPerYuan: DIAMONDS_PER_YUAN,
      },
    },
    purchases: [] as DiamondPurchase[],
    of,
    move,
    /** A pack for an amount that the member named. */
    customPack: (amountMinor: number) => pack(amountMinor / 100, '自定义金额', idOf('pack custom')),
  };
}

declare module '../world' {
  interface World {
    diamonds: ReturnType<typeof createDiamonds>;
  }
}

// Only these two members begin with a history. Any other account starts at zero when it's first
// asked for.
addToWorld('diamonds', ({ accounts, now }) => createDiamonds([accounts.lin, accounts.chen], now));
