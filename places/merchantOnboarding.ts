import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const reading = { screen: 'merchant', id: communities.reading.id } as const;
  const birds = { screen: 'merchant', id: communities.birds.id, as: accounts.named('苇间') } as const;
  return {
    merchant: { ...reading, shows: '微信申请：微信进件已通过' },
    'merchant-none': {
      screen: 'merchant',
      id: communities.oldtown.id,
      as: accounts.named('温爷爷'),
      shows: '尚未建立商户资料',
    },
    'merchant-unverified': {
      screen: 'merchant',
      id: communities.bookswap.id,
      as: accounts.named('逗号'),
      steps: ['填写或补充申请资料'],
      shows: '需当前社群主使用本人已通过的主体实名认证办理。',
    },
    'merchant-profile': { ...birds, steps: ['填写或补充申请资料'], shows: '已选 · 个体工商户' },
    'merchant-business': {
      ...birds,
      steps: ['填写或补充申请资料', '已选 · 个体工商户', '经营信息'],
      shows: '已选 · APP',
    },
    'merchant-documents': { ...birds, steps: ['填写或补充申请资料', '负责人证件'], shows: '居民身份证' },
  };
};
