/*
 * Chooses the sentence that a buyer sees, for a thrown error or for the snapshot of a purchase.
 * What can't be told apart gets the wording for an unconfirmed result, so that a failure doesn't
 * read as proof that nothing was paid.
 */
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import { isHeldEntitlement } from '../../entitlement/courseEntitlement';
import { courseDiamondUnavailable } from './courseDiamondReaders';
import type { CourseDiamondSnapshot } from './courseDiamondSnapshot';

/** The sentence for any failure of a diamond purchase. */
export function courseDiamondError(error: unknown): string {
  // These errors already carry a sentence for the user, so they pass before any status is looked
  // at.
  if (error instanceof NonpaymentInputError) return error.message;
  const { status } = fieldsOf(error);
  if (status === 401) return '登录已失效，请重新登录；原支付记录会保留。';
  if (status === 403) return '当前账号暂不能购买或学习该课程，请联系管理员。原记录会保留。';
  if (status === 409) return '报价、余额或购买资格已变化。请查询原记录，不要重复支付。';
  if (status === 404) return '课程或原报价暂不可用，原支付记录会保留。';
  if (status === 503) return courseDiamondUnavailable;
  return '暂时无法确认结果，请查询原记录；不会自动重新扣钻。';
}

export function courseDiamondResult(snapshot: CourseDiamondSnapshot): string {
  const { stage, receipt, entitlement, entitlementChecked, walletChecked } = snapshot;
  // Access is promised only when both lookups succeeded. A held entitlement beside an unchecked
  // wallet still gets the unconfirmed wording.
  const isUsable =
    entitlementChecked && walletChecked && entitlement !== null && isHeldEntitlement(entitlement);
  switch (stage) {
    case 'idle':
      return '';
    case 'pending':
      return '支付结果尚未确认，原记录已保留，请查询原支付结果，不要重复支付。';
    case 'closed':
      return '这次购买请求已关闭，不会再由这次请求扣除钻石；处理记录已保留。';
    case 'refunded':
      return isUsable
        ? '原支付已全额退钻；当前课程权益仍可用，以服务器授权为准。'
        : '原支付已全额退钻；当前课程权益不可用或尚未确认。';
    case 'partially_refunded': {
      const access = isUsable ? '当前课程权益可用。' : '当前课程权益不可用或尚未确认，请刷新核对。';
      return `原支付已退回 ${receipt?.refundedDiamonds} 钻；${access}`;
    }
    case 'paid':
      return isUsable
        ? '服务器已确认支付，课程权益已可用。'
        : '已取得支付回执，当前课程权益尚未确认，请刷新核对。';
  }
}
