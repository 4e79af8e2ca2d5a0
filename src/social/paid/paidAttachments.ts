import { haveDistinctIds } from '../../core/areDistinct';
import { paidPostUuid } from '../../core/ids';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { type PaidPostOffer, readPaidPostOffer } from '../../wallet/paidPosts/paidPostReplies';
import { attachmentType } from '../attachments/postAttachments';

export const MAX_ATTACHMENTS = 9;
export const MAX_ATTACHMENT_BYTES = 50 * 1024 * 1024;
/** Neither a slash, a backslash nor a control character of ASCII. */
const FILE_NAME = /^[ -.0-[\]-~\u0080-\uffff]{1,180}$/;

export const isAttachmentName = (name: string): boolean => FILE_NAME.test(name) && name === name.trim();

export const unreadableAttachment = () => new NonpaymentInputError('附件资料暂时无法确认，请刷新内容');

const paidAttachment = is
  .record({
    id: is.readBy(paidPostUuid),
    kind: is.oneOf(['image', 'file']),
    fileName: is.string.where(isAttachmentName),
    mimeType: is.string,
    byteSize: is.integer(1, MAX_ATTACHMENT_BYTES),
    status: is.oneOf(['pending', 'ready', 'rejected']),
    publicUrl: is.equal(null),
    visibility: is.equal('paid'),
  })
  .where((file) => attachmentType(file) !== null);

const attachmentList = is.list(paidAttachment, 0, MAX_ATTACHMENTS).where(haveDistinctIds);

/** A file that only those who have unlocked its post may download. */
export type PaidAttachment = Checked<typeof paidAttachment>;

export interface PaidAttachments extends PaidPostOffer {
  attachments: PaidAttachment[];
}

export const readPaidAttachment = (value: unknown): PaidAttachment =>
  paidAttachment.require(value, unreadableAttachment);

/** Null for a post without a paid part. The files of a locked one aren't even looked at. */
export function readPaidAttachments(post: unknown): PaidAttachments | null {
  const offer = readPaidPostOffer(post);
  if (!offer) return null;
  const { attachments = [] } = recordOf(recordOf(post).paidContent);
  return {
    ...offer,
    attachments: offer.unlocked ? attachmentList.require(attachments, unreadableAttachment) : [],
  };
}
