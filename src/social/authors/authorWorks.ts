import { isUuidText } from '../../core/ids';
import { isKeyOf, isRecord, isSafeInteger, recordOf } from '../../core/json';
import { pagesOf } from '../../core/paging/checkedPage';
import { type PlazaSubjectType, plazaTypeLabels } from '../plaza/plazaItem';

export const authorWorkFilters = [
  { value: 'all', label: '全部' },
  { value: 'post', label: '图文' },
  { value: 'activity', label: '活动' },
  { value: 'course', label: '课程' },
] as const;

export type AuthorWorkFilter = 'all' | PlazaSubjectType;

export const authorWorkLabel = (filter: AuthorWorkFilter): string =>
  authorWorkFilters.find(({ value }) => value === filter)?.label ?? '';

export interface AuthorWork {
  submissionId: string;
  subjectId: string;
  subjectType: PlazaSubjectType;
  title: string;
  excerpt: string;
  publisher: { userId: string; nickname: string };
  community: { id: string; name: string };
  coverUrl: string | null;
  /** Not checked here. */
  badges?: unknown;
}

export interface AuthorWorksPage {
  items: AuthorWork[];
  total: number;
  /** The last one, when the page asked for lies behind it. */
  page: number;
  pageSize: number;
  pageCount: number;
}

/** A page of what the author has published for everyone. One work that isn't theirs spoils the whole page. */
export function checkedAuthorWorks(
  reply: unknown,
  authorId: string,
  filter: AuthorWorkFilter,
  requestedPage: number,
): AuthorWorksPage {
  const page = readPage(reply, authorId, filter, requestedPage);
  if (!page) throw new Error('作品数据未能正确读取，请重试');
  return page;
}

function readPage(reply: unknown, authorId: string, filter: AuthorWorkFilter, requestedPage: number) {
  if (!isRecord(reply) || !Array.isArray(reply.items)) return null;
  const { total, page, pageSize, pageCount } = reply;
  const isAboutThis =
    reply.contractVersion === 'author-public-works-v1' &&
    reply.visibility === 'approved_public' &&
    reply.authorId === authorId &&
    reply.subjectType === filter;
  if (!isAboutThis || !isSafeInteger(total, 0) || !isSafeInteger(pageSize, 1, 50)) return null;
  if (pageCount !== pagesOf(total, pageSize) || page !== Math.min(requestedPage, pageCount)) return null;
  if (reply.items.length > Math.min(pageSize, total)) return null;

  const items = reply.items.map((item) => readWork(item, authorId, filter)).filter((item) => item !== null);
  const isWhole = new Set(items.map(({ submissionId }) => submissionId)).size === reply.items.length;
  return isWhole ? { items, total, page, pageSize, pageCount } : null;
}

function readWork(value: unknown, authorId: string, filter: AuthorWorkFilter): AuthorWork | null {
  const work = recordOf(value);
  const { submissionId, subjectId, subjectType, title, excerpt, coverUrl } = work;
  const { userId, nickname } = recordOf(work.publisher);
  const { id, name } = recordOf(work.community);
  if (!isKeyOf(plazaTypeLabels, subjectType) || (filter !== 'all' && subjectType !== filter)) return null;
  if (!isUuidText(submissionId) || !isUuidText(subjectId) || !isUuidText(id) || userId !== authorId)
    return null;
  if (typeof title !== 'string' || typeof excerpt !== 'string') return null;
  if (typeof nickname !== 'string' || typeof name !== 'string') return null;
  return {
    submissionId,
    subjectId,
    subjectType,
    title,
    excerpt,
    publisher: { userId: authorId, nickname },
    community: { id, name },
    coverUrl: typeof coverUrl === 'string' ? coverUrl : null,
    badges: work.badges,
  };
}
