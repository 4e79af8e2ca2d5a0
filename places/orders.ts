/*
 * Gives the stops for orders, refunds and appeals. The last one passes `after-sales:refunds` as
 * its id, which names a list and not an order.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, pastOrders }) => {
  // Finds the first order with exactly this title; a title without an order throws when the table
  // is built.
  const orderOf = (title: string) => pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id;
  return {
    orders: { screen: 'orders', shows: '中秋夜游城墙' },
    'orders-none': { screen: 'orders', as: accounts.zhou, shows: '暂无消费订单' },
    'orders-detail': { screen: 'orders', id: orderOf('春日徒步装备团购'), shows: '支付方式：微信支付' },
    'orders-refund-form': {
      screen: 'orders',
      id: orderOf('二十四节气小课·夏'),
      steps: ['退款申请与申诉', '添加退款凭证', { into: '退款原因', type: '买重了，想退掉这一份。' }],
      shows: '提交退款申请',
    },
    'orders-appeal-form': {
      screen: 'orders',
      id: orderOf('周末木工体验'),
      steps: ['退款申请与申诉', /^申诉 RF/],
      shows: '提交申诉',
    },
    'orders-refunds': { screen: 'orders', id: 'after-sales:refunds', shows: '当天暴雨，活动取消了。' },
  };
};
