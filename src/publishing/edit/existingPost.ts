import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { paidPostUuid } from '../../core/ids';
import { isOneOf, isRecord, type JsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { MAX_ATTACHMENTS, type PaidAttachment, readPaidAttachments } from '../../social/paid/paidAttachments';

export const POST_STATUSES = ['draft', 'published', 'hidden'] as const;
export const MAX_TITLE = 200;
export const MAX_BODY = 50_000;

export const incompletePost = refusal('内容资料暂时不完整，请重新加载');

export const postTitle = is.text(0, MAX_TITLE);
export const postBody = is.filled(MAX_BODY);

function readAttachmentStatus(status: unknown) {
  if (isOneOf(['pending', 'ready', 'rejected'] as const, status)) return status;
  throw new NonpaymentInputError('附件状态暂时无法确认');
}

const publicAttachment = is.record({
  status: is.readBy(readAttachmentStatus),
  id: is.readBy(paidPostUuid),
  fileName: is.filled(180),
});

const postState = is.record({
  status: is.oneOf(POST_STATUSES),
  updatedAt: isDateTime,
  publishedAt: is.nullable(isDateTime),
  attachments: is.list(is.unknown),
});

const postContent = is.record({
  id: is.readBy(paidPostUuid),
  communityId: is.readBy(paidPostUuid),
  author: is.record({ id: is.readBy(paidPostUuid) }),
  title: postTitle,
  body: postBody,
});

/** A post as its editor reads it from the server. */
export interface ExistingPost extends Omit<Checked<typeof postState>, 'attachments'> {
  id: string;
  communityId: string;
  authorId: string;
  title: string;
  /** In a paid post this is the free preview. */
  body: string;
  publicAttachments: Checked<typeof publicAttachment>[];
  privateAttachments: PaidAttachment[];
  /** The paid body is null for an account that may not read it. */
  paid: { offerId: string; body: string | null; priceMinor: number } | null;
  /** The reply itself, against which newly added private files are acknowledged. */
  raw: JsonRecord;
}

export const attachmentsOf = (post: Pick<ExistingPost, 'publicAttachments' | 'privateAttachments'>) => [
  ...post.publicAttachments,
  ...post.privateAttachments,
];

export function readAttachmentIds(ids: unknown): string[] {
  if (!Array.isArray(ids) || ids.length > MAX_ATTACHMENTS)
    throw new NonpaymentInputError('每篇内容最多9个附件');
  const checked = ids.map(paidPostUuid);
  if (!areDistinct(checked)) throw new NonpaymentInputError('附件重复，请重新检查');
  return checked;
}

export function readExistingPost(raw: unknown): ExistingPost {
  if (!isRecord(raw)) throw incompletePost();
  const offer = readPaidAttachments(raw);
  const changed = refusal('内容状态已变化，请重新加载');
  const { attachments, ...state } = postState.require(raw, changed);
  const files = {
    publicAttachments: is.list(publicAttachment).require(attachments, incompletePost),
    privateAttachments: offer?.attachments ?? [],
  };
  readAttachmentIds(attachmentsOf(files).map(({ id }) => id));
  const { author, ...content } = postContent.require(raw, incompletePost);
  const paid = offer && { offerId: offer.offerId, body: offer.protectedBody, priceMinor: offer.priceMinor };
  return { ...content, authorId: author.id, ...state, ...files, paid, raw };
}
