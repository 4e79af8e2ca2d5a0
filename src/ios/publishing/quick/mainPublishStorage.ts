/*
 * Keeps the quick form's draft and its one pending creation in a device slot that belongs to an
 * address, account, community and kind. Each change goes through one write helper, which checks
 * the caller, hands the stored record to a rule and merges the rule's change under a new revision.
 * Changes to the draft also pass a check that no creation is pending, while the steps of a
 * creation skip it and look at the pending part themselves. Callers pass the revision they last
 * saw.
 */
import { API_URL } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { isUuidText, uuid } from '../../../core/ids';
import { deviceSlot } from '../../deviceSlot';
import type { DraftGuard } from '../drafts/editablePublishDraftStorage';
import { type MainCreationScope, UNCONFIRMED_PUBLICATION } from './mainCreationReplies';
import { isStatusOf } from './mainCreationStatus';
import {
  type MainPublishFields,
  mainPublishFingerprint,
  unreadableDraft,
  validateFields,
} from './mainPublishFields';
import { mainPublishPayload } from './mainPublishPayload';
import { type MainPublishRecord, readMainPublishRecord } from './mainPublishRecord';

/**
 * Text that isn't JSON gets the sentence for an unreadable draft; any other error passes
 * unchanged, so the sentences thrown by rules reach the user.
 */
function failUnparsed(error: unknown): never {
  throw error instanceof SyntaxError ? unreadableDraft() : error;
}

/**
 * The journal of the quick form, for one community and kind. A creation goes: `begin`, its one request, `receipt`,
 * perhaps `stagePlaza`, `resolve`. Until then nothing else changes the record, and after `conflict` nothing does.
 */
