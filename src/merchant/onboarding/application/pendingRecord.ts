/*
 * Keeps a note in storage of the write under way, and puts plain refusals into words. A note that
 * cannot be read or recognised is reported and left in place, since dropping it would hide a write
 * whose outcome is unknown.
 */
import { isAttemptId } from '../../../core/ids';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { parseJsonRecord } from '../../../core/json';
import { fieldsOf, isBeingScanned } from '../../../core/request/apiError';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { merchantRecordKey, ownerFields, type MerchantScope } from '../../merchantScope';
import { demand } from './fieldRules';

export const WRITE_ACTIONS = ['profile', 'save', 'submit', 'supplement', 'sync'] as const;
export type MerchantWriteAction = (typeof WRITE_ACTIONS)[number];

/**
 * Built anew for each scope, so the owner fields are part of the shape that a stored note must
 * match.
 */
const recordOf = (scope: MerchantScope) =>
  is.exact({
    version: is.equal(1),
    ...ownerFields(scope),
    action: is.oneOf(WRITE_ACTIONS),
    key: isAttemptId,
    applicationNo: is.nullable(is.string),
    revision: is.nullable(is.integer()),
  });

/** Says which write is under way, and nothing of what it carries. One that stays bars all further writes. */
export type MerchantApplicationPendingRecord = Checked<typeof recordOf>;

export type PendingWrite = Pick<
  MerchantApplicationPendingRecord,
  'action' | 'key' | 'applicationNo' | 'revision'
>;

export function createPendingRecord(storage: TextStorage, scope: MerchantScope) {
  const { origin, accountId, communityId, scopeText } = scope;
  const stored = createJournalRecord({
    storage,
    key: merchantRecordKey('merchant-pending.v1.', scopeText),
    unsaved: null,
  });

  return {
    async readPending(): Promise<MerchantApplicationPendingRecord | null> {
      // A failed read becomes undefined, so that it cannot pass for null, which means that nothing
      // is stored and no write is pending.
      const text = await stored.read().catch(() => undefined);
      if (text === null) return null;
      const parsed = parseJsonRecord(text);
      demand(parsed, '原办理记录无法读取，已保留原数据；请联系支持人员核对');
      const record = recordOf(scope).read(parsed);
      demand(record, '原办理记录无法确认，已保留；请联系支持人员核对');
      return record;
    },

    async write({ action, key, applicationNo, revision }: PendingWrite): Promise<void> {
      // Checked before storing, because readPending would refuse a note whose key is no attempt
      // id.
      demand(isAttemptId(key), '本次请求编号未就绪，请稍后再试');
      await stored.write(
        JSON.stringify({ version: 1, origin, accountId, communityId, action, key, applicationNo, revision }),
      );
    },

    remove: stored.remove,
  };
}

export const UNCONFIRMED = '办理结果尚未确认，请查询原申请；不会自动重提或创建新申请';

/** The sentence for a write that the server has plainly refused; null where its outcome is open. */
export function plainRefusalOf(failure: unknown): string | null {
  // Asked before the status, so that materials still being scanned get their own sentence.
  if (isBeingScanned(failure)) return '材料仍在安全检查中，请保留当前输入，稍后手动保存；不会自动重复提交';
  const { status } = fieldsOf(failure);
  if (status === 409) return '申请状态已变化，本次未完成；请重新读取后核对';
  if (status === 400 || status === 403 || status === 422)
    return '本次办理被拒绝，请核对资料、权限和检查清单后重试';
  // Any other status, such as 500, and a failure without one leave open whether the write took
  // effect.
  return null;
}
