import type { Sandbox } from '../../../sandbox/sandbox';
import { connectSandbox } from '../../core/testing/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import type { CustomerRefundClientOptions } from '../refunds/createAndroidCustomerRefundClient';
import { openCustomerRefundClient } from '../refunds/openCustomerRefundClient';

export const POST_REFUND = 'POST /orders/{id}/refunds';
export const POST_APPEAL = 'POST /refunds/{id}/appeal';

/** An order of ¥99 without a refund, and one of ¥168 whose refund the owner has rejected. */
export const REFUNDABLE = '二十四节气小课·夏';
export const REJECTED = '周末木工体验';

export const orderTitled = ({ world }: Pick<Sandbox, 'world'>, title: string) =>
  world.pastOrders.find(({ subjectTitle }) => subjectTitle === title)!;

/** A signed-in member with one of their orders. Its clients go past the request guard. */
export async function refundScene(title = REFUNDABLE) {
  const sandbox = connectSandbox();
  const member = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn() };
  const order = orderTitled(sandbox, title);
  const open = (options?: Partial<CustomerRefundClientOptions>) =>
    openCustomerRefundClient({
      ...member,
      orderId: order.id,
      isCurrent: () => true,
      request: unguardedRequest,
      ...options,
    });
  return { ...sandbox, ...member, order, open, refunds: () => sandbox.world.refunds.ofOrder(order.id) };
}
