/*
 * Gives the stops for orders, refunds, earnings and invoices. Most need just a page, while the two
 * single invoices are found by the title of a past order.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, pastOrders }) => {
  // The title must match exactly: without a match `find` gives undefined and reading `id` throws.
  const invoiceOf = (title: string) => ({
    at: 'bench/invoices',
    id: pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id,
  });
  return {
    'money-orders': { at: 'orders', shows: '中秋夜游城墙' },
    'money-order': { at: 'orders', steps: ['二十四节气小课·夏', '退款与售后'], shows: '提交退款审核' },
    'money-queue': { at: 'refunds', shows: '全额同意' },
    'money-refunds': { at: 'refunds', as: accounts.chen, shows: /^渠道错误/ },
    'money-earnings': { at: 'earnings', shows: '准备实名或收款资料' },
    'money-invoices': { at: 'orders', id: 'invoices', shows: '初秋溯溪一日' },
    'money-invoice': { ...invoiceOf('春日徒步装备团购'), shows: '获取红字发票' },
    'money-invoice-draft': {
      ...invoiceOf('二十四节气小课·夏'),
      steps: ['增值税专用发票'],
      shows: '开户行及账号',
    },
  };
};
