import type { Places } from '../scripts/places';

export const places: Places = ({ courses }) => {
  const free = { screen: 'courseDetail', id: courses.titled('薄荷一课').id } as const;
  const priced = { screen: 'courseDetail', id: courses.titled('第一卷胶片').id, wechat: true } as const;
  return {
    'coursebuy-free': { ...free, shows: '免费领取课程' },
    'coursebuy-ways': { ...priced, shows: '钻石购买' },
    'coursebuy-wechat': { ...priced, steps: ['微信购买'], shows: '继续将创建待付款订单，不会立即扣款。' },
    'coursebuy-diamonds': {
      ...priced,
      steps: ['钻石购买', '获取课程钻石报价'],
      shows: '暂时无法确认结果，请查询原记录；不会自动重新扣钻。',
    },
  };
};
