/*
 * Gives the personal promotion page for three accounts: one with pages of invitations, one with
 * none, and one that has not opened it.
 */
import type { Places } from '../scripts/places';
import { androidPersonalPromotionTarget } from '../src/navigation/personalGrowthTargets';

export const places: Places = ({ accounts }) => {
  const promotion = { screen: 'growth', id: androidPersonalPromotionTarget } as const;
  return {
    referral: { ...promotion, shows: '第 1 / 3 页' },
    'referral-nobody': { ...promotion, as: accounts.chen, shows: '暂无邀请注册记录' },
    'referral-unopened': { ...promotion, as: accounts.zhou, shows: '开通我的推广' },
  };
};
