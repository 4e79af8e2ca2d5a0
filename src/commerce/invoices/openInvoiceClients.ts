import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import type { ApiRequest } from '../../core/request/apiClient';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { links } from '../../platform/links';
import { androidInvoiceNativePort } from '../documents/androidInvoiceNativePort';
import type { OrderReader } from '../orders/AndroidOrderDetailScreen';
import type { OrdersSession } from '../orders/openOrderClients';
import type { InvoiceHistory } from './documents/authorizeOwner';
import {
  androidInvoiceProviderDownloadEnabled,
  createAndroidInvoiceDocumentClient,
} from './documents/createAndroidInvoiceDocumentClient';
import {
  androidConsumerInvoiceExactReadEnabled,
  androidConsumerInvoiceSubmitEnabled,
  createConsumerInvoiceClient,
} from './request/createConsumerInvoiceClient';

export const openConsumerInvoiceClient = (
  session: OrdersSession,
  orders: Pick<OrderReader, 'order'>,
  orderId: string,
  request: ApiRequest = apiRequest,
) =>
  createConsumerInvoiceClient({
    ...session,
    orderId,
    request,
    apiUrl: API_URL,
    order: () => orders.order(orderId),
    storage: securePostDraftStorage,
    enabled: androidConsumerInvoiceSubmitEnabled,
    exactReadEnabled: androidConsumerInvoiceExactReadEnabled,
    onSessionExpired: notifySessionExpiredFromExternal,
  });

export const openInvoiceDocumentClient = (session: OrdersSession, history: InvoiceHistory) =>
  createAndroidInvoiceDocumentClient({
    ...session,
    history,
    request: apiRequest,
    providerDownloadEnabled: androidInvoiceProviderDownloadEnabled,
    onSessionExpired: notifySessionExpiredFromExternal,
    openExternal: (url) => links.open(url),
    nativePort: androidInvoiceNativePort(),
  });
