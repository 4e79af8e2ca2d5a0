import type { Places } from '../scripts/places';

export const places: Places = ({ accounts }) => ({
  account: { screen: 'account', shows: '社群管理' },
  'account-member': { screen: 'account', as: accounts.zhou, shows: '周一宁' },
  'account-settings': { screen: 'settings', shows: '退出当前账号' },
  'account-appearance': { screen: 'settings', steps: ['外观'], shows: '磨砂强度 50%' },
  'account-privacy': { screen: 'privacy', shows: '提交隐私问题' },
});
