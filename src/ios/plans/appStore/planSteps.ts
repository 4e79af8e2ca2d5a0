/*
 * Bundles the connection, journal and store checks of one purchase operation, so that buying,
 * continuing and recovering use the same rules. The scope and signal are fixed once in
 * `planSteps`; the returned functions then ask the server or the store anew at each call. Callers
 * combine them in their own order, and a failed step throws instead of returning a partial result.
 */
import { holdsFields } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { is } from '../../../core/shape';
import { queryText } from '../../../wallet/originalLookup';
import type { PendingStorePurchase } from '../../store/pendingPurchase';
import { type PlanClientOptions, planConnection, type PlanScope } from '../planConnection';
import { same } from '../planValues';
import { demand, refusal } from './CommunityPlanPurchaseError';
import { planJournal, type PlanPurchaseOriginal } from './planJournal';
import { readOrderRecovery } from './planOrder';
import type { PlanStorePort } from './planStorePort';
import { readPlanReply, requireEligible } from './planWorkspace';

export interface PlanPurchaseOptions extends PlanClientOptions {
  /** Whatever only reads or recovers ignores the plan. */
  scope: PlanScope & { planId: string };
  /** Without it, nothing is asked of the store. */
  enabled: boolean;
  /**
   * May be missing: then nothing is pending and `store` refuses.
   */
  store?: PlanStorePort;
}

/** Whether the store's pending purchase is the payment of this record's order. */
export const pendingMatches = (pending: PendingStorePurchase | null, record: PlanPurchaseOriginal) =>
  record.orderId !== null &&
  same(pending?.appleAccountToken, record.orderId) &&
  holdsFields(pending, {
    ownerUserId: record.accountId,
    kind: 'commerce',
    platform: 'ios',
    recordId: record.orderId,
    productId: record.productId,
    productType: 'in-app',
  });

/** The steps that buying, continuing and recovering share, for one operation. */
export function planSteps(options: PlanPurchaseOptions, signal: AbortSignal) {
  const { scope, enabled, store: port } = options;
  const { active, send, requireOwner, planPath } = planConnection(options, signal, refusal('retired'));
  const journal = planJournal(scope);
  const owner = () => requireOwner(is.equal, refusal('owner'));
  // Fetched at each call and not kept, so a later step can compare with the server's present
  // state.
  const workspace = async () => readPlanReply(await send(planPath), scope.communityId);

  return {
    scope,
    journal,
    active,
    send,
    owner,
    workspace,
    // Passes `active` along, so an operation that ended during the storage read stops before the
    // comparison.
    originalStored: (record: PlanPurchaseOriginal) => journal.requireStored(record, active),
    pending: () => port?.state().pending ?? null,

    /** The store, if it can be used at this moment. */
    store: (): PlanStorePort => {
      active();
      // `recoverOriginal` is optional in the port, but a store that couldn't take up a payment
      // again isn't used for starting one either.
      demand(enabled && port?.recoverOriginal, 'unavailable');
      // The owner is compared too, because the store may be connected for a different account than
      // the scope's.
      const ready = { mode: 'community-plan', connected: true, ownerUserId: scope.accountId };
      demand(holdsFields(port.state(), ready), 'unavailable');
      return port;
    },

    inspect: async () => {
      // The owner is confirmed before the plans are fetched, and eligibility is judged by the
      // server's clock instead of the phone's.
      await owner();
      const plans = await workspace();
      requireEligible(plans, scope.planId, serverNow());
      return plans;
    },

    // Asks by the idempotency key, so an order can be found even when its id never reached the
    // phone. The result is null when the server knows none.
    lookup: async (record: PlanPurchaseOriginal) => {
      const query = queryText({
        idempotencyKey: record.idempotencyKey,
        clientPlatform: 'ios',
        subjectType: 'community_plan',
        subjectId: record.planId,
        communityId: scope.communityId,
      });
      return readOrderRecovery(await send(`/orders/mine/recovery${query}`), record);
    },
  };
}
export type PlanSteps = ReturnType<typeof planSteps>;
