/*
 * Serves a member's course purchases paid in diamonds and the refund requests made against them.
 * The routes below one purchase resolve its id through purchaseOf, which searches the caller's own
 * purchases, so another member's id gets the same not-found answer as an unknown one. Requests are
 * then read from world.courseRefunds and answered as views. The POST route runs its checks in a
 * set order before it adds a request.
 */
import { isLookupKey } from '../../src/core/ids';
import { isSafeInteger } from '../../src/core/json';
import { countedPageOf, found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { courseReceiptView } from '../world/coursePurchases';
import { addCourseRefundRequest, courseRefundRequestView } from '../world/courseRefunds';

function purchaseOf({ coursePurchases }: World, account: Account, id: string) {
  const purchase = coursePurchases.of(account.id).find((one) => one.id === id);
  return found(purchase, 'COURSE_DIAMOND_PURCHASE_NOT_FOUND', '课程购买记录不存在');
}

const requestsOf = (world: World, account: Account, purchaseId: string) =>
  world.courseRefunds.of(purchaseOf(world, account, purchaseId));

/** A member's diamond purchases of courses, and the wish to have diamonds back. */
export const courseRefundRoutes = routes({
  'GET /me/course-diamond-purchases/page': (request, { coursePurchases }) => {
    // A missing or empty courseId lets all of the member's purchases through the filter.
    const { courseId } = request.query;
    const purchases = coursePurchases
      .of(request.account.id)
      .filter((one) => !courseId || one.courseId === courseId);
    return countedPageOf(request, purchases, courseReceiptView);
  },

  'GET /me/course-diamond-purchases/{id}/refunds/page': (request, world) => {
    const purchase = purchaseOf(world, request.account, request.params.id);
    // A request whose view has no refund becomes an empty array, which flatMap drops: three
    // requests with one refund between them give a list of one.
    const refunds = world.courseRefunds
      .of(purchase)
      .flatMap((one) => courseRefundRequestView(one).refund ?? []);
    return { purchase: courseReceiptView(purchase), refunds: countedPageOf(request, refunds) };
  },

  'GET /me/course-diamond-purchases/{id}/refund-requests/page': (request, world) => {
    const { status } = request.query;
    const requests = requestsOf(world, request.account, request.params.id).map(courseRefundRequestView);
    // The status is compared on the views, so the mapping has to come first. A status that no view
    // carries gives an empty page, not an error.
    return countedPageOf(request, status ? requests.filter((one) => one.status === status) : requests);
  },

  'GET /me/course-diamond-purchases/{id}/refund-requests/{requestId}': ({ account, params }, world) => {
    const request = requestsOf(world, account, params.id).find(({ id }) => id === params.requestId);
    return courseRefundRequestView(found(request, 'COURSE_REFUND_REQUEST_NOT_FOUND', '退钻申请不存在'));
  },

  'GET /me/course-diamond-purchases/{id}/refund-requests/operations/{key}': ({ account, params }, world) => {
    const request = requestsOf(world, account, params.id).find(({ requestKey }) => requestKey === params.key);
    // An unknown key is an ordinary answer here, while an unknown purchase has already thrown.
    return request
      ? { state: 'found', request: courseRefundRequestView(request) }
      : { state: 'not_found', request: null };
  },

  'POST /me/course-diamond-purchases/{id}/refund-requests': ({ account, params, body }, world) => {
    const purchase = purchaseOf(world, account, params.id);
    const { requestKey, requestedDiamonds } = body;
    const reason = textOf(body.reason);
    if (!isLookupKey(requestKey) || !isSafeInteger(requestedDiamonds, 1) || !reason || reason.length > 2000) {
      throw refuse(400, 'VALIDATION_ERROR', '请填写退回的钻数和原因');
    }
    const requests = world.courseRefunds.of(purchase);
    const original = requests.find((one) => one.requestKey === requestKey);
    // A repeat has to be recognised before the pending check, or resending an undecided request
    // would be refused because of itself. The same key with another amount or reason is a
    // conflict.
    if (original) {
      if (original.requestedDiamonds === requestedDiamonds && original.reason === reason) {
        return courseRefundRequestView(original);
      }
      throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '申请编号已用于其他内容');
    }
    if (requests.some(({ decision }) => !decision)) {
      throw refuse(409, 'COURSE_REFUND_REQUEST_PENDING', '已有待处理的退钻申请');
    }
    // With 100 diamonds paid and 30 refunded, 70 may be asked for and 71 may not. Undecided
    // requests needn't be subtracted, because the check above leaves none at this point.
    if (requestedDiamonds > purchase.diamondAmount - purchase.refundedDiamonds) {
      throw refuse(409, 'COURSE_REFUND_AMOUNT_EXCEEDED', '超过可退钻数');
    }
    return courseRefundRequestView(
      addCourseRefundRequest(world, { purchase, requestKey, requestedDiamonds, reason }),
    );
  },
});
