/*
 * Gives the plans page as its manager sees it, with WeChat present for the purchase, and as a
 * refused account sees it.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const reading = { screen: 'resources', id: communities.reading.id } as const;
  return {
    plans: { ...reading, shows: '最近订购记录：成长版' },
    'plans-purchase': { ...reading, wechat: true, steps: ['查看年费购买方式'], shows: '查看原订单' },
    'plans-refused': { ...reading, as: accounts.zhou, shows: '未获得资源管理授权，请联系管理员或社群主' },
  };
};
