/*
 * Turns the reply for one page of posts or comments into checked rows, or throws. The page's own
 * numbers are checked first, then each entry is read by the rules of its kind, and last the ids
 * are compared with each other. One bad entry fails the whole page, so a caller never gets part of
 * one.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { recordOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { itemCountOf, pagesOf } from '../../core/paging/checkedPage';
import { is } from '../../core/shape';
import {
  CONTENT_STATUS_LABELS,
  type ManagedContentItem,
  type ManagedContentKind,
  type ManagedContentQuery,
} from '../../management/content/managedContentPage';

/** Of a paid post, the body is only what everyone may read. */
export interface ManagedContentRow extends ManagedContentItem {
  /** A post's own id, or that of a comment's post. */
  postId: string;
  paid: boolean;
}

export const managedContentStatus = (status: string) => labelFor(CONTENT_STATUS_LABELS, status, '状态待核对');

export const validId = is.matching(/^[A-Za-z0-9_-]{1,160}$/);

/**
 * A status outside the list of its kind fails the row, such as 'draft' on a comment.
 */
export const STATUSES_OF = {
  posts: ['published', 'draft', 'hidden', 'deleted'],
  comments: ['active', 'hidden', 'deleted'],
} as const satisfies Record<ManagedContentKind, readonly string[]>;

const unverified = () => new Error('内容记录的归属或状态无法核对');

function readRow(entry: unknown, { kind, communityId }: ManagedContentQuery): ManagedContentRow {
  const sent = recordOf(entry);
  const isPost = kind === 'posts';
  if (isPost && sent.communityId !== communityId) throw unverified();
  // Spread after the sent fields, these win over them. A post's postId becomes its own id; a
  // comment takes its post's title and is neither featured nor paid, while its postId stays the
  // one that was sent.
  const ofKind = isPost
    ? { postId: sent.id, paid: Boolean(sent.paidContent) }
    : { title: sent.postTitle, featured: false, paid: false };
  return is
    .record({
      id: validId,
      postId: validId,
      title: is.string,
      body: is.text(0, 100_000),
      author: is.readBy(
        (author) => is.record({ id: validId, nickname: is.string }).require(author, unverified).nickname,
      ),
      status: is.oneOf(STATUSES_OF[kind]),
      createdAt: isDateTime,
      pinned: is.boolean,
      featured: is.boolean,
      paid: is.boolean,
    })
    .require({ ...sent, ...ofKind }, unverified);
}

/** A page must be exactly as full as its total says; one behind the end is empty. */
export function readManagedRows(reply: unknown, query: ManagedContentQuery) {
  const { page, pageSize } = query;
  // With a total of 45 and 20 to a page, page 3 must hold 5 items and page 4 none.
  const { items, ...counts } = is
    .record({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      pageCount: is.integer(),
      items: is.list(is.readBy(recordOf)),
    })
    .where(
      ({ total, pageCount, items: { length } }) =>
        pageCount === pagesOf(total, pageSize) && length === itemCountOf({ page, pageSize, total }),
    )
    .require(reply, () => new Error('内容分页尚未完整，请重新读取'));
  const rows = items.map((entry) => readRow(entry, query));
  // This finds a repeated id within one page only; loadPage in createContentPages compares ids
  // across pages.
  if (!haveDistinctIds(rows)) throw unverified();
  return { ...counts, items: rows };
}
