import { isOneOf, type JsonRecord, parseJsonRecord } from '../../core/json';
import { type AppScreen, isAppScreen } from '../../navigation/routes';
import type { StoreProductType } from '../../platform/ports';
import { getIOSProductionScope } from './diamondScopes';
import {
  type ProductionDiamondPurchase,
  type ProductionOriginal,
  readIOSProductionOriginal,
} from './productionPurchase';
import {
  type AnnualStoreAttempt,
  assertIOSDiamondPendingPurchase,
  isAnnualStoreAttempt,
  isAppStoreDiamond,
} from './purchaseChecks';

const STORE_STATES = ['created', 'submitted', 'cancelled', 'pending', 'unknown'] as const;

/** What is bought, and where it leads. */
export interface StorePurchaseSubject {
  kind: 'commerce' | 'diamond';
  /** The server's order, or its purchase of diamonds. */
  recordId: string;
  productId: string;
  consumable: boolean;
  appleAccountToken?: string;
  googleObfuscatedAccountId?: string;
  successMessage: string;
  targetScreen: AppScreen;
  targetEntityId?: string;
  productionOriginal?: ProductionOriginal;
}

/** Stored before the store is asked to charge, and kept until the purchase is settled. */
export interface PendingStorePurchase extends StorePurchaseSubject {
  version: 3;
  ownerUserId: string;
  productType: StoreProductType;
  platform: 'ios' | 'android';
  storeState: (typeof STORE_STATES)[number];
  createdAt: string;
  annualAttempt?: AnnualStoreAttempt;
  /** The server has confirmed the payment, so the store must never be asked for it again. */
  confirmed?: true;
}

const isName = (value: unknown, pattern: RegExp) => typeof value === 'string' && pattern.test(value);

/** Only what names the purchase is checked. The rest is taken as this app once wrote it. */
const namesPurchase = (stored: JsonRecord): stored is JsonRecord & PendingStorePurchase =>
  isName(stored.ownerUserId, /^[\w.-]{1,160}$/) &&
  isName(stored.productId, /^[\w.-]{3,200}$/) &&
  isName(stored.recordId, /[^]/) &&
  isOneOf(['commerce', 'diamond'], stored.kind) &&
  isOneOf(['ios', 'android'], stored.platform) &&
  isAppScreen(stored.targetScreen);

/** The fields keep their order, since records are compared as text. */
export function parsePendingPurchase(text: string | null | undefined): PendingStorePurchase | null {
  const stored = parseJsonRecord(text);
  if (!stored || !isOneOf([2, 3, '2', '3'], stored.version)) return null;
  const record: JsonRecord = {
    ...stored,
    version: 3,
    productType: stored.productType === 'subs' ? 'subs' : 'in-app',
    storeState: isOneOf(STORE_STATES, stored.storeState) ? stored.storeState : 'unknown',
  };
  if (stored.version !== 3 || !isAnnualStoreAttempt(stored.annualAttempt)) delete record.annualAttempt;
  try {
    assertIOSDiamondPendingPurchase(record);
  } catch {
    return null;
  }
  return namesPurchase(record) ? record : null;
}

export function parseProductionPending(text: string | null, accountId: string): PendingStorePurchase | null {
  const scope = getIOSProductionScope(accountId);
  const record = parseJsonRecord(text)?.version === 3 ? parsePendingPurchase(text) : null;
  if (!scope || record?.ownerUserId !== accountId || !isAppStoreDiamond(record)) return null;
  try {
    return { ...record, productionOriginal: readIOSProductionOriginal(record.productionOriginal, scope) };
  } catch {
    return null;
  }
}

export const productionPendingFromResult = (
  { id, productId, scope, packId, idempotencyKey }: ProductionDiamondPurchase,
  ownerUserId: string,
): PendingStorePurchase => ({
  version: 3,
  ownerUserId,
  kind: 'diamond',
  recordId: id,
  productId,
  productType: 'in-app',
  platform: 'ios',
  consumable: true,
  storeState: 'submitted',
  appleAccountToken: id,
  successMessage: '原交易已核验，请以账户余额和流水为准',
  targetScreen: 'diamonds',
  createdAt: new Date().toISOString(),
  productionOriginal: { scope, packId, idempotencyKey },
});
