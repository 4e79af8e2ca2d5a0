import type { Places } from '../scripts/places';

export const places: Places = ({ accounts }) => ({
  'founding-form': { screen: 'createCommunity', as: accounts.zhou, shows: '建立你的社群空间' },
  'founding-owner': { screen: 'createCommunity', shows: '你已经创建过社群' },
});
