import { type ReactElement, useState } from 'react';

import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { Button, Empty, Field, Notice, RecordCard, Screen, SpacedButton } from '../../ui/widgets';
import { auditActionGroupLabels, auditActionLabels, auditFilterLabel } from './auditLabels';
import { type LogReader, useLogPages } from './useLogPages';

const ACCOUNT_ID = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

const auditFilters = () =>
  Object.entries({ '': '全部操作', ...auditActionGroupLabels, ...auditActionLabels });

export function ReportList({ top, ...reader }: LogReader & { top: ReactElement }) {
  const { focused } = useIOSRouteFocus();
  const [filter, setFilter] = useState('');
  const [typed, setTyped] = useState('');
  const [isMistyped, setMistyped] = useState(false);
  const [menuOpen, setMenuOpen] = useState(false);
  const { list, refusal, isCurrent } = useLogPages(reader, filter, focused);
  const { loading, error, refreshError, moreError } = list;
  const records = focused && !refusal ? list.visibleItems : [];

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
      {reader.mode === 'members' ? (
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
      {(refusal || refreshError) !== '' && <Notice danger>{refusal || refreshError}</Notice>}
      <SpacedButton title="刷新日志" variant="light" onPress={list.refresh} />
      {!loading && !error && !refusal && list.items.length === 0 && <Empty>暂无日志记录</Empty>}
      {records.map(({ id, action, actor, time, target, risk, details }) => (
        <RecordCard
          key={id}
          title={action}
          lines={[`${actor} · ${time}`, target && `对象：${target} · 风险：${risk}`, details]}
        />
      ))}
      {!refusal && moreError !== '' && <Notice danger>{moreError}</Notice>}
      {list.hasMore && !refusal && (
        <Button title="加载更多日志" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
    </Screen>
  );
}
