/*
 * Turns the snapshots before and after an audited action into labelled pairs of texts. `FIELDS`
 * settles which fields may appear, in what order and by which rule each value is worded, while
 * `shown` deals with missing values before a rule is called. A rule takes `unknown` and answers an
 * unexpected value with a placeholder text, so one odd field doesn't spoil the rest of the entry.
 */
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { labelFor, UNKNOWN_STATUS } from '../../core/labels';
import { is } from '../../core/shape';

export interface AuditChange {
  label: string;
  before: string;
  after: string;
}

type Rule = (value: unknown) => string;

/**
 * Used for a missing, null or empty value and also for an empty list.
 */
const UNSET = '未设置';
const UNKNOWN_PERMISSION = '权限待确认';

export const ROLE_LABELS = {
  owner: '社群主',
  admin: '管理员',
  member: '成员',
  creator: '讲师',
  promoter: '推广员',
};

const STATUSES = {
  active: '有效',
  inactive: '未启用',
  pending_review: '待审核',
  approved: '审核通过',
  rejected: '审核未通过',
  disabled: '已停用',
  left: '已退出',
  blacklisted: '已列入黑名单',
  suspended: '已暂停',
};

const POSTING_POLICIES = {
  all_members: '所有成员',
  owner_admin: '社群主和管理员',
  managers_only: '仅管理员',
  admins_only: '仅管理员',
};

const CAPABILITIES = {
  'content.publish': '内容发布',
  'content.manage': '内容管理',
  'activity.create': '发布活动',
  'activity.manage': '活动管理',
  'course.create': '发布课程',
  'course.manage': '课程管理',
  'members.manage': '成员管理',
  'finance.manage': '财务管理',
  'growth.manage': '推广管理',
  'data.export': '导出资料',
  'notice.publish': '发布通知',
  'plaza.submit': '投稿广场',
  'community.settings.manage': '社群设置',
};

/**
 * Switch names for the object form of `permissions`. The list form uses the dotted names in
 * `CAPABILITIES` instead.
 */
const FLAGS = {
  memberManage: '成员管理',
  contentManage: '内容管理',
  contentPublish: '内容发布',
  activityManage: '活动管理',
  activityPublish: '发布活动',
  courseManage: '课程管理',
  coursePublish: '发布课程',
  financeManage: '财务管理',
  growthManage: '推广管理',
  dataExport: '导出资料',
  noticePublish: '发布通知',
  plazaPublish: '投稿广场',
};

const joined = (texts: string[]) => (texts.length > 0 ? texts.join('、') : UNSET);

const text: Rule = (value) => (typeof value === 'string' ? value : '内容待确认');
const count: Rule = (value) => (isSafeInteger(value, 0) ? String(value) : '数值待确认');

const yesOrNo: Rule = (value) => {
  if (typeof value !== 'boolean') return UNKNOWN_STATUS;
  return value ? '是' : '否';
};

/**
 * The list is read whole or not at all: `['共读', 1]` gives the placeholder, not the one good name.
 */
const columns: Rule = (value) => {
  const names = is.list(is.string).read(value);
  return names ? joined(names) : '栏目详情待确认';
};

/**
 * A snapshot may hold a list or an object of switches. The list `['data.export', 'x']` becomes
 * `导出资料、权限待确认`, so an unknown entry is still counted without showing its raw name.
 */
const permissions: Rule = (value) => {
  if (Array.isArray(value))
    return joined(value.map((one) => labelFor(CAPABILITIES, one, UNKNOWN_PERMISSION)));
  if (!isRecord(value)) return UNKNOWN_PERMISSION;
  // The order comes from `FLAGS`, not from the snapshot, and a flag without a boolean is dropped.
  // `{ dataExport: false, memberManage: true, contentManage: 'x' }` gives `成员管理：开启；导出资料：关闭`.
  const switches = Object.entries(FLAGS)
    .filter(([flag]) => typeof value[flag] === 'boolean')
    .map(([flag, label]) => `${label}：${value[flag] ? '开启' : '关闭'}`);
  return switches.join('；') || '暂无可展示的字段';
};

/**
 * Row order is display order. A new row makes its field readable to whoever sees the audit, and
 * needs a label of its own, because the card uses labels as keys.
 */
const FIELDS: [field: string, label: string, rule: Rule][] = [
  ['name', '社群名称', text],
  ['description', '社群介绍', text],
  ['joinFeeMinor', '加入费用（分）', count],
  ['membershipDays', '成员有效期（天）', count],
  ['joinAgreement', '加入协议', text],
  ['contentColumns', '内容栏目', columns],
  ['postingPolicy', '发布范围', (value) => labelFor(POSTING_POLICIES, value)],
  ['role', '身份角色', (value) => labelFor(ROLE_LABELS, value)],
  ['customRoleLabel', '自定义标签', text],
  ['status', '状态', (value) => labelFor(STATUSES, value)],
  ['rowCount', '记录数量', count],
  ['includesPhone', '包含手机号', yesOrNo],
  ['includesOpenId', '包含小程序账户信息', yesOrNo],
  ['automaticRefund', '自动退款', yesOrNo],
  ['permissions', '个人权限', permissions],
];

/**
 * False and 0 don't count as missing: `includesPhone: false` reaches its rule and shows `否`.
 */
const shown = (value: unknown, rule: Rule) =>
  value === undefined || value === null || value === '' ? UNSET : rule(value);

/** Only known fields are listed: a snapshot may hold what an owner isn't meant to read. */
export const auditChanges = (before: JsonRecord, after: JsonRecord): AuditChange[] =>
  FIELDS.filter(([field]) => Object.hasOwn(before, field) || Object.hasOwn(after, field)).map(
    ([field, label, rule]) => ({
      label,
      before: shown(before[field], rule),
      after: shown(after[field], rule),
    }),
  );
