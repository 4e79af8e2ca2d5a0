import { isDateTime } from '../../core/dateTime';
import { type Checked, is } from '../../core/shape';

const receipt = is
  .record({
    requestId: is.string.where((id) => id !== '' && id === id.trim()),
    status: is.oneOf(['processing', 'completed', 'failed']),
    requestedAt: isDateTime,
    completedAt: is.nullable(isDateTime),
    retainedFinancialDataNotice: is.string,
  })
  .where(({ status, completedAt }) => status !== 'completed' || completedAt !== null);
export type AccountDeletionReceipt = Checked<typeof receipt>;

/** Only a JSON null says that the account has no request; an empty reply says nothing. */
export const readAndroidAccountDeletionReceipt = (value: unknown): AccountDeletionReceipt | null =>
  is.nullable(receipt).require(value, () => new Error('ACCOUNT_DELETION_RECEIPT_INVALID'));
