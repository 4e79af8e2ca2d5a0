import type { Dispatch, SetStateAction } from 'react';

import { is } from '../../../core/shape';
import type { OwnerQueueRefund } from './ownerQueueRefund';

export const decisionShape = is.oneOf(['approve', 'reject']);
export const sentReason = is.text(1, 2000);

/** What the owner has chosen and typed. The amount is in yuan. */
export interface DecisionInput {
  decision: 'approve' | 'reject';
  amount: string;
  reason: string;
}

/** The forms go away whenever the member looks something up in another app, so the list holds what was typed. */
export interface HeldEdits {
  edits: Partial<DecisionInput>;
  setEdits: Dispatch<SetStateAction<Partial<DecisionInput>>>;
}

export interface SentDecision {
  decision: DecisionInput['decision'];
  reason: string;
  approvedMinor?: number;
}

const UNTOUCHED = [
  'id',
  'orderId',
  'applicantUserId',
  'refundNo',
  'requestedMinor',
  'refundedMinor',
  'reason',
  'createdAt',
] as const;

/** Whether `after` is the same request with exactly this decision applied to it. */
export function showsDecision(
  after: OwnerQueueRefund,
  before: OwnerQueueRefund,
  sent: SentDecision,
): boolean {
  return (
    UNTOUCHED.every((name) => after[name] === before[name]) &&
    after.decisionReason === sent.reason &&
    after.approvedMinor === (sent.approvedMinor ?? null) &&
    after.status === (sent.decision === 'approve' ? 'processing' : 'owner_rejected')
  );
}
