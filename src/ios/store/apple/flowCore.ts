/*
 * Holds the state behind one checkout flow and the guarded steps that change it. Work starts with
 * capture, whose check throws once the flow is disposed or the owner has changed, and operate runs
 * the steps and counts them for busy. Each wait on the server, the journal or the store is
 * followed by that check before its result is published. Two generation counters make old checks
 * fail: one rises on dispose, the other also whenever a new policy is asked for.
 */
import { createViewState } from '../../../core/createViewState';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import type { StoreTransaction } from '../../../platform/ports';
import { type Check, passes } from '../storeValues';
import {
  type ApplePurchasePolicyV2,
  type ApplePurchaseV2Pack,
  type PricedProduct,
  quotedStorePrices,
  readApplePurchasePolicyV2,
  readApplePurchaseV2Catalog,
} from './catalog';
import { type ApplePurchaseV2Context, applePurchaseV2Path, ensure } from './checkoutContext';
import type { ApplePurchaseV2Journal, ApplePurchaseV2Record } from './checkoutJournal';
import type { ApplePurchaseV2Intent } from './intent';

export interface ApplePurchaseV2Ports {
  context: ApplePurchaseV2Context;
  journal: ApplePurchaseV2Journal;
  /** Its check throws once the account, the session or the app's stay in the foreground has changed. */
  capture: () => Check;
  request: (path: string, options: ApiRequestOptions, check: Check) => Promise<unknown>;
  nextKey: () => string;
  assertNoLegacyPending: (check: Check) => Promise<void>;
  connected: () => boolean;
  loadProducts: (ids: string[]) => Promise<PricedProduct[]>;
  requestPurchase: (order: { productId: string; appAccountToken: string }) => Promise<void>;
  availablePurchases: () => Promise<StoreTransaction[]>;
  finishPurchase: (transaction: StoreTransaction) => Promise<void>;
  onPosted: (intent: ApplePurchaseV2Intent) => void;
}

export interface ApplePurchaseV2Snapshot {
  policy: ApplePurchasePolicyV2 | null;
  packs: ApplePurchaseV2Pack[];
  /** By product id. A pack without a price can't be bought. */
  prices: ReadonlyMap<string, string>;
  /**
   * Mirrors the journal through keep. The stored record is what decides, and this copy may lag
   * behind it.
   */
  pending: ApplePurchaseV2Record | null;
  lastCompleted: ApplePurchaseV2Intent | null;
  busy: boolean;
  message: string;
  reviewEntitlements: { enabled: boolean; resourceIds: string[] };
}

export const UNCONFIRMED = '原交易暂不能确认，记录已保留，请查询原交易';
/**
 * Part of a snapshot, published as it stands: a reversal also clears the last completed checkout.
 */
export const REVERSED = { lastCompleted: null, message: '原交易已撤销，记录已保留' };

export type FlowCore = ReturnType<typeof createFlowCore>;

