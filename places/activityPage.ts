import type { Places } from '../scripts/places';

export const places: Places = ({ activities }) => {
  const page = (title: string) => ({ screen: 'activities' as const, id: activities.titled(title).id });
  const settled = '没有需要恢复的原报名请求';
  return {
    'activity-tickets': { ...page('线下急救演练'), shows: settled },
    'activity-form': { ...page('北坡环线新手队'), steps: ['名额'], shows: '确认免费报名' },
    'activity-registered': { ...page('春播种子交换会'), shows: settled },
    'activity-waiting': { ...page('老城走读：只走小路'), shows: settled },
    'activity-history': { ...page('老卤分家'), shows: settled },
  };
};
