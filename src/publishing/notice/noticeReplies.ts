import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const candidate = is.record({ userId: isFilledText, nickname: is.string, publicId: is.string });
const candidatePage = is.record({
  items: is.list(candidate, 0, 100),
  total: is.integer(0),
  pageSize: is.integer(1),
});
const receipt = is.record({ recipientCount: is.integer(0) });

export type NoticeRecipientCandidate = Checked<typeof candidate>;

export const readCandidatePage = (reply: unknown) =>
  candidatePage.require(reply, () => new Error('成员搜索结果不完整'));

export const readNoticeReceipt = (reply: unknown) =>
  receipt.require(reply, () => new Error('通知发送结果不完整'));
