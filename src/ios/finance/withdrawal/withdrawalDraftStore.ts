import { API_URL } from '../../../core/api';
import { isDateTime } from '../../../core/dateTime';
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { isUuidText, isWithdrawalKey } from '../../../core/ids';
import { keySlug } from '../../../core/journal/keySpellings';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { deviceRecord } from '../deviceRecord';
import type { WithdrawalKind } from './earningsReads';

const pendingWithdrawal = is.record({
  idempotencyKey: isWithdrawalKey,
  amountMinor: is.integer(1),
  /** Null until the server has named the application. */
  withdrawalId: is.nullable(isUuidText),
  requestedAt: isDateTime,
});
export type PendingWithdrawal = Checked<typeof pendingWithdrawal>;

const readPending = (value: unknown): PendingWithdrawal | null =>
  (value ?? null) === null
    ? null
    : pendingWithdrawal.require(value, refusal('原申请记录暂时无法确认，请保留本机记录'));

const draftOf = (accountId: string, kind: WithdrawalKind) =>
  is.record({
    version: is.equal(1),
    accountId: is.equal(accountId),
    kind: is.equal(kind),
    amount: is.text(0, 40),
    pending: is.readBy(readPending),
  });
export type WithdrawalDraft = Checked<typeof draftOf>;

/** A request may learn its id. Nothing else of it ever changes. */
const continues = (stored: PendingWithdrawal, next: PendingWithdrawal | null) =>
  next?.idempotencyKey === stored.idempotencyKey &&
  next.amountMinor === stored.amountMinor &&
  (stored.withdrawalId ?? next.withdrawalId) === next.withdrawalId;

export function withdrawalDraftStore({ accountId }: FinancialSession, kind: WithdrawalKind) {
  const check = (value: unknown) =>
    draftOf(accountId, kind).require(value, refusal('本机提现草稿暂时无法读取，请保留记录并联系支持'));
  const { read, change } = deviceRecord(`ios_withdrawal_${keySlug(`${API_URL}:${kind}`)}`, accountId, check);
  return {
    read,
    async write(draft: WithdrawalDraft, replacePending = false): Promise<void> {
      const next = check(draft);
      await change((stored) => {
        if (stored?.pending && !replacePending && !continues(stored.pending, next.pending)) {
          throw new Error('原申请尚待核对，不能覆盖原请求');
        }
        return next;
      });
    },
  };
}
