/*
 * Checks an answer with a page of comments as a whole: each comment's fields, the order of the
 * list, and the page numbers against what was asked. One bad comment refuses the entire page, and
 * the refusal carries the same error wherever it arises.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { followsPolicy } from '../../../core/paging/checkedPage';
import { type Checked, is } from '../../../core/shape';
import { COMMENT_LENGTH } from '../commentRules';

export const incompletePage = () => new NonpaymentInputError('评论分页信息不完整，请重新加载');

const entityId = is.readBy((id) => nativeEntityId(is.filled(36).require(id, incompletePage)));

/**
 * A comment that names another post or itself as its parent is refused. The parent may be null but
 * not missing.
 */
const commentOn = (postId: string) =>
  is
    .record({
      id: entityId,
      postId: is.equal(postId),
      parentCommentId: is.nullable(entityId),
      pinned: is.boolean,
      body: is.filled(COMMENT_LENGTH),
      createdAt: is.text(1, 64).where(isIsoDateTime),
      author: is.record({
        id: entityId,
        nickname: is.filled(100),
        numericId: is.optional(is.integer(1)),
        publicId: is.optional(is.filled(100)),
      }),
    })
    .where(({ id, parentCommentId }) => parentCommentId !== id);

export type ReaderComment = Checked<typeof commentOn>;
export type ReaderCommentPage = ReturnType<typeof readAndroidReaderCommentPage>;

/** Pinned comments come first, then the oldest, then the lowest id. */
function mayFollow(before: ReaderComment, next: ReaderComment): boolean {
  // When just one of the two is pinned, it has to be the earlier one.
  if (before.pinned !== next.pinned) return before.pinned;
  // Compares moments, not texts: 08:00 followed by 09:00 gives 3,600,000 ms and passes, the
  // reverse gives a negative gap and fails.
  const gap = Date.parse(next.createdAt) - Date.parse(before.createdAt);
  return gap === 0 ? before.id.toLowerCase() <= next.id.toLowerCase() : gap > 0;
}

/**
 * The first comment has no predecessor and is compared with itself, which passes with a gap of 0
 * and equal ids. For the same reason mayFollow cannot catch a duplicate, so distinct ids are
 * checked separately.
 */
const areInOrder = (items: ReaderComment[]) =>
  haveDistinctIds(items) && items.every((item, index) => mayFollow(items[index - 1] ?? item, item));

export function checkPageRequest(page: number, pageSize: number): void {
  if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 100)) throw incompletePage();
}

/** A page beyond the end is answered with the last one. */
export function readAndroidReaderCommentPage(
  answer: unknown,
  postId: string,
  asked: number,
  pageSize: number,
) {
  // The result is not used: comments are compared with postId just as the caller passed it.
  nativeEntityId(postId);
  checkPageRequest(asked, pageSize);
  return is
    .record({
      total: is.integer(0),
      page: is.integer(1),
      pageSize: is.equal(pageSize),
      pageCount: is.integer(1),
      items: is.list(commentOn(postId)).where(areInOrder),
    })
    .where((read) => followsPolicy(read, asked, pageSize, 'clamp'))
    .require(answer, incompletePage);
}