/** What the steps of a checkout share: the snapshot, the policy, and what is still current. */
export function createFlowCore(ports: ApplePurchaseV2Ports) {
  const { context } = ports;
  const { getSnapshot, subscribe, change } = createViewState<ApplePurchaseV2Snapshot>({
    policy: null,
    packs: [],
    prices: new Map(),
    pending: null,
    lastCompleted: null,
    busy: false,
    message: '',
    reviewEntitlements: { enabled: false, resourceIds: [] },
  });
  let disposed = false;
  // A count and not a flag, because operations can overlap. If a refresh and a recover both run,
  // it goes 1, 2, 1, 0, and busy ends only with the last.
  let running = 0;
  let captureGeneration = 0;
  let policyGeneration = 0;

  function publish(next: Partial<ApplePurchaseV2Snapshot>): void {
    // Once disposed, changes are dropped silently, so late steps need no test of their own.
    if (!disposed) change(next);
  }

  /** The check, which now also throws once a newer policy is asked for. */
  function underPolicy(check: Check): Check {
    const noted = policyGeneration;
    return () => {
      check();
      ensure(noted === policyGeneration);
    };
  }

  function underNewPolicy(check: Check): Check {
    // Raising the count outdates earlier checks: one that noted 3 compares it with 4 and throws.
    policyGeneration += 1;
    return underPolicy(check);
  }

  async function send(path: string, options: ApiRequestOptions, check: Check): Promise<unknown> {
    const reply = await ports.request(path, options, check);
    // The owner may have changed while the request was under way, and the reply must then not be
    // used.
    check();
    return reply;
  }

  const get = (path: string, check: Check) =>
    send(path, { method: 'GET', headers: { 'Cache-Control': 'no-store' } }, check);
  const fetchPolicy = async (check: Check) =>
    readApplePurchasePolicyV2(await get(applePurchaseV2Path(context, 'policy'), check), context);

  // The ports are spread first so that the capture below replaces the port of the same name and
  // adds the test for disposal.
  return {
    ...ports,
    getSnapshot,
    subscribe,
    publish,
    underPolicy,
    underNewPolicy,
    get,
    fetchPolicy,
    post: (route: 'create' | 'confirm', body: object, check: Check) =>
      send(applePurchaseV2Path(context, route), { method: 'POST', body: JSON.stringify(body) }, check),
    // Reads the count and not the snapshot, which isn't updated while the flow is disposed.
    isBusy: () => running > 0,

    activate(): void {
      disposed = false;
      // What ended while the flow was disposed couldn't say so.
      if (getSnapshot().busy !== running > 0) publish({ busy: running > 0 });
    },

    dispose(): void {
      disposed = true;
      // activate sets disposed back to false. Without a raised generation, checks captured before
      // the disposal would then pass again.
      captureGeneration += 1;
      policyGeneration += 1;
    },

    /** Throws at once for an owner who is gone. */
    capture(): Check {
      const ownerCheck = ports.capture();
      const noted = captureGeneration;
      const check = () => {
        ensure(!disposed && noted === captureGeneration);
        ownerCheck();
      };
      check();
      return check;
    },

    /** A failure becomes the standing sentence, unless the operation is no longer current. */
    async operate<T>(check: Check, steps: () => Promise<T>): Promise<T | undefined> {
      running += 1;
      publish({ busy: true });
      try {
        // Inside the try, so an operation that is already outdated ends quietly with undefined,
        // without running its steps.
        check();
        return await steps();
      } catch {
        if (passes(check)) publish({ message: UNCONFIRMED });
        return undefined;
      } finally {
        running -= 1;
        publish({ busy: running > 0 });
      }
    },

    /** Publishes the record that a step of the journal has read or written. */
    async keep<Kept extends ApplePurchaseV2Record | null>(step: Promise<Kept>, check: Check): Promise<Kept> {
      // The journal step has finished by the time the check runs. If the check throws, what was
      // written stays written, and only the publishing is skipped.
      const pending = await step;
      check();
      publish({ pending });
      return pending;
    },

    async readPolicy(check: Check) {
      const assertCurrent = underNewPolicy(check);
      // The old policy is withdrawn before the request, so after a failed reading none is left
      // standing.
      publish({ policy: null });
      const policy = await fetchPolicy(assertCurrent);
      publish({ policy });
      return { policy, assertCurrent };
    },

    readCatalog: async (check: Check) =>
      readApplePurchaseV2Catalog(await get(applePurchaseV2Path(context, 'packs'), check), context),

    async loadPrices(packs: ApplePurchaseV2Pack[], check: Check) {
      const products = await ports.loadProducts(packs.map(({ productId }) => productId));
      // Loading products can outlast the policy or the account, and prices for outdated packs must
      // not be published.
      check();
      const prices = quotedStorePrices(packs, products);
      publish({ prices });
      return prices;
    },
  };
}
