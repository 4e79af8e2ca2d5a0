import { Checkbox, ChoiceRow, Field, Notice, RadioGroup, SectionTitle, TextLine } from '../../ui/widgets';
import { ADMIN_PERMISSIONS, isDemotion, type MemberDraft, STATUS_CHOICES } from './change/memberUpdate';
import {
  ASSIGNABLE_ROLES,
  MAX_LABEL_LENGTH,
  MEMBER_ROLES,
  memberPermissionLabels,
  permissionsIn,
} from './communityMember';
import type { OpenProfile } from './useMembers';

interface FieldsProps {
  profile: OpenProfile;
  disabled: boolean;
  edit: (change: Partial<MemberDraft>) => void;
}

export function MemberDraftFields({ profile: { member, draft, owner }, disabled, edit }: FieldsProps) {
  const demotes = isDemotion(member, draft);
  const grantsAll = owner && draft.role === 'admin';
  const roles = ASSIGNABLE_ROLES.map((value) => ({
    value,
    label: MEMBER_ROLES[value],
    disabled: value === 'admin' && !owner,
  }));
  return (
    <>
      <SectionTitle>角色与称谓</SectionTitle>
      <ChoiceRow
        role="button"
        layout="chips"
        choices={roles}
        selected={draft.role}
        disabled={disabled}
        onSelect={(role) => edit({ role })}
      />
      <TextLine kind="hint">选择：{MEMBER_ROLES[draft.role]}</TextLine>
      <Field
        aria-label="成员称谓"
        placeholder="自定义称谓（可留空）"
        maxLength={MAX_LABEL_LENGTH}
        editable={!disabled}
        value={draft.customRoleLabel}
        onChangeText={(customRoleLabel) => edit({ customRoleLabel })}
      />
      {demotes && <Notice>降为非管理员会清空管理权限。</Notice>}

      <SectionTitle>个人权限</SectionTitle>
      {permissionsIn(memberPermissionLabels).map((key) => (
        <Checkbox
          key={key}
          mark="box"
          label={memberPermissionLabels[key]}
          checked={draft.permissions[key] === true}
          disabled={disabled || demotes || (ADMIN_PERMISSIONS.includes(key) && !grantsAll)}
          onChange={(granted) => edit({ permissions: { ...draft.permissions, [key]: granted } })}
        />
      ))}

      <SectionTitle>成员状态</SectionTitle>
      <RadioGroup
        name="成员状态"
        labels={STATUS_CHOICES}
        selected={draft.status}
        disabled={disabled}
        onSelect={(status) => edit({ status })}
      />
      <Notice>状态调整不会续期、退款或删除原订单。</Notice>
    </>
  );
}
