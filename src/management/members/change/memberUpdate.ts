import { isSameJson } from '../../../core/journal/fingerprints';
import { isRecord } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import {
  ASSIGNABLE_ROLES,
  type CommunityMember,
  incompleteMember,
  MAX_LABEL_LENGTH,
  type MemberPermission,
  memberPermissionLabels,
  type MemberRole,
  permissionMap,
  type PermissionMap,
  permissionsIn,
} from '../communityMember';
import type { MemberChangePatch } from './memberChangePatch';

export const STATUS_CHOICES = {
  unchanged: '保持当前状态',
  active: '解除移除或黑名单',
  left: '移除成员',
  blacklisted: '加入黑名单',
};

/** Only an admin can hold these, and only the owner can grant them. */
export const ADMIN_PERMISSIONS: readonly MemberPermission[] = ['noticePublish', 'plazaPublish'];

export interface MemberDraft {
  role: MemberRole;
  customRoleLabel: string;
  permissions: PermissionMap;
  status: keyof typeof STATUS_CHOICES;
}

/** What a change can alter. Whether a membership has lapsed is no part of it. */
export interface MemberProjection extends Pick<
  CommunityMember,
  'role' | 'customRoleLabel' | 'permissions' | 'expiresAt'
> {
  status: 'member' | 'left' | 'blacklisted';
}

export const ownerUnchangeable = () => new NonpaymentInputError('不能修改社群主的角色、权限或状态');

export const memberDraft = ({ role, customRoleLabel, permissions }: CommunityMember): MemberDraft => ({
  role,
  customRoleLabel: customRoleLabel ?? '',
  permissions: { ...permissions },
  status: 'unchanged',
});

export const isDemotion = (member: { role: MemberRole }, draft: { role: MemberRole }) =>
  member.role === 'admin' && draft.role !== 'admin';

export const canonicalPermissions = (map: PermissionMap): PermissionMap =>
  Object.fromEntries(permissionsIn(memberPermissionLabels).map((key) => [key, map[key] === true]));

export const memberProjection = ({
  role,
  customRoleLabel,
  permissions,
  status,
  expiresAt,
}: CommunityMember): MemberProjection => ({
  role,
  customRoleLabel,
  permissions: canonicalPermissions(permissions),
  status: status === 'active' || status === 'expired' ? 'member' : status,
  expiresAt,
});

const draftShape = is.exact({
  role: is.oneOf(ASSIGNABLE_ROLES),
  customRoleLabel: is.string.where((label) => label.trim().length <= MAX_LABEL_LENGTH),
  status: is.keyOf(STATUS_CHOICES),
  permissions: permissionMap,
});

function allowedDraft(current: CommunityMember, given: unknown, actorIsOwner: boolean) {
  if (!isRecord(given)) throw incompleteMember();
  const roles = [current.role, given.role];
  if (roles.includes('owner')) throw ownerUnchangeable();
  if (!actorIsOwner && roles.includes('admin')) throw new NonpaymentInputError('只有社群主可以调整管理员');
  const draft = draftShape.require(given, incompleteMember);
  if (!roles.includes('admin') && ADMIN_PERMISSIONS.some((key) => draft.permissions[key])) {
    throw new NonpaymentInputError('发布通知和投稿广场只能授权给管理员');
  }
  return draft;
}

/** What to send for a draft, and what the member should look like afterwards. */
export function memberUpdate(current: CommunityMember, given: unknown, actorIsOwner: boolean) {
  const draft = allowedDraft(current, given, actorIsOwner);
  const patch: MemberChangePatch = {};
  const expected = memberProjection(current);

  if (draft.role !== current.role) patch.role = expected.role = draft.role;

  const label = draft.customRoleLabel.trim() || null;
  if (label !== current.customRoleLabel) {
    patch.customRoleLabel = label ?? '';
    expected.customRoleLabel = label;
  }

  // The server itself takes the permissions of an admin who is demoted.
  if (isDemotion(current, draft)) expected.permissions = canonicalPermissions({});
  else if (!isSameJson(canonicalPermissions(draft.permissions), expected.permissions)) {
    if (draft.role !== 'admin') for (const key of ADMIN_PERMISSIONS) delete draft.permissions[key];
    patch.permissions = draft.permissions;
    expected.permissions = canonicalPermissions(draft.permissions);
  }

  if (draft.status !== 'unchanged') patch.status = draft.status;
  if (draft.status === 'active') expected.status = 'member';
  if (draft.status === 'left' || draft.status === 'blacklisted') {
    if (current.status !== 'blacklisted') expected.status = draft.status;
    for (const key of ADMIN_PERMISSIONS) expected.permissions[key] = false;
  }
  return { patch, expected };
}
