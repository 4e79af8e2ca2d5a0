import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { validateAndroidListPage, withItems } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { scopedRequest } from '../../core/request/scopedRequest';
import { createWealthReadClient, type WealthReadOptions } from '../../wallet/account/createWealthReadClient';
import { HISTORY_PAGE_SIZE, LAST_HISTORY_PAGE, readCorporateHistoryPage } from './corporate/corporateHistory';
import { corporateReadSummary } from './corporate/corporateWithdrawal';
import {
  CORPORATE_PATH,
  corporatePathOf,
  createCorporateWithdrawalClient,
} from './corporate/createCorporateWithdrawalClient';
import { PERSONAL_PATH } from './personal/personalWithdrawal';
import {
  readAndroidEarningsSummary,
  readAndroidWithdrawalCapabilities,
  readAndroidWithdrawalRecord,
  readPayeeVerification,
  WITHDRAWAL_INCOMPLETE,
  type WithdrawalKind,
} from './records/earningsRecords';
import { isNotFound, requireDistinct } from './records/refusals';

export type EarningsReadClient = ReturnType<typeof createAndroidEarningsReadClient>;

const pathOf = (kind: WithdrawalKind) => (kind === 'personal' ? PERSONAL_PATH : CORPORATE_PATH);

/** Reads a creator's earnings and withdrawals, and hands out the clients with which a company withdraws. */
export function createAndroidEarningsReadClient(options: WealthReadOptions & { now?: () => number }) {
  const wealth = createWealthReadClient(options);
  const { accountId, token, request } = options;
  const get = (path: string, signal?: AbortSignal) => request(path, { method: 'GET', signal }, token);

  const check = (signal?: AbortSignal) => {
    if (signal?.aborted) throw new UserInputError('企业历史读取已结束，请重新进入');
  };
  const send = scopedRequest(
    { request, token, check, failureFirst: true },
    { method: 'GET', retryCount: 0, cache: 'no-store' },
  );
  const corporateGet = (path: string, signal?: AbortSignal) =>
    send(path, { signal }).catch((error: unknown) => {
      throw isNotFound(error) ? new UserInputError('企业提现历史接口暂不可用，请稍后重试') : error;
    });

  return {
    accountId,
    scopeKey: wealth.scopeKey,

    corporate: (isCurrent: () => boolean) => createCorporateWithdrawalClient({ ...options, isCurrent }),

    summary: async (signal?: AbortSignal) =>
      readAndroidEarningsSummary(await get('/me/earnings', signal), accountId),

    kyc: async (signal?: AbortSignal) => readPayeeVerification(await wealth.kyc(signal)),

    capabilities: async (kind: WithdrawalKind, signal?: AbortSignal) =>
      readAndroidWithdrawalCapabilities(await get(`${pathOf(kind)}/capabilities`, signal), kind),

    async withdrawals(page: number, pageSize: number, signal?: AbortSignal) {
      const reply = validateAndroidListPage(await wealth.withdrawals(page, pageSize, signal), page);
      return withItems(reply, (items) => items.map((item) => readAndroidWithdrawalRecord(item, accountId)));
    },

    async nativeWithdrawals(kind: WithdrawalKind, signal?: AbortSignal) {
      const reply = await get(pathOf(kind), signal);
      if (!Array.isArray(reply)) throw new UserInputError(WITHDRAWAL_INCOMPLETE);
      const records = reply.map((item) => readAndroidWithdrawalRecord(item, accountId, kind));
      return requireDistinct(records, '提现记录重复，请重新加载');
    },

    async corporateWithdrawalsPage(page: number, signal?: AbortSignal) {
      if (!isSafeInteger(page, 1, LAST_HISTORY_PAGE))
        throw new UserInputError('企业历史页码无效，请重新加载');
      const path = withPageParams(`${CORPORATE_PATH}/page`, page, HISTORY_PAGE_SIZE);
      return readCorporateHistoryPage(await corporateGet(path, signal), page);
    },

    corporateWithdrawalSummary: async (id: string, signal?: AbortSignal) =>
      corporateReadSummary(await corporateGet(corporatePathOf(id), signal), id),
  };
}
