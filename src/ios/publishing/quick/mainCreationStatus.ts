/*
 * Lists the statuses an activity or a course can have, with the text shown for each. The keys
 * double as the check for a valid status, so a new entry widens both.
 */
import { isOneOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import type { MainPublishKind } from './mainPublishFields';

const OF_BOTH = {
  draft: '草稿，尚未发布',
  pending_review: '审核中',
  rejected: '审核未通过',
  published: '已发布',
};
const STATUSES = {
  activity: {
    ...OF_BOTH,
    registration_closed: '报名已结束',
    ongoing: '进行中',
    postponed: '已延期',
    cancelled: '已取消',
    completed: '已完成',
  },
  course: {
    ...OF_BOTH,
    delivery_submitted: '已提交交付',
    delivery_review: '交付审核中',
    delivered: '已交付',
    suspended: '已暂停',
    archived: '已归档',
  },
};

export const isStatusOf = (kind: MainPublishKind, status: unknown): status is string =>
  isOneOf(Object.keys(STATUSES[kind]), status);

/**
 * Merging the two lists is harmless, as the keys they share have the same text.
 */
export const mainCreationStatusText = (status: unknown): string =>
  labelFor({ ...STATUSES.activity, ...STATUSES.course }, status, '待核对');
