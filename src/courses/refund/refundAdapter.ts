/*
 * Supplies what the refund panel needs from its surroundings: the two switches, the purchase
 * recorded on this phone and the transport. A recorded purchase is not taken from the journal
 * alone: the member's identity is verified, the journal gives the operation key, and the server's
 * receipt for that key is validated against the recorded quote and receipt.
 */
import { ensure } from '../../core/ensure';
import { financialRequest } from '../../core/finance/financialRequest';
import { shutFlag } from '../../core/release/shutFlag';
import { courseDiamondJournal } from '../purchase/diamond/courseDiamondJournal';
import { validateCourseDiamondReceipt } from '../purchase/diamond/courseDiamondValidators';
import {
  ask,
  type CourseRefundInit,
  type CourseRefundPort,
  requireCurrent,
  verifyCourseRefundIdentity,
} from './refundPort';
import type { CourseRefundPurchase } from './refundPurchase';

export interface CourseRefundFlags {
  /** Requests and their history may be read. */
  recovery: boolean;
  /** Requests may be sent. */
  submit: boolean;
}

/** What differs between the presentations. */
export interface CourseRefundAdapter {
  focused: boolean;
  /** Asked afresh before each step that depends on them. */
  flags: () => CourseRefundFlags;
  /** The purchase that this phone has a record of. */
  readPurchase: (port: CourseRefundPort) => Promise<CourseRefundPurchase | null>;
  /**
   * `current` goes along with the request so that the transport can tell whether the caller is
   * still there.
   */
  request: (
    path: string,
    init: CourseRefundInit & { signal: AbortSignal },
    current: () => boolean,
  ) => Promise<unknown>;
}

const recoveryEnabled = shutFlag('courseDiamondRefundRecoveryEnabled');
const submitEnabled = shutFlag('courseDiamondRefundSubmitEnabled');

/**
 * Both switches are read at each call, so a caller who keeps the returned object keeps old values.
 */
export const courseDiamondRefundFlags = (): CourseRefundFlags => ({
  recovery: recoveryEnabled(),
  submit: submitEnabled(),
});

export async function readRefundPurchase(port: CourseRefundPort): Promise<CourseRefundPurchase | null> {
  await verifyCourseRefundIdentity(port);
  const original = await courseDiamondJournal(port.scope).read();
  // The page may have changed while the journal was being read.
  requireCurrent(port);
  // Null means that there is no usable local record, which differs from a failure: a missing
  // server reply below throws instead.
  if (!original || original.closed) return null;
  const course = encodeURIComponent(port.scope.courseId);
  const key = encodeURIComponent(original.operationKey);
  const reply = await ask(port, `/courses/${course}/diamond-purchase?operationKey=${key}`);
  ensure(reply !== null, '原课程购买暂未确认，不能创建退钻申请，请继续查询原购买');
  return { original, receipt: validateCourseDiamondReceipt(reply, original.quote, original.receipt) };
}

export const iosRefundAdapter = (token: string, focused: boolean): CourseRefundAdapter => ({
  focused,
  flags: courseDiamondRefundFlags,
  readPurchase: readRefundPurchase,
  // `retryCount` stands after the spread so that no value in `init` can replace the 0.
  request: (path, init, current) => financialRequest({ token }, path, { ...init, retryCount: 0 }, current),
});
