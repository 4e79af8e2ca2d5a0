import { isKeyOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { Button, ChoiceRow, Field } from '../../ui/widgets';
import { TextLine } from '../TextLine';
import { MEMBER_ROLES, MEMBER_STATUSES } from './communityMember';
import type { Members } from './useMembers';

function choicesOf<Value extends string>(all: string, labels: Record<Value, string>) {
  const values = Object.keys(labels).filter((value) => isKeyOf(labels, value));
  return [{ value: undefined, label: all }, ...values.map((value) => ({ value, label: labels[value] }))];
}

export function MemberSearch({ members: { filters, busy, filter, search } }: { members: Members }) {
  const chips = { layout: 'chips', role: 'button', disabled: busy } as const;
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
      <ChoiceRow
        {...chips}
        choices={choicesOf('全部身份', MEMBER_ROLES)}
        selected={filters.role}
        onSelect={(role) => filter({ role })}
      />
      <TextLine kind="hint">身份筛选：{labelFor(MEMBER_ROLES, filters.role, '全部')}</TextLine>
      <ChoiceRow
        {...chips}
        choices={choicesOf('全部状态', MEMBER_STATUSES)}
        selected={filters.status}
        onSelect={(status) => filter({ status })}
      />
      <TextLine kind="hint">状态筛选：{labelFor(MEMBER_STATUSES, filters.status, '全部')}</TextLine>
      <Button title="查询成员" disabled={busy} onPress={() => void search()} />
    </>
  );
}
