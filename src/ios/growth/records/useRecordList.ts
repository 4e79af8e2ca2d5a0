/*
 * Joins a records path to the shared paging: each page is requested with the viewer's token and
 * handed to the caller's parser. The list is keyed by account and path, so neither can share a key
 * with another.
 */
import { ensure } from '../../../core/ensure';
import { financialRequest } from '../../../core/finance/financialRequest';
import { withPageParams } from '../../../core/paging/pages';
import { usePagedList } from '../../../core/paging/usePagedList';
import type { RecordPage } from '../../recordPage';

export interface RecordViewer {
  token: string;
  accountId: string;
  paused: boolean;
}

/** The records under a path, ten at a time. */
export function useRecordList<Row extends { id: string }>(
  { token, accountId, paused }: RecordViewer,
  path: string,
  parse: (reply: unknown, page: number, pageSize: number) => RecordPage<Row>,
) {
  return usePagedList<Row>({
    scopeKey: `${accountId}:${path}`,
    paused,
    replaceOnRefresh: true,
    identify: ({ id }) => id,
    async loadPage(page, pageSize, signal) {
      // Thrown inside the load, this rejects the page instead of breaking the render.
      ensure(token && accountId, '请登录后查看本人历史记录');
      const reply = await financialRequest({ token }, withPageParams(path, page, pageSize), { signal });
      return parse(reply, page, pageSize);
    },
  });
}
