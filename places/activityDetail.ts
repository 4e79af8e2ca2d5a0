import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, activities }) => {
  const detail = (title: string) => ({ screen: 'activityDetail' as const, id: activities.titled(title).id });
  return {
    'activity-detail': { ...detail('夜爬看日出'), shows: /^签到码 / },
    'activity-detail-none': { ...detail('堆肥手作课'), as: accounts.zhou, shows: /^已核对全部报名记录/ },
    'activity-recap': { ...detail('读书会两周年'), steps: ['查看活动回顾'], shows: /^发布时间：/ },
    'activity-recap-none': { ...detail('夜爬看日出'), steps: ['查看活动回顾'], shows: /^活动回顾尚未发布/ },
    'activity-recap-video': {
      ...detail('净山行动'),
      steps: ['查看活动回顾', '查看回顾视频'],
      shows: '收起回顾视频',
    },
  };
};
