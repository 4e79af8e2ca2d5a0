/*
 * Gives the diamonds page before and after one offer is tapped.
 */
import type { Places } from '../scripts/places';

export const places: Places = () => ({
  diamonds: { screen: 'diamonds', shows: '¥30.00 · 3000 钻' },
  'diamonds-recharge': { screen: 'diamonds', steps: ['¥30.00 · 3000 钻'], shows: /^目录金额 ¥30.00/ },
});
