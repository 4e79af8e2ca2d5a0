/*
 * Gives five stops of the merchant books and one of the invoices, in the reading community unless
 * an entry overrides it.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, communities }) => {
  // Spread first in each entry, so a later `id` wins: `books-none` swaps in the birds community
  // this way.
  const books = { at: 'bench/merchantOperations', id: communities.reading.id };
  return {
    books: { ...books, shows: '平台账目' },
    'books-none': { ...books, id: communities.birds.id, as: accounts.named('苇间'), shows: '尚无商户主体' },
    'books-refunds': { ...books, steps: ['退款待办'], shows: /^本次查询共/ },
    'books-channels': { ...books, steps: ['渠道与限制'], shows: '商户直接收款' },
    'books-policy': { ...books, steps: ['票据与开票策略'], shows: '已选：人工审核后开票' },
    'books-manual': {
      at: 'bench/merchantInvoices',
      id: communities.reading.id,
      open: true,
      steps: ['准备已有电子发票'],
      shows: '取消本次编辑',
    },
  };
};
