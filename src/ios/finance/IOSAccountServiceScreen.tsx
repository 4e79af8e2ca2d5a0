import type { AppScreen, Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { IOSRecordPresentation } from '../../ui/ios/design';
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
        {screenFor(props)}
      </OpaqueRenderScope>
    </IOSRecordPresentation.Provider>
  );
}

function screenFor({ screen, entityId, token, accountId, navigate }: IOSAccountServiceScreenProps) {
  if (screen === 'refunds') return <RefundsScreen {...{ token, navigate }} />;
  if (screen !== 'orders') return <IOSWithdrawalScreen {...{ token, accountId, navigate }} />;
  if (entityId !== 'invoices' || !accountId) return <OrdersScreen {...{ token, navigate }} />;
  return (
    <IOSCustomerInvoices
      scope={{ accountId, token }}
      onOpenOrders={() => navigate('orders')}
      onExit={() => navigate('account')}
    />
  );
}
