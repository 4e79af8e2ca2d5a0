/*
 * Checks an unknown value as an account deletion receipt and returns it typed, or null, throwing
 * one error code for anything malformed.
 */
import { isDateTime } from '../../../core/dateTime';
import { recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { DELETION_STATUSES } from '../../activities/retention/freeActivityDeletion';

const receipt = is.record({
  requestId: is.text(1, Infinity),
  status: is.oneOf(DELETION_STATUSES),
  requestedAt: isDateTime,
  retainedFinancialDataNotice: is.string,
});
export type DeletionReceipt = Checked<typeof receipt>;

/** Only a JSON null says that the account has no request. */
export function deletionReceipt(value: unknown): DeletionReceipt | null {
  const invalid = () => new Error('ACCOUNT_DELETION_RECEIPT_INVALID');
  const checked = is.nullable(receipt).require(value, invalid);
  // The record shape doesn't name completedAt, so the raw value is looked at once more; without
  // this a completed receipt with no valid time would pass.
  if (checked?.status === 'completed' && !isDateTime(recordOf(value).completedAt)) throw invalid();
  return checked;
}
