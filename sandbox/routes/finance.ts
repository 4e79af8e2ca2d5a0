import { found, pageOf, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { dashboardOf, feesOf, IN_YUAN } from '../world/merchantBooks';
import { decideRefund, type Refund, refundView } from '../world/refunds';
import { managedCommunity } from './communities';

/** The community's id, or a 403 for whoever doesn't manage its finances. */
export const booksOf = (world: World, id: string | null | undefined, account: Account) =>
  managedCommunity(world, id ?? '', account, 'finance.manage').id;

const queueView = (refund: Refund) => ({
  ...refundView(refund),
  ...(refund.order.medium === 'rmb' && IN_YUAN),
});

/** What a community has earned, and what its buyers want back. */
export const financeRoutes = routes({
  'GET /invoices/communities/{id}/finance': ({ params, account }, world) =>
    dashboardOf(world, booksOf(world, params.id, account)),

  'GET /invoices/communities/{id}/platform-fees': ({ params, account }, world) =>
    feesOf(world, booksOf(world, params.id, account)),

  'GET /refunds/owner-queue': ({ query, account }, world) =>
    world.refunds.ofCommunity(booksOf(world, query.communityId, account)).map(queueView),

  'GET /refunds/owner-queue/page': (request, world) =>
    pageOf(
      request,
      world.refunds.ofCommunity(booksOf(world, request.query.communityId, request.account)),
      queueView,
    ),

  'POST /refunds/{id}/owner-decision'({ params, account, body }, world) {
    const refund = found(world.refunds.byId(params.id), 'REFUND_NOT_FOUND', '退款申请不存在');
    booksOf(world, refund.order.communityId, account);
    if (refund.status !== 'owner_review') throw refuse(409, 'REFUND_ALREADY_DECIDED', '退款已不在审核阶段');
    const { requestedMinor } = refund;
    const reason = textOf(body.reason);
    const amount = Number(
      body.approvedMinor ?? Math.floor((requestedMinor * Number(body.approvedBps)) / 10_000),
    );
    const approvedMinor = body.decision === 'reject' ? null : amount;
    if (!reason || (approvedMinor !== null && !(amount >= 1 && amount <= requestedMinor))) {
      throw refuse(422, 'VALIDATION_ERROR', '请核对金额和理由');
    }
    decideRefund(world, refund, approvedMinor, reason, account.id);
    return queueView(refund);
  },
});
