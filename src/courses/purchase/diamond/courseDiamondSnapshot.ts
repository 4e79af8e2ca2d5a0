import { serverNow } from '../../../core/serverClock';
import type { DiamondWallet } from '../../../wallet/account/diamondWallet';
import { type CourseEntitlement, isUsableEntitlement } from '../../entitlement/courseEntitlement';
import type { CourseDiamondOriginal } from './courseDiamondOriginal';
import type { CourseDiamondReceipt } from './courseDiamondRecords';

/** Where a diamond purchase stands, as far as one answer proves it. */
export interface CourseDiamondSnapshot {
  stage: 'idle' | 'pending' | 'closed' | CourseDiamondReceipt['status'];
  original: CourseDiamondOriginal | null;
  /** The receipt that the server has just confirmed, never one from storage. */
  receipt: CourseDiamondReceipt | null;
  wallet: DiamondWallet | null;
  entitlement: CourseEntitlement | null;
  walletChecked: boolean;
  entitlementChecked: boolean;
}

/** What the record alone says. Even one with a receipt is pending: it may have been refunded since. */
export function idleSnapshot(original: CourseDiamondOriginal | null): CourseDiamondSnapshot {
  const unread = { receipt: null, wallet: null, entitlement: null };
  const stage = original ? (original.closed ? 'closed' : 'pending') : 'idle';
  return { stage, original, ...unread, walletChecked: false, entitlementChecked: false };
}

/** Whether the course is paid and open to this learner, so that its page may go on. */
export function canResumeConfirmedCoursePurchase(
  { stage, receipt, wallet, entitlement, walletChecked, entitlementChecked }: CourseDiamondSnapshot,
  accountId: string,
  courseId: string,
  now = serverNow(),
): boolean {
  const isPaid = stage === 'paid' && receipt?.status === 'paid' && receipt.courseId === courseId;
  const isOwnWallet = walletChecked && wallet?.userId === accountId;
  const isOpen =
    entitlementChecked && entitlement?.courseId === courseId && isUsableEntitlement(entitlement, now);
  return isPaid && isOwnWallet && isOpen;
}
