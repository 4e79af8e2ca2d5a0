import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const menu = { screen: 'management', id: communities.reading.id } as const;
  return {
    management: { ...menu, shows: '社群基础管理' },
    'management-admin': { ...menu, as: accounts.named('沈砚秋'), shows: '社群基础管理' },
    'management-refused': { ...menu, as: accounts.zhou, shows: '未获得授权，请联系管理员或社群主' },
  };
};
