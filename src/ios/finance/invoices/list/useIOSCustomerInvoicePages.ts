import { useEffect } from 'react';

import { useLease } from '../../../../core/currentness/useLease';
import { useScoped } from '../../../../core/currentness/useScoped';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { useViewState } from '../../../../core/useController';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { createInvoicePages, hasMorePages, NO_PAGES } from './createInvoicePages';

/** The rows are hidden out of sight, and at every return all pages that were shown are read again. */
export function useIOSCustomerInvoicePages(scope: FinancialSession, enabled: boolean) {
  const { focused } = useIOSRouteFocus();
  const pages = useScoped([scope.accountId, scope.token], () => createInvoicePages(scope));
  const lease = useLease([pages], { active: enabled && focused });
  const held = useViewState(pages);
  useEffect(() => {
    void pages.refresh(lease);
    return pages.abort;
  }, [pages, lease]);

  const state = lease.active ? held : NO_PAGES;
  return {
    ...state,
    ready: state.trusted === lease,
    hasMore: hasMorePages(state),
    refresh: () => void pages.refresh(lease),
    loadMore: () => void pages.loadMore(lease),
    retry: () => void pages.retry(lease),
  };
}
