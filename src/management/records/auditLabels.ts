import { isDateTime, shortDateTime } from '../../core/dateTime';
import { isKeyOf, isRecord, isSafeInteger } from '../../core/json';
import { labelFor } from '../../core/labels';
import { isFilledText } from '../../core/text';

export const auditActionLabels = {
  'post.draft.create': '创建内容草稿',
  'community.settings.updated': '更新社群资料与经营设置',
  'community.member.updated': '调整成员身份或个人权限',
  'community.members.exported': '导出成员敏感资料',
  'community.membership.joined': '成员加入社群',
  'community.membership.left': '成员退出社群',
  'community.membership.paid_granted': '付费加入或续期',
  'community.membership.paid_granted_restricted': '付费成功但访问仍受限制',
  'community.membership.paid_revoked': '撤销付费成员权益',
  'community.membership.redemption_granted': '兑换码授予社群权益',
  'community.notice.published': '发布社群通知',
  'community.plan.activated': '启用社群版本',
  'community.plan.refund_reverted': '退款后恢复原社群版本',
  'community.dissolved': '解散并归档社群',
  'community.join_application.submitted': '提交入群申请',
  'community.join_application.approved': '通过入群申请',
  'community.join_application.rejected': '拒绝入群申请',
};

export const auditActionGroupLabels = {
  'community.settings': '资料设置',
  'community.member': '成员权限',
  'community.membership': '成员关系',
  'community.notice': '社群通知',
  'community.plan': '版本资源',
};

const TARGET_TYPES = {
  activity: '活动',
  community: '社群',
  community_member_export: '社群成员资料',
  course: '课程',
  member: '成员',
  notice: '社群通知',
  plan: '社群版本',
  post: '社群内容',
  user: '成员',
};

export const auditActionLabel = (action: unknown): string => labelFor(auditActionLabels, action, '其他操作');

export const auditFilterLabel = (value: unknown): string =>
  labelFor(auditActionGroupLabels, value, auditActionLabel(value));

export const auditTargetTypeLabel = (value: unknown): string => labelFor(TARGET_TYPES, value, '相关内容');

export function auditRiskLabel(action: unknown): string {
  if (!isFilledText(action) || action.length > 160) return '暂未分类';
  if (/export|dissolv|blacklist|payout|settlement/i.test(action)) return '高风险';
  return /settings|member\.updated|plan|refund/i.test(action) ? '需关注' : '普通';
}

/** A value that doesn't fit its format gives the empty text. */
type Format = (value: unknown) => string;
type SnapshotField = [field: string, label: string, format: Format];

// oxlint-disable-next-line no-control-regex
const CONTROL = /[\0-\x08\v\f\x0e-\x1f]/;
const ROLES = { owner: '社群主', admin: '管理员', member: '成员' };
const STATUSES = {
  active: '有效',
  blacklisted: '已拉黑',
  left: '已退出',
  expired: '已到期',
  unchanged: '未改变',
};

const text: Format = (value) =>
  isFilledText(value) && value.length <= 500 && !CONTROL.test(value) ? value : '';
const count: Format = (value) => (isSafeInteger(value, 0) ? String(value) : '');
const date: Format = (value) => (isDateTime(value) ? shortDateTime(value) : '');

const TERM: SnapshotField[] = [
  ['joinedAt', '加入时间', date],
  ['expiresAt', '到期时间', date],
];

const SNAPSHOT_FIELDS = {
  'community.settings.updated': [
    ['name', '社群名称', text],
    ['description', '社群介绍', text],
    ['membershipDays', '成员有效期（天）', count],
  ],
  'community.member.updated': [
    ['role', '身份角色', (value) => labelFor(ROLES, value, '')],
    ['status', '成员状态', (value) => labelFor(STATUSES, value, '')],
  ],
  'community.members.exported': [['rowCount', '导出记录数', count]],
  'community.membership.joined': TERM,
  'community.membership.left': TERM,
  'community.membership.paid_granted': TERM,
  'community.membership.paid_granted_restricted': TERM,
  'community.membership.paid_revoked': TERM,
  'community.membership.redemption_granted': TERM,
  'community.notice.published': [
    ['title', '通知标题', text],
    ['recipientCount', '接收人数', count],
    ['publishedAt', '发布时间', date],
  ],
} satisfies Record<string, SnapshotField[]>;

/** One line for each field that may be shown of this action. */
export function auditSnapshot(snapshot: unknown, action: unknown): string {
  if (!isRecord(snapshot) || !isKeyOf(SNAPSHOT_FIELDS, action)) return '';
  const fields: SnapshotField[] = SNAPSHOT_FIELDS[action];
  return fields
    .flatMap(([field, label, format]) => {
      const shown = Object.hasOwn(snapshot, field) ? format(snapshot[field]) : '';
      return shown ? [`${label}：${shown}`] : [];
    })
    .join('\n');
}
