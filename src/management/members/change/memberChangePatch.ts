import { isKeyOf, isOneOf, isRecord, type JsonRecord } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  ASSIGNABLE_ROLES,
  isPermissionMap,
  MAX_LABEL_LENGTH,
  memberPermissionLabels,
  type PermissionMap,
  permissionsIn,
} from '../communityMember';

const ROLES = { member: '普通成员', creator: '创作者', promoter: '推广员', admin: '管理员' };
const STATUSES = { active: '恢复正常', left: '移出社群', blacklisted: '加入黑名单' };
const FIELDS = ['role', 'status', 'customRoleLabel', 'permissions'];

/** Only what changes. The empty label clears it. */
export interface MemberChangePatch {
  role?: keyof typeof ROLES;
  status?: keyof typeof STATUSES;
  customRoleLabel?: string;
  permissions?: PermissionMap;
}

export const contractId = is.matching(/^[A-Za-z0-9_-]{1,160}$/);
export const digest = is.matching(/^[0-9a-f]{64}$/);
export const saying = (text: string) => () => new Error(text);

export const requireRecord = (value: unknown): JsonRecord =>
  is.either(isRecord).require(value, saying('返回的资料暂时无法确认，请刷新核对'));

/** The server fingerprints a patch in this order of fields and permissions. */
export function normalizeMemberChangePatch(value: unknown): MemberChangePatch {
  const given = requireRecord(value);
  if (!Object.keys(given).every((key) => FIELDS.includes(key))) throw new Error('请核对成员修改内容');
  const patch: MemberChangePatch = {};
  if ('role' in given) {
    if (!isOneOf(ASSIGNABLE_ROLES, given.role)) throw new Error('请选择有效的成员角色');
    patch.role = given.role;
  }
  if ('status' in given) {
    if (!isKeyOf(STATUSES, given.status)) throw new Error('请选择有效的成员状态');
    patch.status = given.status;
  }
  if ('customRoleLabel' in given) {
    patch.customRoleLabel = is
      .text(0, MAX_LABEL_LENGTH)
      .require(given.customRoleLabel, saying('自定义角色名称最多32字'))
      .trim();
  }
  if ('permissions' in given) {
    const map = is
      .either(isPermissionMap)
      .require(requireRecord(given.permissions), saying('成员权限选项有变化，请重新核对'));
    patch.permissions = Object.fromEntries(
      permissionsIn(map)
        .sort()
        .map((key) => [key, map[key]]),
    );
  }
  if (Object.keys(patch).length === 0) throw new Error('请先选择需要修改的成员信息');
  return patch;
}

/** The text whose SHA-256 is a change's fingerprint. The server writes the same, byte for byte. */
export function memberChangeCanonical(
  communityId: string,
  memberUserId: string,
  expectedVersion: string,
  patch: unknown,
): string {
  if (!contractId.read(communityId) || !contractId.read(memberUserId) || !digest.read(expectedVersion)) {
    throw new Error('原成员信息暂时无法确认');
  }
  return JSON.stringify({
    version: 1,
    communityId,
    memberUserId,
    expectedVersion,
    patch: normalizeMemberChangePatch(patch),
  });
}

function permissionsSummary(map: PermissionMap): string {
  const labels = { ...memberPermissionLabels, noticePublish: '发送通知', financeManage: '财务操作' };
  return permissionsIn(map)
    .map((key) => labels[key] + (map[key] ? '开启' : '关闭'))
    .join('、');
}

export function memberChangeSummary(patch: unknown): string {
  const { role, status, customRoleLabel, permissions } = normalizeMemberChangePatch(patch);
  const parts = [
    role && `角色：${ROLES[role]}`,
    status && `状态：${STATUSES[status]}`,
    customRoleLabel !== undefined && `称谓：${customRoleLabel || '清空'}`,
    permissions && `个人权限：${permissionsSummary(permissions) || '清空'}`,
  ];
  return parts.filter(Boolean).join('；');
}
