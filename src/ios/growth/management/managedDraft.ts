import { fault } from '../../../core/ensure';
import { oneAtATime } from '../../../core/journal/exclusive';
import { isRecord, isTextRecord } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { type Checked, is } from '../../../core/shape';
import type { DraftClient, DraftFields } from '../createDraftForm';

/** Plans are compared as JSON texts, so every plan is built with its keys in this order. */
const plan = is.record({
  kind: is.oneOf(['batch', 'disable', 'review']),
  path: is.string,
  method: is.oneOf(['POST', 'PATCH']),
  body: isRecord,
  /** The record that the write acts on; null for a creation. */
  originalId: is.nullable(is.string),
  /** What the record must show afterwards. */
  expected: isRecord,
  summary: is.string,
});
export type ManagedPlan = Checked<typeof plan>;

export const managedDraftOf = (accountId: string, scope: string) =>
  is.record({
    version: is.equal(1),
    accountId: is.equal(accountId),
    scope: is.equal(scope),
    fields: isTextRecord,
    plan: is.readBy(plan.read),
    pending: is.boolean,
    receiptId: is.readBy(is.string.read),
  });
export type ManagedDraft = Checked<typeof managedDraftOf>;

export interface ManagedClient extends DraftClient<ManagedPlan, unknown> {
  read: () => Promise<ManagedDraft | null>;
}

/** What both engines need. */
export interface ManagedPorts {
  accountId: string;
  scope: string;
  current: () => boolean;
  enabled: () => boolean;
  request: Send;
  authorize: () => Promise<unknown>;
  prepare: (fields: DraftFields) => Promise<ManagedPlan>;
}

export const SCOPE_CHANGED = '当前账号或社群已变化';
export const NOT_OPEN = '此操作尚未开放，草稿仍会保留';
export const STILL_PENDING = '原操作尚待核对，不能再次提交';
export const PREVIEW_FIRST = '请先预览并确认操作';
export const PLAN_CHANGED = '内容或权限已变化，请重新预览';
export const NO_RECEIPT = '原操作尚无唯一回执，请保留草稿并核对记录，不要重复提交';
export const UNCONFIRMED = '原操作结果尚未确认，草稿已保留，请稍后查询';
export const UNREAD = '原记录尚未正确读取';

/** One operation under these names in the whole app; a second one is refused at once. */
export const oneManagedWrite = (names: string[], check: () => void) =>
  oneAtATime(
    { space: 'managed write', key: JSON.stringify(names) },
    check,
    fault('操作正在处理，请勿重复提交'),
  );
