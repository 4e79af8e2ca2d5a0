import { noAppStore } from './noAppStore';
import type { AppStore } from './ports';

let store = noAppStore;

export const appStore: AppStore = {
  connect: (listener) => store.connect(listener),
  products: (ids, type) => store.products(ids, type),
  request: (order) => store.request(order),
  finish: (transaction, consumable) => store.finish(transaction, consumable),
  available: (includeInactive) => store.available(includeInactive),
  unfinished: () => store.unfinished(),
};

/** A browser has no store. The stage and the tests bring one. */
export const setAppStore = (next: AppStore): void => void (store = next);
