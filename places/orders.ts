import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, pastOrders }) => {
  const orderOf = (title: string) => pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id;
  return {
    orders: { screen: 'orders', shows: '中秋夜游城墙' },
    'orders-none': { screen: 'orders', as: accounts.zhou, shows: '暂无消费订单' },
    'orders-detail': { screen: 'orders', id: orderOf('春日徒步装备团购'), shows: '支付方式：微信支付' },
    'orders-refunds': { screen: 'orders', id: 'after-sales:refunds', shows: '当天暴雨，活动取消了。' },
  };
};
