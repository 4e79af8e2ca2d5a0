/*
 * Defines the feedback categories and turns the server's replies into values the rest can rely on.
 * Replies to a submission are read strictly, since a wrong guess there could lose feedback or file
 * it twice: any mismatch throws. The list of earlier feedback is read leniently, with fallbacks in
 * place of errors.
 */
import { isDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { isTextRecord, recordOf } from '../../core/json';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { readEntries } from '../../core/paging/listReply';
import { is } from '../../core/shape';
import { textOf } from '../../core/text';
import { isBareHttps } from '../../core/url';

/**
 * The one source for the choices in the form, the category type and the labels in the list.
 */
export const FEEDBACK_CATEGORIES = [
  { value: 'suggestion', label: '功能建议' },
  { value: 'bug', label: '故障' },
  { value: 'complaint', label: '投诉' },
  { value: 'payment', label: '支付' },
  { value: 'content', label: '内容' },
  { value: 'other', label: '其他' },
] as const;

export interface FeedbackText {
  category: (typeof FEEDBACK_CATEGORIES)[number]['value'];
  title: string;
  body: string;
}

/**
 * Used both as the error for a bad receipt and as the form's sentence for any failure after
 * sending, so the two read the same.
 */
export const feedbackReceiptUnconfirmed = '反馈受理结果尚未确认，草稿已保留，请先核对反馈记录，勿重复提交。';

/**
 * The upload address isn't declared here; verifyFeedbackUpload takes it from the raw reply and
 * checks it with a message of its own. An object key looks like feedback/a/0123456789abcdef.png,
 * with exactly 16 hex digits before the ending.
 */
const uploadGrant = is.record({
  reference: is.text(1, 4096).where((text) => /^fdoc1\.[\w-]+\.[\w-]+$/.test(text)),
  upload: is.record({
    method: is.equal('PUT'),
    objectKey: is.matching(/^feedback\/[\w-]{1,100}\/[0-9a-f]{16}\.(png|jpg)$/),
    headers: isTextRecord,
  }),
});

/** The grant for one picture. Its address is null when there is nothing to upload. */
export function verifyFeedbackUpload(reply: unknown) {
  const grant = uploadGrant.require(reply, () => new Error('反馈图片上传凭证无法确认，所选图片已保留。'));
  // Null passes but a missing address throws. Otherwise an incomplete grant would look like a
  // picture that needs no upload, and the feedback would go out without it.
  const uploadUrl = is
    .nullable(is.string.where(isBareHttps))
    .require(
      recordOf(recordOf(reply).upload).uploadUrl,
      () => new Error('反馈图片上传地址无法确认，所选图片已保留。'),
    );
  return { ...grant, upload: { ...grant.upload, uploadUrl } };
}

/** A receipt repeats what was sent, but names the pictures by their object keys. */
export function verifyFeedbackReceipt(reply: unknown, sent: FeedbackText, objectKeys: readonly string[]) {
  // Describes feedback just filed: still submitted, unanswered, and never changed since creation.
  // Because updatedAt must equal createdAt, it needs no format check of its own. Whichever field
  // differs, the error is the same.
  return is
    .record({
      id: isUuidText,
      category: is.equal(sent.category),
      title: is.equal(sent.title),
      body: is.equal(sent.body),
      status: is.equal('submitted'),
      imageUrls: is.list(is.string).where((keys) => isSameJson(keys, objectKeys)),
      adminReply: is.equal(null),
      repliedAt: is.equal(null),
      resolvedAt: is.equal(null),
      createdAt: is.matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/).where(isDateTime),
      updatedAt: is.string,
    })
    .where(({ createdAt, updatedAt }) => createdAt === updatedAt)
    .require(reply, () => new Error(feedbackReceiptUnconfirmed));
}

/** Earlier feedback as the list shows it. */
export interface FeedbackRecord {
  id: string;
  statusLabel: string;
  categoryLabel: string;
  title: string;
  body: string;
  /**
   * Only the number is kept; the list doesn't show the pictures.
   */
  imageCount: number;
  adminReply: string;
}

/**
 * A category of praise becomes 其他, and a record without a list of pictures counts 0, so one odd
 * record doesn't hide the others.
 */
export const readFeedbackPage = (reply: unknown) =>
  readEntries(reply, (entry): FeedbackRecord => ({
    id: entry.id,
    statusLabel: androidStatusLabel('feedback', entry.status),
    categoryLabel: FEEDBACK_CATEGORIES.find(({ value }) => value === entry.category)?.label ?? '其他',
    title: textOf(entry.title),
    body: textOf(entry.body),
    imageCount: Array.isArray(entry.imageUrls) ? entry.imageUrls.length : 0,
    adminReply: textOf(entry.adminReply),
  }));
