import { labelFor } from '../../core/labels';
import type { AfterSalesKind } from '../../navigation/afterSalesTarget';
import type { Route } from '../../navigation/routes';

export interface WayBack {
  target: Route;
  backLabel: string;
}

const TO_ACCOUNT: WayBack = { target: { screen: 'account' }, backLabel: '返回我的' };

/** Where the list of orders leads back to. */
export function orderListReturn(previous: Route | null | undefined): WayBack {
  if (!previous) return TO_ACCOUNT;
  const labels = { diamonds: '返回钻石账户', account: TO_ACCOUNT.backLabel };
  return { target: previous, backLabel: labelFor(labels, previous.screen, '返回上一页') };
}

/** Where the member's invoices lead back to: never to another list of refunds or invoices. */
export function androidInvoiceReturn(previous: Route | null | undefined): WayBack {
  if (!previous) return TO_ACCOUNT;
  const target = { ...previous };
  if (target.screen === 'account') return { ...TO_ACCOUNT, target };
  if (target.screen !== 'orders') return { target, backLabel: '返回上一页' };
  if (target.entityId?.startsWith('after-sales:')) return TO_ACCOUNT;
  return { target, backLabel: target.entityId ? '返回订单详情' : '返回我的订单' };
}

/** Whether the phone's back button closes a view of this route, and doesn't leave it. */
export function androidOrdersLocalBack(
  orderId: string | null,
  mode: AfterSalesKind | null,
  initialService: AfterSalesKind | null | undefined,
): boolean {
  return orderId !== null || (mode !== null && !(mode === 'invoices' && initialService === 'invoices'));
}
