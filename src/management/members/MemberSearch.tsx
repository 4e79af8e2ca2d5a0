import { memo } from 'react';

import { labelFor } from '../../core/labels';
import { useSteadyCallback } from '../../navigation/useSteadyCallback';
import { Button, ChoiceRow, choicesOf, Field, TextLine } from '../../ui/widgets';
import { MEMBER_ROLES, MEMBER_STATUSES } from './communityMember';
import type { MemberFilters } from './memberQuery';
import type { Members } from './useMembers';

const withAll = <Value extends string>(all: string, labels: Record<Value, string>) => [
  { value: undefined, label: all },
  ...choicesOf(labels),
];

export function MemberSearch({ members: { filters, busy, filter, search } }: { members: Members }) {
  const onChange = useSteadyCallback(filter);
  return (
    <>
      <Field
        aria-label="搜索成员"
        style={{ marginTop: 12 }}
        placeholder="搜索昵称、编号或手机号"
        maxLength={100}
        editable={!busy}
        value={filters.q ?? ''}
        onChangeText={(q) => filter({ q })}
      />
      <FilterChips role={filters.role} status={filters.status} disabled={busy} onChange={onChange} />
      <Button title="查询成员" disabled={busy} onPress={() => void search()} />
    </>
  );
}

interface ChipsProps extends Omit<MemberFilters, 'q'> {
  disabled: boolean;
  onChange: (change: MemberFilters) => void;
}

const FilterChips = memo(function FilterChips({ role, status, disabled, onChange }: ChipsProps) {
  const chips = { layout: 'chips', role: 'button', disabled } as const;
  return (
    <>
      <ChoiceRow
        {...chips}
        choices={withAll('全部身份', MEMBER_ROLES)}
        selected={role}
        onSelect={(chosen) => onChange({ role: chosen })}
      />
      <TextLine kind="hint">身份筛选：{labelFor(MEMBER_ROLES, role, '全部')}</TextLine>
      <ChoiceRow
        {...chips}
        choices={withAll('全部状态', MEMBER_STATUSES)}
        selected={status}
        onSelect={(chosen) => onChange({ status: chosen })}
      />
      <TextLine kind="hint">状态筛选：{labelFor(MEMBER_STATUSES, status, '全部')}</TextLine>
    </>
  );
});
