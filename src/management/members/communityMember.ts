import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isKeyOf, isRecord, isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';

export const MEMBER_ROLES = {
  owner: '社群主',
  admin: '管理员',
  member: '成员',
  creator: '内容作者',
  promoter: '推广员',
};
export const MEMBER_STATUSES = { active: '在群', expired: '已到期', left: '已移除', blacklisted: '黑名单' };
export const ASSIGNABLE_ROLES = ['member', 'creator', 'promoter', 'admin'] as const;
export const MAX_LABEL_LENGTH = 32;

export const memberPermissionLabels = {
  contentPublish: '发布图文',
  contentManage: '内容审核',
  activityPublish: '发布活动',
  activityManage: '活动管理',
  coursePublish: '发布课程',
  courseManage: '课程管理',
  noticePublish: '发布通知',
  plazaPublish: '投稿广场',
  memberManage: '成员管理',
  financeManage: '财务管理',
  growthManage: '推广与激励',
  dataExport: '数据导出',
};

export type MemberRole = keyof typeof MEMBER_ROLES;
export type MemberStatus = keyof typeof MEMBER_STATUSES;
export type MemberPermission = keyof typeof memberPermissionLabels;
/** A permission that is missing isn't granted. */
export type PermissionMap = Partial<Record<MemberPermission, boolean>>;

const isPermission = (key: string) => isKeyOf(memberPermissionLabels, key);
export const permissionsIn = (map: PermissionMap | typeof memberPermissionLabels): MemberPermission[] =>
  Object.keys(map).filter(isPermission);

export const isPermissionMap = (value: unknown): value is PermissionMap =>
  isRecord(value) &&
  Object.entries(value).every(([key, granted]) => isPermission(key) && typeof granted === 'boolean');

export const incompleteMember = () => new NonpaymentInputError('成员资料暂不完整，请重新加载');

/** Keeps the order of its keys, since members are compared as JSON text. */
export const permissionMap = is.readBy((value): PermissionMap => {
  if (!isPermissionMap(value)) throw incompleteMember();
  return { ...value };
});

const memberOf = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    userId: is.readBy(nativeEntityId),
    nickname: is.string,
    userNumericId: is.readBy((value) => (isSafeInteger(value, 1) ? value : undefined)),
    phoneMasked: is.readBy((value) => (textOf(value).includes('*') ? textOf(value) : '未提供')),
    role: is.keyOf(MEMBER_ROLES),
    customRoleLabel: is.nullable(is.text(0, MAX_LABEL_LENGTH)),
    permissions: permissionMap,
    joinedAt: isDateTime,
    expiresAt: is.nullable(isDateTime),
    status: is.keyOf(MEMBER_STATUSES),
  });

export type CommunityMember = Checked<typeof memberOf>;

export const readCommunityMember = (raw: unknown, communityId: string): CommunityMember =>
  memberOf(communityId).require(raw, incompleteMember);

/** A list in which nobody stands twice. */
export const membersOf = (communityId: string, most?: number) =>
  is
    .list(memberOf(communityId), 0, most)
    .where((members) => areDistinct(members.map(({ userId }) => userId)));

export const standingText = ({ role, status }: CommunityMember) =>
  `${MEMBER_ROLES[role]} · ${MEMBER_STATUSES[status]}`;
