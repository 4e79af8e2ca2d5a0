import { useCallback } from 'react';

import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import type { ActivityVisitor } from './createActivityPage';
import type { ActivityPage } from './useActivityPage';

export type PaidPanel = ReturnType<typeof usePaidPanel>;

/** What the paid panel is given wherever it stands. The callbacks stay the same, or a payment would start afresh. */
export function usePaidPanel(visitor: ActivityVisitor, page: ActivityPage, navigate: Navigate) {
  const latest = useLatest(navigate);
  return {
    ...visitor,
    onOrders: useCallback((orderId?: string) => latest.current('orders', orderId), [latest]),
    onMyActivities: useCallback(() => latest.current('myActivities'), [latest]),
    onStored: page.noteStored,
    onRefresh: page.refreshForPanel,
    onBusyChange: page.setPanelBusy,
  };
}
