import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { is } from '../../../core/shape';
import type { AccessContext } from '../../../navigation/access';
import { canManageSocialPost } from '../../../social/socialFormatters';
import type { EditedPost } from '../edit/editedPost';
import { emptyIOSPaidPost, type IOSPaidPost, MAX_DIAMONDS, paidContentOf } from './paidPostForm';

const unlockedPart = is
  .record({
    offerId: is.text(1, Infinity),
    diamondAmount: is.integer(1, MAX_DIAMONDS),
    priceMinor: is.integer(),
    unlocked: is.equal(true),
    protectedBody: is.string,
  })
  .where(({ diamondAmount, priceMinor }) => diamondAmount === priceMinor);

const isUnpublished = ({ status, publishedAt }: EditedPost) => status === 'draft' && !publishedAt;

export function paidPostDraft({ paidContent }: EditedPost): IOSPaidPost {
  if (!paidContent) return emptyIOSPaidPost;
  const part = unlockedPart.read(paidContent);
  ensure(part, '付费正文暂时无法读取，请确认权限后重新打开');
  return { enabled: true, diamonds: String(part.diamondAmount), body: part.protectedBody };
}

export const paidPostFieldsChanged = (
  { paidContent, body }: EditedPost,
  freeBody: string,
  form: IOSPaidPost,
) =>
  !!paidContent &&
  (freeBody !== body ||
    form.body !== paidContent.protectedBody ||
    form.diamonds !== String(paidContent.diamondAmount));

export const canEditPaidPost = (access: AccessContext | null, accountId: string, post: EditedPost): boolean =>
  accountId !== '' && access?.userId === accountId && canManageSocialPost(access, post.communityId);

/** What an edit may send of the paid part. Readers have paid for a published one, so it never changes. */
export function paidPostEditPayload(post: EditedPost, freeBody: string, form: IOSPaidPost) {
  if (!paidPostFieldsChanged(post, freeBody, form)) return {};
  ensure(isUnpublished(post), '已发布图文的免费预览、付费正文和价格不能修改，请另建图文');
  ensure(
    form.enabled && [freeBody, form.body].every((text) => text.trim() && text.length <= 50_000),
    '请填写免费预览和付费正文，每项最多50000字',
  );
  return { body: freeBody.trim(), paidContent: paidContentOf(form) };
}

export function assertPaidPostStillEditable(loaded: EditedPost, fresh: EditedPost | null): void {
  const contentOf = ({ id, communityId, author, title, body, paidContent: paid }: EditedPost) => [
    [id, communityId, author.id, title, body],
    [paid?.offerId, paid?.diamondAmount, paid?.protectedBody],
  ];
  ensure(
    fresh && isUnpublished(fresh) && isSameJsonText(contentOf(fresh), contentOf(loaded)),
    '图文已被修改或发布，请保留草稿并重新读取后核对',
  );
}
