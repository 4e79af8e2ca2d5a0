import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, communities }) => {
  const finance = { screen: 'finance', id: communities.reading.id } as const;
  const refunds = { ...finance, screen: 'refunds' } as const;
  const handle = '办理开票或红字调整';
  return {
    finance: { ...finance, shows: /^经营收入/ },
    'finance-no-merchant': {
      screen: 'finance',
      id: communities.birds.id,
      as: accounts.named('苇间'),
      shows: '尚未建立经营主体',
    },
    'finance-refused': { ...finance, as: accounts.zhou, shows: /^未获得/ },
    'finance-refunds': { ...refunds, shows: '查看审核选项' },
    'finance-refund-decision': { ...refunds, steps: ['查看审核选项', '指定金额'], shows: '确认批准退款' },
    'finance-invoices': { ...finance, steps: ['开票处理'], shows: '查看电子票据' },
    'finance-adjustment': { ...finance, steps: ['开票处理', handle], shows: '确认提交票据' },
    'finance-manual-invoice': { ...finance, steps: ['开票处理', '下一页', handle], shows: '确认开票信息' },
    'finance-fees': { ...finance, steps: ['平台服务费'], shows: '申请平台服务费发票' },
    'finance-fee-invoice': {
      ...finance,
      steps: ['平台服务费', '申请平台服务费发票'],
      shows: '确认申请平台服务费发票',
    },
  };
};
