import type { Places } from '../scripts/places';

export const places: Places = () => ({
  diamonds: { screen: 'diamonds', shows: '¥30.00 · 3000 钻' },
  'diamonds-recharge': { screen: 'diamonds', steps: ['¥30.00 · 3000 钻'], shows: '微信充值' },
  earnings: { screen: 'earnings', shows: /收益/ },
});
