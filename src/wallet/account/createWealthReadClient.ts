import { isStorageId } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import { withPageParams } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { isFilledText } from '../../core/text';
import { type DiamondWallet, readDiamondAccountBalance } from './diamondWallet';

export interface WealthReadOptions {
  accountId: string;
  token: string;
  /** New for each client: lists and screens know by it that everything has to be read again. */
  sessionId: string;
  request: ApiRequest;
}

export interface WealthReadClient {
  mode: 'read_only' | 'fixture';
  accountId: string;
  scopeKey: string;
  wallet: (signal?: AbortSignal) => Promise<DiamondWallet>;
  /** This and the two below come as the server sent them; only whose they are is checked. */
  transactions: (page: number, pageSize: number, signal?: AbortSignal) => Promise<unknown>;
  kyc: (signal?: AbortSignal) => Promise<unknown>;
  withdrawals: (page: number, pageSize: number, signal?: AbortSignal) => Promise<unknown>;
}

export function checkPageParams(page: number, pageSize: number): void {
  if (!isSafeInteger(page, 1) || !isSafeInteger(pageSize, 1, 50)) throw new Error('分页参数无效');
}

/** Reads what a member owns, and can do nothing else. */
export function createWealthReadClient(options: WealthReadOptions): Readonly<WealthReadClient> {
  const { accountId, sessionId, token, request } = options;
  if (!isStorageId(accountId) || !isStorageId(sessionId) || !isFilledText(token)) {
    throw new Error('账户读取上下文无效');
  }
  const read = (path: string, signal?: AbortSignal) => request(path, { signal }, token);

  async function readPage(path: string, page: number, pageSize: number, signal?: AbortSignal) {
    checkPageParams(page, pageSize);
    return read(withPageParams(path, page, pageSize), signal);
  }

  return Object.freeze<WealthReadClient>({
    mode: 'read_only',
    accountId,
    scopeKey: `wealth:${accountId}:${sessionId}`,

    wallet: async (signal) => readDiamondAccountBalance(await read('/me/diamonds', signal), accountId),

    transactions: (page, pageSize, signal) =>
      readPage('/me/diamonds/transactions/page', page, pageSize, signal),

    async kyc(signal) {
      const reply = await read('/me/kyc', signal);
      const isEmpty = reply === undefined || reply === null;
      if (!isEmpty && Object(reply).userId !== accountId) throw new Error('认证主体归属不匹配');
      return reply;
    },

    async withdrawals(page, pageSize, signal) {
      const reply = await readPage('/me/withdrawals/page', page, pageSize, signal);
      const items: unknown = isRecord(reply) ? reply.items : reply;
      const isOwn = (item: unknown) => isRecord(item) && item.userId === accountId;
      if (!Array.isArray(items) || !items.every(isOwn)) throw new Error('提现记录归属不匹配');
      return reply;
    },
  });
}
