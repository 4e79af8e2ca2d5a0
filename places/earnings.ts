import type { Places } from '../scripts/places';

export const places: Places = ({ accounts: { chen, zhou } }) => {
  const person = { screen: 'earnings' } as const;
  const company = { screen: 'earnings', as: chen } as const;
  const enter = (state: string) => ['企业提现', state, '进入原单处理'];
  return {
    earnings: { ...person, shows: /^共 13 条/ },
    'earnings-none': { ...person, as: zhou, shows: '暂无提现记录' },
    'earnings-personal': { ...person, steps: ['个人提现'], shows: /^共 5 条/ },
    'earnings-personal-apply': {
      ...person,
      steps: ['个人提现', '个人提现申请与原单恢复'],
      shows: '申请个人提现',
    },
    'earnings-company': { ...company, steps: ['企业提现'], shows: /^共 12 条企业记录/ },
    'earnings-company-detail': {
      ...company,
      steps: ['企业提现', '申请已拒绝，资金已退回收益账户'],
      shows: '进入原单处理',
    },
    'earnings-company-apply': {
      ...company,
      steps: ['企业提现', '企业提现申请与原单恢复'],
      shows: '企业提现金额',
    },
    'earnings-company-upload': { ...company, steps: enter('等待上传企业发票'), shows: '选择并上传PDF发票' },
    'earnings-company-paid': {
      ...company,
      steps: enter('银行回单已核验，确认到账'),
      shows: '查看本单银行回单',
    },
  };
};
