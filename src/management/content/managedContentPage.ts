import { haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { UserInputError } from '../../core/messages/inputErrors';
import type { Page } from '../../core/paging/pages';
import { is } from '../../core/shape';

export type ManagedContentKind = 'posts' | 'comments';

export const CONTENT_STATUS_LABELS = {
  active: '正常展示',
  published: '已发布',
  draft: '草稿',
  hidden: '已隐藏',
  deleted: '已删除',
};

export interface ManagedContentItem {
  id: string;
  /** A comment has the title of its post. */
  title: string;
  body: string;
  author: string;
  status: keyof typeof CONTENT_STATUS_LABELS;
  pinned: boolean;
  featured: boolean;
  createdAt: string;
}

export type ManagedContentPage = Page<ManagedContentItem>;

export interface ManagedContentQuery {
  communityId: string;
  kind: ManagedContentKind;
  page: number;
  pageSize: number;
}

export const incompleteContent = () => new UserInputError('内容管理数据暂不完整，请重新加载');

const writing = {
  pinned: is.boolean,
  createdAt: isDateTime,
  id: is.string.where((id) => nativeEntityId(id) === id),
  body: is.string,
  author: is.record({ nickname: is.string }),
};

const post = is.record({
  status: is.oneOf(['draft', 'published', 'hidden', 'deleted']),
  featured: is.boolean,
  ...writing,
  title: is.string,
});

const comment = is.record({
  status: is.oneOf(['active', 'hidden', 'deleted']),
  ...writing,
  postTitle: is.string,
});

function readItem(entry: unknown, { kind, communityId }: ManagedContentQuery): ManagedContentItem {
  if (kind === 'comments') {
    const { postTitle, author, ...fields } = comment.require(entry, incompleteContent);
    return { ...fields, title: postTitle, author: author.nickname, featured: false };
  }
  is.record({ communityId: is.equal(communityId) }).require(entry, incompleteContent);
  const { author, ...fields } = post.require(entry, incompleteContent);
  return { ...fields, author: author.nickname };
}

export function readManagedContentPage(reply: unknown, query: ManagedContentQuery): ManagedContentPage {
  const { page, pageSize } = query;
  const skipped = (page - 1) * pageSize;
  const item = is.readBy((entry) => readItem(entry, query));
  return is
    .record({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      items: is.list(item, 0, pageSize),
    })
    .where(({ items, total }) => total >= skipped + items.length && (items.length > 0 || total <= skipped))
    .where(({ items }) => haveDistinctIds(items))
    .require(reply, incompleteContent);
}
