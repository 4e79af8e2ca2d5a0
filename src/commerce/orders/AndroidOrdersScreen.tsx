import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { API_URL } from '../../core/api';
import { useScoped } from '../../core/currentness/useScoped';
import { type AfterSalesKind, androidAfterSalesTarget } from '../../navigation/afterSalesTarget';
import type { Navigate } from '../../navigation/routes';
import { SceneLayer } from '../../navigation/SceneLayer';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { Button, Notice, Screen } from '../../ui/widgets';
import { AndroidAfterSalesScreen } from '../afterSales/AndroidAfterSalesScreen';
import type { AfterSalesReadClient } from '../afterSales/createAndroidAfterSalesReadClient';
import type { InvoiceDocumentClient } from '../invoices/documents/createAndroidInvoiceDocumentClient';
import type { ConsumerInvoiceClient } from '../invoices/request/createConsumerInvoiceClient';
import type { CustomerRefundClient } from '../refunds/createAndroidCustomerRefundClient';
import { AndroidOrderDetailScreen } from './AndroidOrderDetailScreen';
import { OrderList, type OrderReadClient } from './OrderList';
import { androidInvoiceReturn, androidOrdersLocalBack } from './ordersBack';
import { useWayBack } from './useWayBack';

export interface AndroidOrdersScreenProps {
  client: OrderReadClient;
  navigate: Navigate;
  refundClientFactory?: (orderId: string) => CustomerRefundClient;
  invoiceClientFactory?: (orderId: string) => ConsumerInvoiceClient;
  initialOrderId?: string;
  initialService?: AfterSalesKind;
  afterSalesClient?: AfterSalesReadClient;
  documentClient?: InvoiceDocumentClient;
}

/** Moves between the list of orders, one order, and the refunds or invoices, without leaving the route. */
export function AndroidOrdersScreen(props: AndroidOrdersScreenProps) {
  const { client, initialOrderId, initialService } = props;
  const firstView = initialOrderId ?? initialService ?? 'list';
  return <Orders key={`${API_URL}:${client.accountId}:${client.scopeKey}:${firstView}`} {...props} />;
}

/** The client of a panel under the open order. If it can't be made, the order shows without that panel. */
function usePanelClient<Client>(factory: ((orderId: string) => Client) | undefined, orderId: string | null) {
  return useScoped([factory, orderId], () => {
    try {
      return orderId === null ? undefined : factory?.(orderId);
    } catch {
      return undefined;
    }
  });
}

function Orders(props: AndroidOrdersScreenProps) {
  const { client, navigate, initialOrderId, initialService, afterSalesClient } = props;
  const [orderId, setOrderId] = useState(initialOrderId ?? null);
  const [mode, setMode] = useState(initialService ?? null);
  const [hasList, setHasList] = useState(!initialOrderId);
  const refundClient = usePanelClient(props.refundClientFactory, orderId);
  const invoiceClient = usePanelClient(props.invoiceClientFactory, orderId);
  const fromInvoices = useWayBack(navigate, androidInvoiceReturn, androidAfterSalesTarget('invoices'));

  function showList(): void {
    setHasList(true);
    setOrderId(null);
    setMode(null);
  }
  useAndroidLocalBack('orders', androidOrdersLocalBack(orderId, mode, initialService), showList);

  if (mode) {
    const { backLabel, goBack } =
      mode === 'invoices' ? fromInvoices : { backLabel: '返回我的订单', goBack: showList };
    return afterSalesClient ? (
      <AndroidAfterSalesScreen
        mode={mode}
        client={afterSalesClient}
        orderClient={client}
        documentClient={props.documentClient}
        navigate={navigate}
        onBack={goBack}
        backLabel={backLabel}
      />
    ) : (
      <Screen>
        <Notice>记录查询暂不可用，请稍后重试。</Notice>
        <Button title={backLabel} onPress={goBack} />
      </Screen>
    );
  }

  return (
    <View style={styles.layers}>
      {hasList && (
        <SceneLayer visible={orderId === null}>
          <OrderList client={client} navigate={navigate} onSelect={setOrderId} visible={orderId === null} />
        </SceneLayer>
      )}
      {orderId !== null && (
        <SceneLayer visible>
          <AndroidOrderDetailScreen
            orderId={orderId}
            client={client}
            navigate={navigate}
            onBack={showList}
            refundClient={refundClient}
            invoiceClient={invoiceClient}
          />
        </SceneLayer>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ layers: { flex: 1 } });
