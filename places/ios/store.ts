/*
 * Gives the store with its price, and again after a restore was tapped.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = () => ({
  store: { at: 'bench/store', open: true, shows: '420 钻 · ¥6.00' },
  'store-banner': { at: 'bench/store', open: true, steps: ['restoreOwnedPurchases'], shows: '知道了' },
});
