import type { Place, Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const at = (screen: Place['screen'], ...steps: string[]) => ({ screen, id: communities.reading.id, steps });
  return {
    'growth-rules': { ...at('growth'), shows: '刷新规则' },
    'growth-promoters': { ...at('growth', '推广员'), shows: /^推广码：/ },
    'growth-orders': { ...at('growth', '直接成交'), shows: /^推广佣金：/ },
    'growth-periods': { ...at('contributions'), shows: '记录本机贡献草稿' },
    'growth-rewards': { ...at('contributions', '查看本期奖励'), shows: '返回列表' },
    'growth-draft': { ...at('contributions', '记录本机贡献草稿'), shows: '预览提交内容' },
    'growth-own-contributions': {
      screen: 'contributions',
      id: 'android-personal-contributions',
      as: accounts.zhou,
      shows: '整理了前三章的人物关系图',
    },
    'growth-creation-codes': { ...at('creationCodes'), shows: '已购待激活' },
    'growth-batches': { ...at('manageRedemptions'), shows: '查看本批兑换码' },
    'growth-new-batch': { ...at('manageRedemptions', '准备兑换码批次'), shows: '慢读一首诗' },
    'growth-disable-code': {
      ...at('manageRedemptions', '查看本批兑换码', '选择兑换码停用'),
      shows: /（可用）$/,
    },
  };
};
