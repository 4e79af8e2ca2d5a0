import { createViewState } from '../../core/createViewState';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import type { TicketOnPage } from './createActivityCashPurchase';
import { openActivityCashPurchase } from './openTicketRuntime';
import { PURCHASE_STATES, type PurchaseState } from './purchaseStates';

/** A ticket's purchase for as long as it's shown. It's checked at once, and again at every return to the app. */
export function createCashPurchasePanel(ticket: TicketOnPage, isReady: boolean, mayWrite: boolean) {
  const { getSnapshot, subscribe, change } = createViewState<PurchaseState>(PURCHASE_STATES.unchecked);
  const purchase = openActivityCashPurchase(ticket, {
    isCurrent: isInForeground,
    commerceReady: () => isReady,
    writesAllowed: () => mayWrite,
    onChange: change,
  });
  // Only a check that a newer one has replaced fails.
  const reload = () => void purchase.reload().catch(() => undefined);

  return {
    getSnapshot,
    subscribe,
    runtime: purchase.runtime,
    reload,
    open() {
      reload();
      const stop = appLifecycle.onState((state) => (state === 'active' ? reload() : purchase.suspend()));
      return () => {
        stop();
        purchase.dispose();
      };
    },
  };
}
