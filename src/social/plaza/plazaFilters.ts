import { type PlazaSubjectType, plazaTypeLabels } from './plazaItem';

export const plazaFilters = ['all', 'post', 'activity', 'course'] as const;
export type PlazaFilter = 'all' | PlazaSubjectType;

export const FEED_PAGE_SIZE = 20;
export const EMPTY_FEED_TEXT = '这里正在等待第一份通过审核的真实分享。';
export const filterLabels: Record<PlazaFilter, string> = { all: '全部', ...plazaTypeLabels };

export const eachFilter = <T>(value: T): Record<PlazaFilter, T> => ({
  all: value,
  post: value,
  activity: value,
  course: value,
});

export function feedPath(filter: PlazaFilter, page: number): string {
  return `/plaza?page=${page}&pageSize=${FEED_PAGE_SIZE}${filter === 'all' ? '' : `&subjectType=${filter}`}`;
}
