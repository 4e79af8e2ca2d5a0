import { createListeners } from './listeners';
import type { AppStore, StoreListener, StoreProduct, StoreTransaction } from './ports';
import { sandboxCalls } from './sandboxCalls.web';

export interface StoreStandIn {
  /** Where the sandbox keeps its store. */
  address: string;
  /** Sends the app to the background and back, as the store's sheet does. */
  setForeground?: (inFront: boolean) => void;
  /** Shows the sheet until the returned function is called, or until the member closes it. */
  show?: (onClosed: () => void) => () => void;
}

interface Answer {
  deliveries: StoreTransaction[];
  errorCode?: string;
}

/** An App Store whose decisions are all made in the sandbox. */
export function createSandboxStore({ address, setForeground, show }: StoreStandIn): AppStore {
  const events = createListeners<(listener: StoreListener) => void>();
  const { send, ask } = sandboxCalls(address, 'store');

  async function available(includeInactive = false) {
    const charges = await ask<{ transaction: StoreTransaction; finished: boolean }[]>('/charges');
    return charges
      .filter(({ finished }) => includeInactive || !finished)
      .map(({ transaction }) => transaction);
  }

  async function showSheet(path: string): Promise<void> {
    setForeground?.(false);
    let hide: (() => void) | undefined;
    const { deliveries, errorCode } = await new Promise<Answer>((resolve) => {
      const leave = () => resolve({ deliveries: [] });
      // A sheet that has taken the money gives no answer, and the member comes back without one.
      hide = show?.(() => void send(path, { decision: 'cancel' }).then(() => setTimeout(leave, 500), leave));
      ask<Answer>(path).then(resolve, () => resolve({ deliveries: [], errorCode: 'network-error' }));
    });
    hide?.();
    setForeground?.(true);
    const failure = Object.assign(new Error('The purchase did not happen.'), { code: errorCode });
    if (errorCode) events.emit((listener) => listener.onPurchaseError(failure));
    for (const transaction of deliveries) events.emit((listener) => listener.onPurchase(transaction));
  }

  return {
    connect(listener) {
      const stop = events.add((tell) => tell(listener));
      available().then(
        (unfinished) => {
          events.emit((each) => each.onConnection(true));
          for (const transaction of unfinished) events.emit((each) => each.onPurchase(transaction));
        },
        (error: unknown) => events.emit((each) => each.onError(error)),
      );
      return stop;
    },
    products: async (ids) => (await ask<StoreProduct[]>('/products')).filter(({ id }) => ids.includes(id)),
    async request(order) {
      const { id } = await ask<{ id: string }>('/sheets', order);
      void showSheet(`/sheets/${id}`);
    },
    async finish({ id }) {
      await send(`/charges/${id}/finish`, {});
    },
    available,
    unfinished: () => available(),
  };
}
