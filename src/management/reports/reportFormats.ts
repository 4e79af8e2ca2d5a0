/*
 * Holds the audit filters and words the actions and times on history cards. The client accepts
 * only filter values from this list, so a change here also alters what can be requested.
 */
import { isIsoDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';

/** Each filter selects the actions that begin with its value. */
export const communityAuditFilters = [
  { value: '', title: '全部记录' },
  { value: 'community.settings', title: '资料设置' },
  { value: 'community.member', title: '成员权限' },
  { value: 'community.membership', title: '成员关系' },
  { value: 'community.notice', title: '社群通知' },
  { value: 'community.plan', title: '版本资源' },
];

const ACTIONS = {
  'post.draft.create': '创建内容草稿',
  'community.settings.updated': '更新社群资料与经营设置',
  'community.member.updated': '调整成员身份或个人权限',
  'community.members.exported': '导出成员资料',
  'community.membership.joined': '成员加入社群',
  'community.membership.left': '成员退出社群',
  'community.membership.paid_revoked': '撤销付费成员权益',
  'community.membership.redemption_granted': '兑换码授予社群权益',
  'community.notice.published': '发布社群通知',
  'community.plan.activated': '启用社群版本',
  'community.plan.refund_reverted': '退款后恢复原社群版本',
  'community.dissolved': '解散并归档社群',
};

/**
 * An action without an entry still gets a title, the general `其他社群操作`.
 */
export const communityReportAction = (action: unknown): string => labelFor(ACTIONS, action, '其他社群操作');

/** To the minute and in UTC, wherever the phone is. */
export function communityReportDate(value: unknown): string {
  // An unreadable date would make `toISOString` throw, so it is turned away first.
  if (!isIsoDateTime(value)) return '时间待确认';
  // The first 16 characters end at the minute: `2026-03-01T00:05:09.000Z` becomes `2026-03-01
  // 00:05 UTC`.
  return `${new Date(value).toISOString().slice(0, 16).replace('T', ' ')} UTC`;
}
