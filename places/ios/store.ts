import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = () => ({
  store: { at: 'bench/store', open: true, shows: '420 钻 · ¥6.00' },
});
