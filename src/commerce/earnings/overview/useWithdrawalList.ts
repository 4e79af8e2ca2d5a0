import { useState } from 'react';

import { usePagedList } from '../../../core/paging/usePagedList';
import { isAccessRefusal } from '../../../core/request/apiError';
import type { EarningsReadClient } from '../createAndroidEarningsReadClient';
import type { AndroidWithdrawalRecord, WithdrawalSource } from '../records/earningsRecords';

/** The older or the personal withdrawals. Once the server has denied a page, none shows until it gives one. */
export function useWithdrawalList(client: EarningsReadClient, source: WithdrawalSource) {
  const [denied, setDenied] = useState<WithdrawalSource | null>(null);
  const list = usePagedList<AndroidWithdrawalRecord>({
    scopeKey: `${client.scopeKey}:${source}`,
    identify: ({ id }) => id,
    replaceOnRefresh: true,
    paused: source === 'company',
    async loadPage(page, pageSize, signal) {
      try {
        const reply = await (source === 'legacy'
          ? client.withdrawals(page, pageSize, signal)
          : client.nativeWithdrawals('personal', signal));
        if (!signal.aborted) setDenied(null);
        return reply;
      } catch (error) {
        if (!signal.aborted && isAccessRefusal(error)) setDenied(source);
        throw error;
      }
    },
  });
  return denied === source
    ? { ...list, visibleItems: [], hasMore: false, refreshError: list.error, moreError: '' }
    : list;
}
