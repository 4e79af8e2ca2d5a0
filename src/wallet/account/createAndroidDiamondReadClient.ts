import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { isListReply, type ListReply, validateAndroidListPage, withItems } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { scopedRequest, uncached } from '../../core/request/scopedRequest';
import { type ConsumerOrder, readAndroidConsumerOrder } from '../orders/consumerOrder';
import { androidOrderId, readAndroidOrderDetail } from '../orders/orderDetail';
import {
  checkPageParams,
  createWealthReadClient,
  type WealthReadClient,
  type WealthReadOptions,
} from './createWealthReadClient';
import { type DiamondLedgerEntry, ledgerFault, readAndroidDiamondTransaction } from './diamondLedger';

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

/** Reads a member's diamonds and orders for one screen. */
export function createAndroidDiamondReadClient(options: DiamondReadOptions): AndroidDiamondReadClient {
  const { accountId, isCurrent } = options;
  const check = (signal?: AbortSignal) => {
    if (signal?.aborted) throw new UserInputError('已取消钻石账户加载');
    if (isCurrent?.() === false) throw new UserInputError('账号或页面已变化，请重新进入');
  };
  const send = scopedRequest({ ...options, check });
  const wealth = createWealthReadClient({ ...options, request: send });

  return {
    ...wealth,

    async transactions(page, pageSize, signal) {
      if (signal?.aborted) throw new UserInputError('已取消钻石明细加载');
      const reply = validateAndroidListPage(await wealth.transactions(page, pageSize, signal), page);
      if (!Array.isArray(reply)) {
        const { page: answered = page, pageSize: size = pageSize } = reply;
        if (answered !== page || !isSafeInteger(size, 1)) throw ledgerFault();
      }
      return withItems(reply, (items) => items.map(readAndroidDiamondTransaction));
    },

    async orders(page, pageSize, signal) {
      checkPageParams(page, pageSize);
      const reply = await send(withPageParams('/orders/mine/page', page, pageSize), { signal });
      if (!isListReply(reply)) throw new Error('订单数据格式无效');
      return withItems(reply, (items) => items.map((item) => readAndroidConsumerOrder(item, accountId)));
    },

    async order(orderId, signal) {
      const path = `/orders/${androidOrderId(orderId)}`;
      if (signal?.aborted) throw new Error('已取消订单详情加载');
      const reply = await send(path, { ...uncached, retryCount: 0, signal });
      return readAndroidOrderDetail(reply, accountId, orderId);
    },
  };
}
