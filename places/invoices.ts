import type { Places } from '../scripts/places';

export const places: Places = ({ accounts, pastOrders }) => {
  const list = { screen: 'orders', id: 'after-sales:invoices' } as const;
  const order = (title: string) =>
    ({ screen: 'orders', id: pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id }) as const;
  return {
    invoices: { ...list, shows: '初秋溯溪一日' },
    'invoices-none': { ...list, as: accounts.zhou, shows: '暂无发票记录' },
    'invoices-order': { ...list, as: accounts.chen, steps: ['查看原订单'], shows: '支付方式：微信支付' },
    'invoices-request': {
      ...order('二十四节气小课·夏'),
      steps: ['申请或查看本单发票', '增值税专用发票'],
      shows: '开户行及账号',
    },
    'invoices-issued': { ...order('周末木工体验'), steps: ['申请或查看本单发票'], shows: '开票状态：已开具' },
  };
};
