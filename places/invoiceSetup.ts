import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const ready = { screen: 'finance', id: communities.reading.id } as const;
  const unbound = { screen: 'finance', id: communities.choir.id, as: accounts.named('周指挥') } as const;
  const halfway = { screen: 'finance', id: communities.kitchen.id, as: accounts.named('阿福师傅') } as const;
  const open = (row: string) => ['打开自动开票工作区', row];
  return {
    'invoicing-seller': { ...unbound, steps: open('申请开票主体绑定'), shows: '尚未提交主体申请' },
    'invoicing-binding': { ...ready, steps: open('开票主体绑定'), shows: '开票条件已就绪' },
    'invoicing-binding-none': { ...unbound, steps: open('开票主体绑定'), shows: '尚未配置开票条件' },
    'invoicing-binding-tax': { ...halfway, steps: open('开票主体绑定'), shows: '等待开票人员确认' },
    'invoicing-capability': { ...ready, steps: open('开票授权状态'), shows: '普通发票：授权可用' },
    'invoicing-policy': { ...ready, steps: open('开票政策'), shows: '平台财务结算策略（只读）' },
  };
};
