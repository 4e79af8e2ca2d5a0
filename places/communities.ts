import type { Places } from '../scripts/places';

export const places: Places = ({ accounts: { zhou }, communities: { reading, hiking, garden } }) => ({
  communities: { screen: 'communities', shows: '发现更多' },
  'communities-switcher': { screen: 'communities', steps: ['打开社群切换'], shows: /山野徒步社/ },
  'communities-discover': { screen: 'communities', id: 'discover', shows: hiking.name },
  'communities-rankings': { screen: 'communities', id: 'rankings', shows: `查看社群 · ${hiking.name}` },
  community: { screen: 'community', id: reading.id, shows: reading.description },
  'community-join': { screen: 'community', id: garden.id, as: zhou, shows: '免费加入' },
  'community-apply': { screen: 'community', id: hiking.id, as: zhou, shows: '提交入群申请' },
  'community-leave': { screen: 'community', id: hiking.id, steps: ['退出社群'], shows: '确认退出' },
});
