import type { Places } from '../scripts/places';

export const places: Places = () => ({
  signIn: { screen: 'plaza', as: null, shows: '手机号登录' },
});
