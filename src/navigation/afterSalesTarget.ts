import { isKeyOf } from '../core/json';
import { UserInputError } from '../core/messages/inputErrors';

const TARGETS = { refunds: 'after-sales:refunds', invoices: 'after-sales:invoices' } as const;

export type AfterSalesKind = keyof typeof TARGETS;

/** The id with which the route `orders` opens the member's refunds or invoices. */
export function androidAfterSalesTarget(kind: AfterSalesKind): string {
  if (!isKeyOf(TARGETS, kind)) throw new UserInputError('售后记录暂时无法核对，请刷新后重试');
  return TARGETS[kind];
}

/** Null for any other id, which is then that of an order. */
export function parseAndroidAfterSalesTarget(entityId: string | null | undefined): AfterSalesKind | null {
  if (entityId === TARGETS.refunds) return 'refunds';
  return entityId === TARGETS.invoices ? 'invoices' : null;
}
