import { useEffect, useRef, useSyncExternalStore } from 'react';

import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import type { AppStore } from '../../../platform/ports';
import type { ApplePurchaseV2Flow } from './createApplePurchaseV2Flow';
import { type CheckoutOwner, openApplePurchaseV2 } from './openApplePurchaseV2';

export interface ApplePurchaseV2Options extends CheckoutOwner {
  /** The app is in the foreground. */
  active: boolean;
  activityGeneration: number;
}

async function catchUp(
  flow: ApplePurchaseV2Flow,
  store: AppStore,
  reachesStore: () => boolean,
): Promise<void> {
  await flow.refresh();
  if (!reachesStore()) return;
  if (flow.getSnapshot().pending) await flow.recover();
  // A payment that this phone has no record of is settled too, though its report was missed.
  else for (const transaction of await store.unfinished()) await flow.handleNative(transaction);
  // A transaction that the store reports at the start outdates that refresh, which leaves nothing on sale.
  const { lastCompleted, prices, busy } = flow.getSnapshot();
  if (reachesStore() && lastCompleted && !prices.size && !busy) await flow.refresh();
}

/** One checkout for each session. Whenever the store or the app comes back, it looks for an interrupted purchase. */
export function useApplePurchaseV2(options: ApplePurchaseV2Options): ApplePurchaseV2Flow | null {
  const { userId, token, connected, active, activityGeneration } = options;
  const latest = useRef(options);
  latest.current = options;
  const flow = useScoped([userId, token], () => openApplePurchaseV2(() => latest.current));

  useEffect(() => {
    if (!flow) return;
    let open = true;
    flow.activate();
    if (active) catchUp(flow, latest.current.native, () => open && connected).catch(() => {});
    return () => {
      open = false;
      flow.dispose();
    };
  }, [flow, connected, active, activityGeneration]);
  return flow;
}

export const useApplePurchaseV2State = (flow: ApplePurchaseV2Flow) => useViewState(flow);

const NO_FLOW = { subscribe: () => () => {}, getSnapshot: () => null };

export function useOptionalApplePurchaseV2State(flow: ApplePurchaseV2Flow | null) {
  const { subscribe, getSnapshot } = flow ?? NO_FLOW;
  return useSyncExternalStore<ReturnType<typeof getSnapshot>>(subscribe, getSnapshot);
}
