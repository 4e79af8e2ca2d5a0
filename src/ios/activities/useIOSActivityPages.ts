import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { ensure } from '../../core/ensure';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { operationRequests } from '../operationRequests';
import { createPageMemory, type PageReader } from './activityPages';
import { activityPath } from './managedActivity';

interface ActivityPages<Row> {
  token: string;
  accountId: string;
  activityId: string;
  kind: 'registrations' | 'changes';
  parse: PageReader<Row>;
}

/** A list below one activity. It's read anew at every return to the app or to the route. */
export function useIOSActivityPages<Row extends { id: string }>(pages: ActivityPages<Row>) {
  const { token, accountId, activityId, kind, parse } = pages;
  const lease = useLease([token, accountId, activityId, kind], { active: useIOSRouteFocus().focused });
  const remember = useScoped([lease], createPageMemory);
  return usePagedList<Row>({
    scopeKey: String(useOpaqueRenderKey(lease)),
    identify: ({ id }) => id,
    paused: !lease.active,
    replaceOnRefresh: 'atReply',
    pagePolicy: 'exact',
    async loadPage(page, pageSize, signal) {
      const path = withPageParams(activityPath(activityId, `${kind}/page`), page, pageSize);
      const reply = await operationRequests(pages, signal, lease.isCurrent)(path);
      ensure(!signal.aborted && lease.isCurrent(), '活动列表读取已取消');
      const read = parse(reply, activityId, page, pageSize);
      remember(read);
      return read;
    },
  });
}
