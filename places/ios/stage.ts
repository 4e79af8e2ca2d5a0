/*
 * Gives the index, opened by a step from `account`, and the communities list.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = () => ({
  index: { at: 'account', steps: ['index'], shows: 'bench/scene' },
  communities: { at: 'communities', shows: '发现更多' },
});
