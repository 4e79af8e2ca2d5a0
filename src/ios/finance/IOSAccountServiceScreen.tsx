import { useState } from 'react';

import type { AppScreen, Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { IOSRecordPresentation } from '../../ui/ios/design';
import { useIOSPanelBack } from '../../ui/ios/routeContext';
import { IOSCustomerInvoices } from './invoices/IOSCustomerInvoices';
import { OrdersScreen } from './orders/OrdersScreen';
import { RefundsScreen } from './refunds/RefundsScreen';
import { IOSWithdrawalScreen } from './withdrawal/IOSWithdrawalScreen';

export interface IOSAccountServiceScreenProps {
  screen: AppScreen;
  entityId?: string;
  token: string;
  accountId: string;
  navigate: Navigate;
}

/** The way into a member's own money records. It hands on no switch, so their writes stay off. */
export function IOSAccountServiceScreen(props: IOSAccountServiceScreenProps) {
  const { accountId, token, screen, entityId } = props;
  return (
    <IOSRecordPresentation.Provider value>
      <OpaqueRenderScope identity={JSON.stringify([accountId, token, screen, entityId])}>
        <Service {...props} />
      </OpaqueRenderScope>
    </IOSRecordPresentation.Provider>
  );
}

function Service({ screen, entityId, token, accountId, navigate }: IOSAccountServiceScreenProps) {
  const [handed, setHanded] = useState<{ orderId: string; isShown: boolean } | null>(null);
  const backToOrders = () => setHanded(handed && { ...handed, isShown: false });
  useIOSPanelBack(backToOrders, handed?.isShown === true);

  if (screen === 'refunds') return <RefundsScreen {...{ token, navigate }} />;
  if (screen !== 'orders') return <IOSWithdrawalScreen {...{ token, accountId, navigate }} />;
  const scope = { accountId, token };
  if (handed?.isShown) {
    return <IOSCustomerInvoices scope={scope} initialOrderId={handed.orderId} onExit={backToOrders} />;
  }
  if (entityId === 'invoices' && accountId) {
    return (
      <IOSCustomerInvoices
        scope={scope}
        onOpenOrders={() => navigate('orders')}
        onExit={() => navigate('account')}
      />
    );
  }
  return (
    <OrdersScreen
      {...{ token, navigate }}
      initialOrderId={handed?.orderId ?? (entityId === 'invoices' ? undefined : entityId)}
      onInvoice={accountId ? (orderId) => setHanded({ orderId, isShown: true }) : undefined}
    />
  );
}
