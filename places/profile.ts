/*
 * Shows three screens twice, first for the default account and then for `accounts.zhou`, whose
 * screens show what is still unset or empty.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts }) => ({
  profile: { screen: 'profile', shows: '保存公开资料' },
  'profile-no-picture': { screen: 'profile', as: accounts.zhou, shows: '0/500' },
  security: { screen: 'security', shows: '修改登录密码' },
  'security-first': { screen: 'security', as: accounts.zhou, shows: '启用通行证密码' },
  feedback: { screen: 'feedback', shows: '希望活动能加到日历' },
  'feedback-none': { screen: 'feedback', as: accounts.zhou, shows: '暂无反馈记录' },
});
