import { areDistinct } from '../../core/areDistinct';
import { isSafeInteger, recordOf } from '../../core/json';
import { followsPolicy } from '../../core/paging/checkedPage';
import { shutFlag } from '../../core/release/shutFlag';
import { type Checked, is } from '../../core/shape';

export const savedPostsEnabled = shutFlag('savedPostsEnabled');
export const savedPostRemovalEnabled = shutFlag('savedPostRemovalEnabled');

const badPage = () => new Error('收藏列表数据未能确认，请重新读取');
const badEntry = () => new Error('收藏内容未能确认，请重新读取');

const savedEntry = is
  .record({
    postId: is.text(1, Infinity),
    /** Null when the post can no longer be shown. */
    post: is.nullable(
      is.record({
        id: is.string,
        title: is.string,
        body: is.string,
        author: is.record({ nickname: is.string }),
      }),
    ),
  })
  .where(({ postId, post }) => post === null || post.id === postId);

export type SavedEntry = Checked<typeof savedEntry>;

function readEntry(entry: unknown): SavedEntry {
  // A list that gives away what must be paid for isn't trusted at all.
  const { protectedBody } = recordOf(recordOf(recordOf(entry).post).paidContent);
  if (protectedBody != null) throw badEntry();
  return savedEntry.require(entry, badEntry);
}

/** A page behind the end has to be answered with the last one. */
export function parseSavedPosts(reply: unknown, page: number, pageSize: number) {
  if (!isSafeInteger(page, 1) || !isSafeInteger(pageSize, 1)) throw badPage();
  const list = is
    .record({
      items: is.list(is.readBy(recordOf)),
      total: is.integer(0),
      page: is.integer(1),
      pageSize: is.equal(pageSize),
      pageCount: is.integer(1),
    })
    .where((read) => followsPolicy(read, page, pageSize, 'clamp'))
    .where(({ items }) => areDistinct(items.map(({ postId }) => postId)))
    .require(reply, badPage);
  return { ...list, items: list.items.map(readEntry) };
}

export const readRemovedSave = (reply: unknown, postId: string) =>
  is.record({ postId: is.equal(postId), saved: is.equal(false) }).require(reply, badEntry);
