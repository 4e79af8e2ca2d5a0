import { haveDistinctIds } from '../../../core/areDistinct';
import { isDateTime } from '../../../core/dateTime';
import { isSafeInteger } from '../../../core/json';
import { followsPolicy } from '../../../core/paging/checkedPage';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { shutFlag } from '../../../core/release/shutFlag';
import { fieldsOf } from '../../../core/request/apiError';
import { type Checked, is } from '../../../core/shape';

export const readerCommentPagingEnabled = shutFlag('readerCommentPagingEnabled');

export const LAST_COMMENT_PAGE = 100_000;

export class ReaderCommentPageError extends Error {
  constructor() {
    super('评论数据暂时无法确认，请重新加载');
  }
}

const refusal = () => new ReaderCommentPageError();
const identifier = is.text(1, Infinity);

const commentOf = (postId: string) =>
  is
    .record({
      id: identifier,
      postId: is.equal(postId),
      parentCommentId: is.nullable(identifier),
      author: is.record({ id: identifier, nickname: is.string }),
      body: is.string,
      pinned: is.boolean,
      createdAt: isDateTime,
    })
    .where(({ id, parentCommentId }) => parentCommentId !== id);
export type ReaderComment = Checked<typeof commentOf>;

const commentsOf = (postId: string) => is.list(commentOf(postId)).where(haveDistinctIds);

export const parseReaderCommentList = (reply: unknown, postId: string): ReaderComment[] =>
  commentsOf(postId).require(reply, refusal);

/** The server answers a page behind the end with the last one. */
export function parseReaderCommentPage(reply: unknown, postId: string, asked: number, pageSize = PAGE_SIZE) {
  if (!isSafeInteger(asked, 1, LAST_COMMENT_PAGE) || !isSafeInteger(pageSize, 1, 100)) throw refusal();
  return is
    .record({
      items: commentsOf(postId),
      total: is.integer(0),
      page: is.integer(),
      pageSize: is.equal(pageSize),
      pageCount: is.integer(),
    })
    .where((read) => followsPolicy(read, asked, pageSize, 'clamp'))
    .require(reply, refusal);
}

const SENTENCES = new Map<unknown, string>([
  [401, '登录已失效，请重新登录后查看评论'],
  [403, '暂时无权查看这些评论'],
  [404, '内容或评论列表暂不可用'],
  [409, '评论可见范围已变化，请重新加载'],
]);

export function readerCommentError(error: unknown): string {
  if (error instanceof ReaderCommentPageError) return error.message;
  return SENTENCES.get(fieldsOf(error).status) ?? '评论读取失败，请重新加载';
}
