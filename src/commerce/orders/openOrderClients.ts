import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { uuid } from '../../core/ids';
import { createAndroidDiamondReadClient } from '../../wallet/account/createAndroidDiamondReadClient';
import {
  androidMyInvoicePaginationEnabled,
  createAndroidAfterSalesReadClient,
} from '../afterSales/createAndroidAfterSalesReadClient';

export interface OrdersSession {
  accountId: string;
  token: string;
  isCurrent: () => boolean;
}

const onThisPhone = (session: OrdersSession) => ({
  ...session,
  request: apiRequest,
  onSessionExpired: notifySessionExpiredFromExternal,
});

export const openOrderReadClient = (session: OrdersSession) =>
  createAndroidDiamondReadClient({ ...onThisPhone(session), sessionId: uuid() });

export const openAfterSalesReadClient = (session: OrdersSession) =>
  createAndroidAfterSalesReadClient({
    ...onThisPhone(session),
    sessionId: uuid(),
    invoicePaginationEnabled: androidMyInvoicePaginationEnabled,
  });
