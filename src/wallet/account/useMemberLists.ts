/*
 * Connects the member's ledger and orders to the shared paged list, which does the loading and
 * merging. Both lists are tied to the client's scope key, and orders add a suffix to keep apart
 * from the ledger.
 */
import { useRef } from 'react';

import { UserInputError } from '../../core/messages/inputErrors';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { usePagedList } from '../../core/paging/usePagedList';
import type { ConsumerOrder } from '../orders/consumerOrder';
import type { AndroidDiamondReadClient } from './createAndroidDiamondReadClient';
import type { DiamondLedgerEntry } from './diamondLedger';

export function useDiamondLedger({ scopeKey, transactions }: AndroidDiamondReadClient) {
  // Kept in a ref because only retry reads it, so a change needs no new render.
  const hasDataFault = useRef(false);
  const list = usePagedList<DiamondLedgerEntry>({
    scopeKey,
    identify: ({ id }) => id,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      try {
        const reply = await transactions(page, pageSize, signal);
        if (!signal.aborted) hasDataFault.current = false;
        return reply;
      } catch (failure) {
        // Remembers whether the reply itself was at fault or just the request; a cancelled load
        // proves neither and leaves the mark alone.
        if (!signal.aborted) hasDataFault.current = failure instanceof UserInputError;
        throw failure;
      }
    },
  });
  // Pages that don't fit together are all read anew; after a broken connection the one page is asked for again.
  return { ...list, retry: () => (hasDataFault.current ? list.refresh() : list.retry()) };
}

export function useMemberOrders({ scopeKey, orders }: AndroidDiamondReadClient) {
  return usePagedList<ConsumerOrder>({
    scopeKey: `${scopeKey}:orders`,
    identify: ({ id }) => id,
    replaceOnRefresh: true,
    loadPage: async (page, pageSize, signal) =>
      validateAndroidListPage(await orders(page, pageSize, signal), page),
  });
}
