/*
 * Gives the stops of the merchant application, filled in for the reading community and not yet
 * begun for the birds.
 */
import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const reading = { screen: 'merchant', id: communities.reading.id } as const;
  const birds = { screen: 'merchant', id: communities.birds.id, as: accounts.named('苇间') } as const;
  // The button that leads to the form in three stops, each of which expects another section of it.
  const edit = '填写或补充申请资料';
  return {
    merchant: { ...reading, shows: '微信申请：微信进件已通过' },
    'merchant-none': { ...birds, shows: '尚未建立商户资料' },
    'merchant-profile': { ...reading, steps: [edit], shows: '已选 · 个体工商户' },
    'merchant-business': { ...birds, steps: [edit, '经营信息'], shows: '实际经营场景' },
    'merchant-documents': { ...reading, steps: [edit, '负责人证件'], shows: '居民身份证' },
    'merchant-binding': {
      ...reading,
      steps: ['开票主体绑定'],
      shows: new RegExp(`${communities.reading.name}工作室`),
    },
  };
};
