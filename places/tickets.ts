import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, activities }) => ({
  'ticket-form': {
    screen: 'activities',
    id: activities.titled('夜爬看日出').id,
    as: accounts.zhou,
    steps: [/^含早餐/],
    // The phone of the Android check has no WeChat.
    shows: /^确认报名后将预留名额|^当前版本尚未开放活动微信付款/,
  },
  'ticket-reserved': { screen: 'activities', id: activities.titled('堆肥手作课').id, shows: '查看我的订单' },
});
