import { checkedAfter } from '../../../core/currentness/checkedAfter';
import { ensure } from '../../../core/ensure';
import type { IsCurrent } from '../../../core/finance/financialRequest';
import type { RecordLock } from '../../../core/journal/exclusive';
import type { FinanceScope } from '../financeScope';

export function refundLock(space: string, scope: FinanceScope, refundId = ''): RecordLock {
  return { space, key: JSON.stringify([scope.accountId, scope.communityId, refundId]) };
}

/** Makes the wrapper for each step of a run. It fails with the sentence, now or after a step, once the caller is gone. */
export function whileWanted(signal: AbortSignal, isCurrent: IsCurrent, sentence: string) {
  const check = () => ensure(!signal.aborted && isCurrent(), sentence);
  check();
  return checkedAfter(check);
}
