import { useContext } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { parseAndroidAfterSalesTarget } from '../../navigation/afterSalesTarget';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { openConsumerInvoiceClient, openInvoiceDocumentClient } from '../invoices/openInvoiceClients';
import { openCustomerRefundClient } from '../refunds/openCustomerRefundClient';
import { AndroidOrdersScreen } from './AndroidOrdersScreen';
import { openAfterSalesReadClient, openOrderReadClient } from './openOrderClients';

export interface AndroidOrdersEntryProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

export function AndroidOrdersEntry({ accountId, token, navigate }: AndroidOrdersEntryProps) {
  const route = useContext(AndroidNavigationContext)?.currentRoute();
  const entityId = (route?.screen === 'orders' && route.entityId) || undefined;
  const service = parseAndroidAfterSalesTarget(entityId) ?? undefined;

  const { isCurrent } = useLease([accountId, token], { followsForeground: false });
  const session = useScoped([isCurrent], () => ({ accountId, token, isCurrent }));
  const client = useScoped([session], () => openOrderReadClient(session));
  const afterSalesClient = useScoped([session, service], () => service && openAfterSalesReadClient(session));
  const refundClientFactory = useScoped(
    [session],
    () => (orderId: string) => openCustomerRefundClient({ ...session, orderId }),
  );
  const invoiceClientFactory = useScoped(
    [client],
    () => (orderId: string) => openConsumerInvoiceClient(session, client, orderId),
  );
  const documentClient = useScoped([afterSalesClient], () =>
    afterSalesClient && service === 'invoices'
      ? openInvoiceDocumentClient(session, afterSalesClient)
      : undefined,
  );

  return (
    <AndroidOrdersScreen
      client={client}
      navigate={navigate}
      refundClientFactory={refundClientFactory}
      invoiceClientFactory={invoiceClientFactory}
      documentClient={documentClient}
      initialOrderId={service ? undefined : entityId}
      initialService={service}
      afterSalesClient={afterSalesClient}
    />
  );
}
