import type { StoreProduct, StoreProductType } from '../../platform/ports';
import type { ApplePurchaseV2Flow } from './apple/createApplePurchaseV2Flow';
import type { ProductionWalletAccess } from './diamondScopes';
import type { PendingStorePurchase, StorePurchaseSubject } from './pendingPurchase';
import type { ProductionDiamondPurchase, ProductionPurchaseRequest } from './productionPurchase';
import type { AnnualOriginalBinding } from './purchaseChecks';
import type { Check } from './storeValues';

export interface StorePurchaseRequest extends StorePurchaseSubject {
  productType?: StoreProductType;
  annualOriginal?: AnnualOriginalBinding;
  /** Throws when the store's product or its price isn't acceptable. */
  validateProduct?: (product: StoreProduct) => void;
  /** Awaited once the record is stored, before the store is asked. */
  onPrepared?: () => void | Promise<void>;
}

export interface CommunityPlanRecovery {
  recordId: string;
  productId: string;
  appleAccountToken: string;
  communityId: string;
  planId: string;
}

/** What `StorePurchaseProvider` offers to the screens below it. */
export interface StorePurchaseContext {
  ownerUserId: string;
  connected: boolean;
  pending: PendingStorePurchase | null;
  getPending: () => PendingStorePurchase | null;
  lastCompleted: PendingStorePurchase | null;
  /** Goes up whenever diamonds from the App Store are credited or taken back. */
  iosLedgerRevision: number;
  startPurchase: (request: StorePurchaseRequest) => Promise<void>;
  retryPending: () => Promise<void>;
  restoreOwnedPurchases: () => Promise<void>;
  continueOriginalCommunityPlan: (request: StorePurchaseRequest) => Promise<void>;
  recoverOriginalCommunityPlan: (request: CommunityPlanRecovery) => Promise<void>;
  applePurchaseV2: ApplePurchaseV2Flow | null;
  productionPolicy: ProductionWalletAccess | null;
  refreshProductionPolicy: () => Promise<ProductionWalletAccess | null>;
  prepareProductionCheckout: () => Promise<ProductionWalletAccess & { assertCurrent: Check }>;
  lookupProductionRequest: (request: ProductionPurchaseRequest) => Promise<ProductionDiamondPurchase | null>;
  queryProductionOriginal: () => Promise<void>;
}
