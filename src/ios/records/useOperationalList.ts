/*
 * Connects one kind of records of a community to the shared paged list. Each page goes through the
 * same steps: pick the path, send the request with the list's abort signal, and parse the reply
 * for that kind and community.
 */
import { financialRequest } from '../../core/finance/financialRequest';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import type { Navigate } from '../../navigation/routes';
import type { FinancialLineItem } from '../finance/financialLineItem';
import {
  operationalError,
  type OperationalKind,
  parseOperationalRead,
} from '../finance/parseOperationalRead';
import type { PlanScope } from '../plans/planConnection';

/** What every view of the records is given. */
export interface RecordsView extends PlanScope {
  paused: boolean;
  navigate: Navigate;
}

/**
 * The record type demands a path for each kind, so a new kind won't compile without one.
 */
const pathsOf = (communityId: string): Record<OperationalKind, string> => ({
  merchant: `/merchant-payment-profiles/communities/${communityId}`,
  fees: `/invoices/communities/${communityId}/platform-fees`,
  invoices: `/invoices/communities/${communityId}`,
  resources: `/communities/${communityId}/resources/entitlements/page`,
});

export function useOperationalList({ token, communityId, paused }: RecordsView, kind: OperationalKind) {
  return usePagedList<FinancialLineItem>({
    scopeKey: `${communityId}:${kind}`,
    paused,
    replaceOnRefresh: true,
    identify: ({ id }) => id,
    async loadPage(page, pageSize, signal) {
      const path = pathsOf(communityId)[kind];
      // The merchant path is asked without page parameters.
      const asked = kind === 'merchant' ? path : withPageParams(path, page, pageSize);
      // Only failures of the request are reworded here. An error from parsing the reply is thrown
      // after this catch and keeps its own text.
      const reply = await financialRequest({ token }, asked, { signal }).catch((failure: unknown) => {
        throw operationalError(failure);
      });
      return parseOperationalRead(kind, communityId, reply);
    },
  });
}
