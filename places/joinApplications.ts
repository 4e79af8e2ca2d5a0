/*
 * Gives the join applications of the hiking community as waiting, rejected and opened, and the
 * empty list of the reading community.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  // The account is part of the shared base, so the three hiking stops cannot differ in who looks.
  const hiking = {
    screen: 'joinApplications',
    id: communities.hiking.id,
    as: accounts.named('石头哥'),
  } as const;
  return {
    'applications-waiting': { ...hiking, shows: '看了上周的后山路线，很想跟一次。' },
    'applications-rejected': { ...hiking, steps: ['已拒绝'], shows: '社群不接受广告，抱歉。' },
    'applications-detail': { ...hiking, steps: ['已拒绝', /^查看申请 /], shows: '返回申请列表' },
    'applications-none': { screen: 'joinApplications', id: communities.reading.id, shows: '暂无入群申请' },
  };
};
