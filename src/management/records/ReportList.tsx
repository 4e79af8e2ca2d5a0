import { type ReactElement, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { Button, Empty, Field, Notice, RecordCard, Screen, SpacedButton } from '../../ui/widgets';
import { auditActionGroupLabels, auditActionLabels, auditFilterLabel } from './auditLabels';
import { type LogMode, type LogRecord, readLogPage } from './recordLines';
import { reportPageChanged } from './recordRights';

interface ReportListProps {
  token: string;
  communityId: string;
  mode: LogMode;
  top: ReactElement;
}

const LOGS = {
  members: { path: 'member-events', filterName: 'memberUserId' },
  audit: { path: 'audit', filterName: 'action' },
};

const ACCOUNT_ID = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

const auditFilters = () =>
  Object.entries({ '': '全部操作', ...auditActionGroupLabels, ...auditActionLabels });

export function ReportList({ token, communityId, mode, top }: ReportListProps) {
  const { focused } = useIOSRouteFocus();
  const [filter, setFilter] = useState('');
  const [typed, setTyped] = useState('');
  const [isMistyped, setMistyped] = useState(false);
  const [menuOpen, setMenuOpen] = useState(false);
  const isCurrent = useIOSReadScope(filter, focused);

  const list = usePagedList<LogRecord>({
    scopeKey: filter,
    identify: ({ id }) => id,
    paused: !focused,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      const { path, filterName } = LOGS[mode];
      const query = filter ? `?${filterName}=${encodeURIComponent(filter)}` : '';
      const log = `/communities/${encodeURIComponent(communityId)}/${path}${query}`;
      const reply = await apiRequest(withPageParams(log, page, pageSize), { signal }, token);
      if (!isCurrent() || signal.aborted) throw reportPageChanged();
      return readLogPage(reply, mode);
    },
  });
  const { loading, error } = list;
  const records = focused ? list.visibleItems : [];

  function applyMember(): void {
    const member = typed.trim();
    const fits = member === '' || ACCOUNT_ID.test(member);
    setMistyped(!fits);
    if (fits) setFilter(member);
  }

  function applyAction(action: string): void {
    if (!isCurrent()) return;
    setFilter(action);
    setMenuOpen(false);
  }

  return (
    <Screen virtualized>
      {top}
      {mode === 'members' ? (
        <>
          <Field
            accessibilityLabel="成员账号筛选"
            autoCapitalize="none"
            value={typed}
            onChangeText={setTyped}
          />
          <Button title="应用日志筛选" disabled={!focused} onPress={applyMember} />
        </>
      ) : (
        <>
          <Button
            title={`筛选操作：${filter ? auditFilterLabel(filter) : '全部'}`}
            variant="light"
            onPress={() => isCurrent() && setMenuOpen(!menuOpen)}
          />
          {menuOpen &&
            auditFilters().map(([action, label]) => (
              <Button key={action} title={label} variant="light" onPress={() => applyAction(action)} />
            ))}
          <Notice>操作详情仅展示已确认可公开的业务字段，其余资料不在此页展示。</Notice>
        </>
      )}
      {isMistyped && <Notice>请填写完整的成员账号编号，或留空查看全部</Notice>}
      {loading && <Notice>正在读取日志…</Notice>}
      {error !== '' && <Notice danger>{error}</Notice>}
      <SpacedButton title="刷新日志" variant="light" onPress={list.refresh} />
      {!loading && !error && list.items.length === 0 && <Empty>暂无日志记录</Empty>}
      {records.map(({ id, action, actor, time, target, risk, details }) => (
        <RecordCard
          key={id}
          title={action}
          lines={[`${actor} · ${time}`, target && `对象：${target} · 风险：${risk}`, details]}
        />
      ))}
      {list.hasMore && <Button title="加载更多日志" disabled={list.loadingMore} onPress={list.loadMore} />}
    </Screen>
  );
}
