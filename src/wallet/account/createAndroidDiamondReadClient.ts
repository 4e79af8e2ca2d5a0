import { validateAndroidListPage } from '../../courses/catalogue/listPage';
import { scopedRequest } from '../../core/journal/scopedRequest';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { type ConsumerOrder, readAndroidConsumerOrder } from '../orders/consumerOrder';
import { androidOrderId, readAndroidOrderDetail } from '../orders/orderDetail';
import {
  checkPageParams,
  createWealthReadClient,
  type WealthReadClient,
  type WealthReadOptions,
} from './createWealthReadClient';
import { type DiamondLedgerEntry, ledgerFault, readAndroidDiamondTransaction } from './diamondLedger';

/** A bare list, or a page with whatever else the server sent in it. */
export type ListReply<Item> = Item[] | (JsonRecord & { items: Item[] });

type ReadPage<Item> = (page: number, pageSize: number, signal?: AbortSignal) => Promise<ListReply<Item>>;

export interface AndroidDiamondReadClient extends WealthReadClient {
  transactions: ReadPage<DiamondLedgerEntry>;
  orders: ReadPage<ConsumerOrder>;
  order: (orderId: string, signal?: AbortSignal) => Promise<ConsumerOrder>;
}

export interface DiamondReadOptions extends WealthReadOptions {
  isCurrent?: () => boolean;
  onSessionExpired?: () => void;
}

const withItems = <Item>(reply: unknown, items: Item[]): ListReply<Item> =>
  isRecord(reply) ? { ...reply, items } : items;

/** Reads a member's diamonds and orders for one screen. */
export function createAndroidDiamondReadClient(options: DiamondReadOptions): AndroidDiamondReadClient {
  const { accountId, token, isCurrent, onSessionExpired } = options;

  const request: ApiRequest = (path, init, sessionToken) => {
    const check = () => {
      if (init?.signal?.aborted) throw new UserInputError('已取消钻石账户加载');
      if (isCurrent?.() === false) throw new UserInputError('账号或页面已变化，请重新进入');
    };
    const sent = onSessionExpired ? { ...init, suppressSessionExpiry: true } : init;
    return scopedRequest({ check, onSessionExpired }, () => options.request(path, sent, sessionToken));
  };
  const wealth = createWealthReadClient({ ...options, request });

  return {
    ...wealth,

    async transactions(page, pageSize, signal) {
      if (signal?.aborted) throw new UserInputError('已取消钻石明细加载');
      const reply = validateAndroidListPage(await wealth.transactions(page, pageSize, signal), page);
      if (!isRecord(reply)) return reply.map(readAndroidDiamondTransaction);
      const { page: answered = page, pageSize: size = pageSize, items } = reply;
      if (answered !== page || !isSafeInteger(size, 1)) throw ledgerFault();
      return withItems(reply, items.map(readAndroidDiamondTransaction));
    },

    async orders(page, pageSize, signal) {
      checkPageParams(page, pageSize);
      const path = withPageParams('/orders/mine/page', page, pageSize);
      const reply = await request(path, { method: 'GET', signal }, token);
      const items: unknown = isRecord(reply) ? reply.items : reply;
      if (!Array.isArray(items)) throw new Error('订单数据格式无效');
      return withItems(
        reply,
        items.map((item) => readAndroidConsumerOrder(item, accountId)),
      );
    },

    async order(orderId, signal) {
      const path = `/orders/${androidOrderId(orderId)}`;
      if (signal?.aborted) throw new Error('已取消订单详情加载');
      const fresh = { cache: 'no-store', headers: { 'Cache-Control': 'no-store' } } as const;
      const reply = await request(path, { method: 'GET', retryCount: 0, signal, ...fresh }, token);
      return readAndroidOrderDetail(reply, accountId, orderId);
    },
  };
}
