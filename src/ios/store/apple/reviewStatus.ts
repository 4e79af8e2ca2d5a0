/*
 * Builds the request path for one test resource and turns the server's reply into a checked
 * status. Both steps start from the caller's context and a store UUID, so a reply is accepted only
 * for the very resource and context asked about. A bad id or an unfit reply shape ends in the same
 * error, which carries a fixed message.
 */
import { APPLE_REVIEW_ENTITLEMENT_ROUTE } from '../../../core/finance/domainConstants';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { isStoreUuid } from '../storeValues';
import { type ApplePurchasePolicyV2, sandboxWallet } from './catalog';
import {
  type ApplePurchaseV2Context,
  assertApplePurchaseV2Context,
  echoOf,
  underApiBase,
} from './checkoutContext';

export class AppleReviewStatusError extends Error {
  override name = 'AppleReviewStatusError';
  constructor() {
    super('测试资源状态暂不可用，请重新查询');
  }
}

export type AppleReviewStatus = ReturnType<typeof readAppleReviewStatus>;

/** The test resources that may be asked about. */
export function appleReviewResourceIds(policy: ApplePurchasePolicyV2 | null): string[] {
  const ids = policy?.sandbox.reviewEntitlementsEnabled ? policy.sandbox.reviewResourceIds : [];
  // One malformed id empties the whole list: two good ids and a bad one give none.
  return ids.every(isStoreUuid) ? ids : [];
}

export function appleReviewStatusPath(context: ApplePurchaseV2Context, resourceId: string): string {
  assertApplePurchaseV2Context(context, context);
  if (!isStoreUuid(resourceId)) throw new AppleReviewStatusError();
  return underApiBase(APPLE_REVIEW_ENTITLEMENT_ROUTE).replace(':resourceId', resourceId);
}

export function readAppleReviewStatus(reply: unknown, context: ApplePurchaseV2Context, resourceId: string) {
  assertApplePurchaseV2Context(reply, context);
  const about = { ...echoOf(context), resourceId: is.equal(resourceId).where(isStoreUuid) };
  const entitlement = is.record({
    ...about,
    originalId: isStoreUuid,
    status: is.equal('active'),
    ...sandboxWallet,
  });
  const granted = recordOf(reply).entitlement;
  // An active grant must carry the context itself, not just the reply around it. An unavailable
  // reply skips this, and the second shape below then demands a null entitlement.
  if (granted && recordOf(reply).outcome === 'active') assertApplePurchaseV2Context(granted, context);
  return is
    .either(
      is.record({ ...about, outcome: is.equal('active'), entitlement }),
      is.record({ ...about, outcome: is.equal('unavailable'), entitlement: is.equal(null) }),
    )
    .require(reply, () => new AppleReviewStatusError());
}
