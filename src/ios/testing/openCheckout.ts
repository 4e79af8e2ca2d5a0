/*
 * Opens the diamond checkout on the sandbox's store. The refresh comes first because `buy` takes
 * the first pack of the snapshot.
 */
import { openApplePurchaseV2 } from '../store/apple/openApplePurchaseV2';
import { assertNoLegacyApplePurchaseRecords } from '../store/provider/pendingStorage';
import { connectStore } from './connectStore';

/** The checkout of diamonds as the provider binds it, refreshed once. */
export async function openCheckout(userId: string, token: string) {
  const owner = {
    userId,
    token,
    connected: true,
    native: connectStore(),
    capture: () => () => {},
    assertNoLegacyPending: (check: () => void) => assertNoLegacyApplePurchaseRecords(userId, check),
    onPosted() {},
  };
  // The flow gets a function that returns this same object, so a change to the returned `owner`
  // shows at its next call.
  const flow = openApplePurchaseV2(() => owner)!;
  await flow.refresh();
  return { flow, owner, buy: () => flow.start(flow.getSnapshot().packs[0]!) };
}
