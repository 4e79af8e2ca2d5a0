/*
 * Reads one refund for the lists: it has to carry a filled id, while a count that is no safe
 * integer becomes null and doesn't refuse the record.
 */
import { fault } from '../../../core/ensure';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { plainCount, plainText } from '../plainValues';

const refund = is.record({
  id: isFilledText,
  refundNo: plainText,
  status: plainText,
  reason: plainText,
  requestedMinor: plainCount,
  refundedMinor: plainCount,
  decisionReason: plainText,
  lastChannelError: plainText,
  channelAttemptCount: plainCount,
});

export type ShownRefund = Checked<typeof refund>;

export const readShownRefund = (reply: unknown): ShownRefund =>
  refund.require(reply, fault('列表内容未能正确读取，请重试'));