export function mainPublishStorage({ api = API_URL, ...scope }: MainCreationScope & { api?: string }) {
  // Only these four names go into the owner, because it is spread into a new record and every read
  // compares the record with it.
  const { accountId, communityId, kind } = scope;
  const owner = { api, accountId, communityId, kind };
  const slot = deviceSlot({
    parts: ['ztv_main_draft_v1', api, accountId, communityId, kind],
    maxLength: 140_000,
    readRecord: (stored) => readMainPublishRecord(stored, owner),
    sentences: {
      unavailable: '本机草稿暂不可用，请稍后重试',
      unreadable: unreadableDraft().message,
      changed: '本机草稿已变化，请重新读取后确认',
      tooLarge: '草稿较大，暂时无法保存在本机，请减少内容后重试',
    },
  });

  // A rule returns only what changes. An expected revision of null means the caller saw no record,
  // and goes to the slot as 0.
  const write = <Change extends Partial<MainPublishRecord>>(
    [expectedRevision, isCurrent]: DraftGuard,
    rule: (base: MainPublishRecord) => Change,
  ) =>
    slot
      .write([expectedRevision ?? 0, () => true], (stored, revision) => {
        // A caller who has gone gets another sentence than one whose revision is old.
        ensure(isCurrent(), '页面或账号已变化，本次未提交');
        const savedAt = new Date().toISOString();
        // With nothing stored, an empty record serves as the base, so rules needn't handle a
        // missing one.
        const base: MainPublishRecord = stored ?? {
          version: 1,
          ...owner,
          revision,
          savedAt,
          fields: null,
          pending: null,
          publishedFingerprint: null,
          lastPublishedId: null,
          lastSubjectStatus: null,
        };
        // Above the largest safe integer, adding one can give the same number again, and two
        // writes would no longer differ in revision.
        ensure(Number.isSafeInteger(revision), '本机草稿版本无法确认，请保留原记录');
        // The revision and time come last, so neither the old record nor a rule can override them.
        return { ...base, ...rule(base), revision, savedAt };
      })
      .catch(failUnparsed);

  // The check runs on the stored record inside the write, not on the caller's copy, so a creation
  // begun elsewhere in the meantime also blocks the change.
  const whileSettled: typeof write = (guard, rule) =>
    write(guard, (base) => {
      ensure(!base.pending, '这次提交结果尚待核对，请保留草稿，不要重复发布');
      return rule(base);
    });

  return {
    read: () => slot.read().catch(failUnparsed),

    save: (fields: MainPublishFields, ...guard: DraftGuard) =>
      whileSettled(guard, ({ fullEditor }) => {
        ensure(!fullEditor, '草稿已转入完整表单，请继续编辑原完整草稿');
        return { fields: validateFields(fields) };
      }),

    handoff: (fields: MainPublishFields, ...guard: DraftGuard) =>
      whileSettled(guard, (base) => {
        // A second handoff would replace previousFields with the fields of the first, so it is
        // refused.
        ensure(!base.publishedFingerprint && !base.fullEditor, '已有原记录，请继续原草稿，不要重复创建');
        return { fields: validateFields(fields), fullEditor: { previousFields: base.fields } };
      }),

    // Removes only the fields. The published fingerprint stays, so `begin` still refuses the same
    // content after an erase.
    erase: (...guard: DraftGuard) =>
      whileSettled(guard, ({ fullEditor }) => {
        ensure(!fullEditor, '完整草稿及原输入已保留，不能直接删除此记录');
        return { fields: null };
      }),

    // Dropping the fingerprint is what lets the same content be created again. The explicit
    // undefined is needed to override a fullEditor that the base holds.
    startNew: (...guard: DraftGuard) =>
      whileSettled(guard, () => ({ fields: null, publishedFingerprint: null, fullEditor: undefined })),

    /** The caller sends the `payload` of the pending creation, once, under its `creationRequestKey`. */
    begin: (given: MainPublishFields, ...guard: DraftGuard) =>
      whileSettled(guard, ({ fullEditor, publishedFingerprint }) => {
        ensure(!fullEditor, '请在完整表单继续原草稿，不要从简表重复发布');
        const fields = validateFields(given);
        ensure(publishedFingerprint !== mainPublishFingerprint(fields), '这份内容已有创建记录，请先新建草稿');
        // The key is stored in the same write as the pending creation, before any request, so that
        // a lost reply can still be looked up by it.
        const creationRequestKey = uuid();
        ensure(isUuidText(creationRequestKey), '无法保存本次发布编号，请稍后重试');
        const payload = { ...mainPublishPayload(kind, fields), creationRequestKey };
        const startedAt = new Date().toISOString();
        const stage = 'create';
        return {
          fields,
          pending: { fields, receiptId: null, stage, startedAt, creationRequestKey, payload },
        };
      }),

    receipt: (receiptId: string, ...guard: DraftGuard) =>
      write(guard, ({ pending }) => {
        // The first receipt compares the id with itself and passes. Later the same id passes
        // again, while another id is refused, so a pending creation can't switch to a different
        // result.
        const isItsOwn = pending && (pending.receiptId ?? receiptId) === receiptId;
        ensure(isUuidText(receiptId) && isItsOwn, UNCONFIRMED_PUBLICATION);
        return { pending: { ...pending, receiptId } };
      }),

    stagePlaza: (...guard: DraftGuard) =>
      write(guard, ({ pending }) => {
        ensure(pending?.receiptId, UNCONFIRMED_PUBLICATION);
        return { pending: { ...pending, stage: 'plaza' } };
      }),

    /** A 409 is written down even if the caller has gone meanwhile. */
    conflict: (expectedRevision: number | null) =>
      write([expectedRevision, () => true], ({ pending }) => {
        ensure(pending, '原创建记录已变化，请保留草稿');
        return { pending: { ...pending, conflict: true } };
      }),

    resolve: (expectedRevision: number | null, isCurrent: () => boolean, lastSubjectStatus = 'published') =>
      write([expectedRevision, isCurrent], ({ pending }) => {
        // Without a receipt there is no id to record as published, and a creation marked with a
        // conflict stays pending.
        ensure(pending?.receiptId && !pending.conflict, UNCONFIRMED_PUBLICATION);
        ensure(isStatusOf(kind, lastSubjectStatus), '创建记录的状态暂时无法确认');
        const { fields, receiptId: lastPublishedId } = pending;
        // The fingerprint comes from the pending fields, so it describes what was sent; `begin`
        // compares new input with it.
        const publishedFingerprint = mainPublishFingerprint(fields);
        return { fields, pending: null, publishedFingerprint, lastPublishedId, lastSubjectStatus };
      }),
  };
}
