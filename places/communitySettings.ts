import type { Name, Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const { id } = communities.reading;
  const settings = { screen: 'communitySettings', id } as const;
  const members = (...steps: Name[]) => ({ screen: 'communityMembers' as const, id, steps });
  return {
    'community-settings': { ...settings, shows: '基础资料' },
    'community-settings-preview': { ...settings, steps: ['预览修改'], shows: '仅本机预览，未保存到社群。' },
    'community-settings-refused': {
      ...settings,
      as: accounts.zhou,
      shows: '未获得授权，请联系管理员或社群主',
    },
    members: { ...members(), shows: '查看成员 周一宁' },
    'members-invitation': { ...members('邀请入群'), shows: '复制邀请链接' },
    'members-menu': { ...members('更多操作 周一宁'), shows: '查看成员资料' },
    'members-profile': { ...members('查看成员 沈砚秋'), shows: '角色与称谓' },
  };
};
