/*
 * Brings drafts kept on the phone back into the form. For a new activity, `readLocal` takes the
 * slots into the state and may fill the form from the author's journal, while `restoreLocal` does
 * so on request from the editable slot. For an existing one, `restoreExistingLocal` also reads the
 * server, because a kept edit may return only to an activity it still fits. Both restores read the
 * slots again after the question and give up if they have changed.
 */
import { ensure } from '../../../../core/ensure';
import { activityEditableRecord, fullActivityEditable } from '../../../publishing/drafts/mainEditableDraft';
import { activityDraftCasEnabled, activityDraftPolicy } from '../conditionalUpdate';
import { holdsCreation } from '../drafts/activityAuthorDraftStorage';
import { assertActivityEditRestore } from '../drafts/activityEditDraftStorage';
import { UNCONFIRMED_CREATION } from './createActivity';
import { isDirty, isRewritable } from './editorState';
import type { EditorOperation, EditorStay } from './editorStay';

const RESTORED = '已恢复本机活动草稿，尚未创建或发布';
const CHANGED = '本机草稿已变化';
const READ_FAILED = { formOpen: false, message: '本机活动草稿读取失败，请重试；不会重复创建' };

async function adoptSlots({ authorSlot, editableSlot, change }: EditorStay): Promise<void> {
  const record = await authorSlot.read();
  // A failed read becomes `undefined`, which differs from the `null` of a slot without a record.
  // The author's journal is still used then, but `editableRead` stays false and the editable slot
  // can't be saved to or discarded.
  const editable = await editableSlot.read().catch(() => undefined);
  change({ authorRecord: record, editableRecord: editable ?? null, editableRead: editable !== undefined });

  // A mere draft fills the form by itself only while the editable slot has never been used.
  if (!record || record.discarded || !(holdsCreation(record) || editable === null)) {
    return void change({ unconfirmed: false, formOpen: true });
  }
  const { draft, pending, resolvedId } = record;
  const found = resolvedId ? '已找到先前创建的活动记录，请重新读取活动确认当前状态；不会再次创建' : RESTORED;
  // A pending creation locks the form as unconfirmed, a resolved one keeps it closed under the
  // found id, and a mere draft opens it. As `cleanDraft` is the same draft, the filled form
  // doesn't count as changed.
  change({
    draft,
    cleanDraft: draft,
    savedId: resolvedId ?? '',
    baseline: null,
    formOpen: !resolvedId,
    unconfirmed: pending !== null,
    message: pending ? UNCONFIRMED_CREATION : found,
  });
}

/** Opens the form of a new activity from what the phone holds. */
export const readLocal = (stay: EditorStay) => stay.onDevice(() => adoptSlots(stay), READ_FAILED);

/** Fails if another form has written the slot since this one read it. */
async function rereadEditable({ editableSlot, state }: EditorStay) {
  const record = await editableSlot.read();
  // Without a record on either side both revisions are `undefined`, which passes.
  ensure(record?.revision === state().editableRecord?.revision, CHANGED);
  return record;
}

export async function restoreLocal(stay: EditorStay): Promise<void> {
  const { state, change, store, context, authorSlot, editableSlot, isCurrent } = stay;
  // A closed form takes no typing, so the slots are read without asking. This is also the way to
  // try again after `READ_FAILED`.
  if (!state().formOpen) return readLocal(stay);
  if (!state().editableRead) return;

  async function restore(): Promise<void> {
    let editableRecord = await rereadEditable(stay);
    const handedOver = await authorSlot.read();
    // A recorded creation takes precedence over the editable draft. The catch is needed here
    // because `READ_FAILED` also closes the form, which the failure passed to `onDevice` below
    // doesn't.
    if (holdsCreation(handedOver)) return adoptSlots(stay).catch(() => void change(READ_FAILED));
    // With no editable record, the author's draft is first copied into that slot, so that it can
    // be saved and discarded there from now on.
    if (!editableRecord && handedOver && !handedOver.discarded) {
      const value = fullActivityEditable(handedOver.draft);
      editableRecord = await editableSlot.save(context.communityId, value, null, isCurrent);
      store.change({ editableRecord });
    }
    // The slot is shared by the account's activity forms, so a draft of another community or
    // another activity gives null here and is left in place.
    const kept = store.ownEditable(editableRecord);
    ensure(kept, CHANGED);
    change({ draft: kept.draft, cleanDraft: kept.draft, message: RESTORED });
  }

  await stay.asked(
    () => stay.onDevice(restore, { message: '本机活动草稿已变化或来自其他表单，原内容仍保留，请重新核对' }),
    isDirty(state())
      ? { title: '恢复本机活动草稿？', message: '将用本机保存的草稿替换当前未保存内容，不会创建或发布。' }
      : undefined,
  );
}

/** Puts a kept edit back into the form, once the right to edit and the activity are proved to be as they were. */
export async function restoreExistingLocal(stay: EditorStay): Promise<void> {
  const { state, store, context, editSlot, editableSlot } = stay;
  const { editRecord: held, editableRecord, savedId } = state();
  const own = store.ownEditable(editableRecord);
  // Once the editable slot has a record, only its own value can be restored, even if it was
  // emptied since. The journal is the source only while there is no such record.
  if (!editSlot || held?.pending || !(editableRecord ? own : held && !held.discarded)) return;

  const restore = async ({ verify, read, change, isCurrent }: EditorOperation) => {
    await rereadEditable(stay);
    const editRecord = await editSlot.read();
    const source = own ? activityEditableRecord(own, context.communityId) : editRecord;
    // A write that is pending by now stops either source. A changed journal revision matters only
    // if the journal itself is the source.
    ensure(source && !editRecord?.pending && (own || editRecord?.revision === held?.revision), CHANGED);
    await verify();
    const fresh = await read(savedId);
    // The draft has to fit the activity as just read, because `fresh` becomes the baseline that
    // the next save is checked against.
    assertActivityEditRestore(source, fresh);
    ensure(activityDraftCasEnabled() ? activityDraftPolicy(fresh).canSave : isRewritable(fresh), CHANGED);
    // A draft from the journal is copied into the editable slot, whose record takes precedence
    // from then on.
    if (!editableRecord) {
      const value = fullActivityEditable(source.draft, fresh);
      store.change({ editableRecord: await editableSlot.save(context.communityId, value, null, isCurrent) });
    }
    change({
      editRecord,
      baseline: fresh,
      draft: source.draft,
      message: '已恢复本机编辑草稿，尚未保存到服务器或发布',
    });
  };

  const message = '草稿与当前活动或权限尚未核对一致，已保留本机内容；请先查看最新资料';
  await stay.asked(() => stay.operate('read', restore, () => ({ message })), {
    title: '恢复本机编辑草稿？',
    message: '先核对当前活动及编辑权限；一致时替换本页内容，不会自动保存或发布。',
  });
}
