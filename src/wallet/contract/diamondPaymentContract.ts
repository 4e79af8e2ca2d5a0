import type { RechargeQuote } from '../../core/finance/funding';
import type { RechargeOrder } from '../../core/finance/wechatPay';
import { type Checked, is } from '../../core/shape';

/** The amounts that have a tile of their own, in fen. */
export const TILE_PRICES = [10_000, 20_000, 50_000, 100_000];

export const contractId = is.matching(/^[A-Za-z0-9_-]{1,128}$/);

export const pendingRecordOf = (accountId: string, distribution: string) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    distribution: is.equal(distribution),
    attemptId: contractId,
    quoteId: contractId,
    orderId: is.nullable(contractId),
  });

/** The one payment in progress. It's written before its order is asked for. */
export type PendingDiamondPaymentRecord = Checked<typeof pendingRecordOf>;

export interface DiamondPaymentOrder extends RechargeOrder {
  orderId: string;
  attemptId: string;
  creditedDiamonds?: number;
}

/** What the server allows an account, until `expiresAt`. */
export interface FundingCapability {
  accountId: string;
  distribution: string;
  expiresAt: number;
  recharge: boolean;
  custom: boolean;
}

type Lookup = (record: PendingDiamondPaymentRecord) => Promise<DiamondPaymentOrder | null>;

export interface DiamondOrders {
  create: (quote: RechargeQuote, attemptId: string) => Promise<DiamondPaymentOrder>;
  /** Finds an order by its attempt, while its id isn't known. */
  findOriginal: Lookup;
  queryOriginal: Lookup;
}

/** A server that sells diamonds by quote, with one order for each. */
export interface DiamondPaymentContract extends DiamondOrders {
  capabilities: () => Promise<FundingCapability>;
  offers: () => Promise<RechargeQuote[]>;
  customQuote: (priceMinor: number) => Promise<RechargeQuote>;
  prepareOriginal: (order: DiamondPaymentOrder) => Promise<{ action: unknown; quote: RechargeQuote }>;
}
