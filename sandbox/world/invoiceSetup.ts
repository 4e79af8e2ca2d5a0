/*
 * Keeps one record per merchant of how far automatic invoicing has come, and fills in four
 * communities at the start. A record is made when `of` is first asked for a merchant, and the same
 * object is handed out afterwards, so a change made through it is seen by later callers.
 * `setAuthorization` replaces the capability in such a record, and `policyView` joins the
 * merchant's own policy with the settlement rules shared by all.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Merchant } from './merchants';
import { approvedBinding, type SellerApplication } from './sellerBinding';
import { DAY_MS, HOUR_MS, timeText } from './time';

/** What WeChat's invoicing service lets a merchant do, as the server sends it. */
export interface InvoiceCapability {
  merchantProfileId: string;
  status: 'NOT_INVITED' | 'AUTH_PENDING' | 'BILLING_PERSON_PENDING' | 'ENABLED' | 'FAILED';
  authorizationMode: 'TENCENT_AUTOMATIC' | 'MANUAL_FALLBACK';
  ordinaryAuthorized: boolean;
  specialAuthorized: boolean;
  securityExpiresAt: string | null;
  resourceExpiresAt: string | null;
  lastSyncedAt: string | null;
  lastSuccessfulSyncAt: string | null;
}

const FIRST_POLICY = {
  version: 1,
  processingMode: 'MANUAL_REVIEW',
  ordinaryEnabled: true,
  specialEnabled: false,
  nonWechatEnabled: false,
  siteDeliveryEnabled: true,
  emailDeliveryEnabled: true,
  walletDeliveryEnabled: false,
};

/** The platform's finance staff set these for all merchants. */
const SETTLEMENT_POLICY = {
  settlementGate: 'SETTLE_WITH_GRACE_PERIOD',
  settlementGraceDays: 15,
  blockOnConsumerInvoiceOverdue: true,
  blockOnAuthorizationLoss: true,
  blockOnFeeInvoiceFailure: false,
  manualReleaseEnabled: true,
};

/** How far a merchant has come with automatic invoicing. */
export interface InvoiceSetup {
  merchant: Merchant;
  application: SellerApplication | null;
  invitation: { id: string; createdAt: number } | null;
  capability: InvoiceCapability | null;
  policy: typeof FIRST_POLICY;
}

/**
 * The settlement rules are spread last, so they win over a key of the same name in the merchant's
 * policy.
 */
export const policyView = ({ merchant, policy }: InvoiceSetup) => ({
  merchantProfileId: merchant.id,
  ...policy,
  ...SETTLEMENT_POLICY,
});

/** Puts the authorisation into another state. The times of the last synchronisation stay. */
export function setAuthorization(setup: InvoiceSetup, status: InvoiceCapability['status'], now: number) {
  // This one flag decides the mode, both authorisations and both expiry times. Any status but
  // ENABLED gives the manual mode, false and null.
  const isEnabled = status === 'ENABLED';
  // The old capability is still readable while the new object is built, which is how its
  // synchronisation times are carried over.
  setup.capability = {
    merchantProfileId: setup.merchant.id,
    status,
    authorizationMode: isEnabled ? 'TENCENT_AUTOMATIC' : 'MANUAL_FALLBACK',
    ordinaryAuthorized: isEnabled,
    specialAuthorized: isEnabled,
    securityExpiresAt: isEnabled ? timeText(now + 180 * DAY_MS) : null,
    resourceExpiresAt: isEnabled ? timeText(now + 365 * DAY_MS) : null,
    lastSyncedAt: setup.capability?.lastSyncedAt ?? null,
    lastSuccessfulSyncAt: setup.capability?.lastSuccessfulSyncAt ?? null,
  };
  // The stored object itself is returned, so a caller can go on changing it, as the seeding below
  // does.
  return setup.capability;
}

function createInvoiceSetups({ communities, merchants, startedAt }: World) {
  const byMerchant = new Map<string, InvoiceSetup>();

  /** A merchant who has done nothing yet has the first policy, no seller and no authorisation. */
  function of(merchant: Merchant): InvoiceSetup {
    // The policy is copied for each merchant. Without the copy, enabling special invoices for one
    // would enable them for everyone.
    const setup = byMerchant.get(merchant.id) ?? {
      merchant,
      application: null,
      invitation: null,
      capability: null,
      policy: { ...FIRST_POLICY },
    };
    byMerchant.set(merchant.id, setup);
    return setup;
  }

  const begun = [
    [communities.reading, 'ENABLED'],
    [communities.code, 'ENABLED'],
    [communities.kitchen, 'BILLING_PERSON_PENDING'],
    [communities.film, 'AUTH_PENDING'],
  ] as const;
  for (const [community, status] of begun) {
    const merchant = merchants.of(community.id);
    // A community without a merchant gets no setup.
    if (!merchant) continue;
    const setup = of(merchant);
    const syncedAt = timeText(startedAt - 5 * HOUR_MS);
    setup.application = approvedBinding(merchant, community, startedAt - 20 * DAY_MS);
    setup.invitation = { id: idOf(`invitation of ${merchant.id}`), createdAt: startedAt };
    // The synchronisation times are written after the authorisation, which would leave them null
    // on a new setup. Counting from 18 days before the start, an enabled merchant's security
    // expires 162 days after it and its resource 347.
    Object.assign(setAuthorization(setup, status, startedAt - 18 * DAY_MS), {
      lastSyncedAt: syncedAt,
      lastSuccessfulSyncAt: syncedAt,
    });
    if (status === 'ENABLED') Object.assign(setup.policy, { version: 3, specialEnabled: true });
  }

  return { of };
}

declare module '../world' {
  interface World {
    invoiceSetups: ReturnType<typeof createInvoiceSetups>;
  }
}

addToWorld('invoiceSetups', createInvoiceSetups);
