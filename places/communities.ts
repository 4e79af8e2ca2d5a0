import type { Places } from '../scripts/places';

export const places: Places = ({ communities: { reading, hiking } }) => {
  const own = { screen: 'community', id: reading.id } as const;
  return {
    communities: { screen: 'communities', shows: '发现更多' },
    'communities-discover': { screen: 'communities', id: 'discover', shows: hiking.name },
    'communities-rankings': { screen: 'communities', id: 'rankings', shows: hiking.name },
    community: { ...own, shows: reading.description },
    'community-join': { screen: 'community', id: hiking.id, shows: '同意社群加入协议' },
  };
};
