import { ensure } from '../../../core/ensure';
import { isRecord, recordsIn } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isFilledText, textOf } from '../../../core/text';
import type { PaidContentWrite } from '../paid/paidPostForm';

const editedPost = is.record({
  id: isFilledText,
  communityId: isFilledText,
  author: is.record({ id: isFilledText }),
  title: is.readBy(textOf),
  body: is.string,
  status: is.string,
  publishedAt: is.readBy(textOf),
  /** A paid part that can't be read still makes a paid post. Whoever needs its fields checks them. */
  paidContent: is.readBy((part) => (isRecord(part) ? part : null)),
});
export type EditedPost = Checked<typeof editedPost>;

const UNCONFIRMED = '保存结果还没确认，请查看我的内容，先不要重复提交';

export const readEditedPost = (reply: unknown): EditedPost =>
  editedPost.require(reply, refusal('内容加载失败'));

export interface ExpectedPostWrite {
  /** Without it, any id will do. */
  id?: string;
  communityId: string;
  authorId: string;
  title: string;
  body: string;
  status: string;
  attachmentIds: string[];
  paidAttachmentIds?: string[];
  paidContent?: PaidContentWrite & { offerId?: string };
}

const holdsExactly = (attachments: { id?: unknown }[], ids: string[]) =>
  attachments.length === ids.length && ids.every((id) => attachments.some((one) => one.id === id));

function hasPaidPart(
  { paidContent: found }: EditedPost,
  { paidContent: sent }: ExpectedPostWrite,
  withBody: boolean,
) {
  if (!found || !sent) return !found && !sent;
  return (
    isFilledText(found.offerId) &&
    found.offerId === (sent.offerId ?? found.offerId) &&
    found.priceMinor === sent.priceMinor &&
    found.diamondAmount === sent.priceMinor &&
    (!withBody || (found.unlocked === true && found.protectedBody === sent.body.trim()))
  );
}

/** Proves that a post, as the server answers it, is exactly what a write sent. */
export function verifyPostWrite(
  reply: unknown,
  expected: ExpectedPostWrite,
  { privateBodyRequired = true } = {},
): EditedPost {
  const post = editedPost.read(reply);
  const attachments = is.record({ attachments: is.list(isRecord) }).read(reply)?.attachments;
  ensure(post && attachments, UNCONFIRMED);
  ensure(
    post.id === (expected.id ?? post.id) &&
      post.communityId === expected.communityId &&
      post.author.id === expected.authorId &&
      post.title === expected.title.trim() &&
      post.body === expected.body.trim() &&
      post.status === expected.status &&
      holdsExactly(attachments, expected.attachmentIds) &&
      hasPaidPart(post, expected, privateBodyRequired),
    UNCONFIRMED,
  );
  if (expected.paidAttachmentIds) {
    const paid = recordsIn(post.paidContent?.attachments);
    ensure(
      attachments.every(({ visibility }) => visibility !== 'paid') &&
        holdsExactly(paid, expected.paidAttachmentIds) &&
        paid.every((one) => one.visibility === 'paid' && one.status === 'ready' && one.publicUrl === null),
      UNCONFIRMED,
    );
  }
  return post;
}
