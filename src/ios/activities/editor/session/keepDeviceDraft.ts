/*
 * Writes the form into the account's editable draft slot on the phone, or empties that slot,
 * without changing anything on the server. Both actions check their conditions first and then work
 * inside `stay.onDevice`, which marks the phone as in use and turns a failure into a message.
 * Discarding always asks, saving only where something else would be replaced. The slot is written
 * against the revision held in the state, so each write puts its new record there at once.
 */
import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import { fullActivityEditable } from '../../../publishing/drafts/mainEditableDraft';
import { holdsCreation } from '../drafts/activityAuthorDraftStorage';
import { type EditorState, isFormLocked } from './editorState';
import type { EditorStay } from './editorStay';

const UNSAVED = { message: '本机活动草稿暂无法保存，内容仍保留在本页；请重新读取核对' };

export const hasOpenWrite = ({ unconfirmed, editRecord, authorRecord }: EditorState): boolean =>
  unconfirmed || Boolean(editRecord?.pending || authorRecord?.pending);

/** An activity that was created inside the editor has no device draft. */
export const mayKeepDraft = (state: EditorState, activityId: string | undefined): boolean =>
  !isFormLocked(state) && state.editableRead && (!state.savedId || Boolean(activityId));

async function requireNoOpenWrite({ editSlot, authorSlot }: EditorStay): Promise<void> {
  // An activity with an edit slot is judged by its own journal, a new one by the author's. The
  // journals are read again here because a write may have been recorded since the state was
  // filled.
  const isOpen = editSlot ? (await editSlot.read())?.pending : holdsCreation(await authorSlot.read());
  ensure(!isOpen, '原记录尚待核对');
}

export async function saveLocalWithConfirmation(stay: EditorStay, exitAfter = false): Promise<void> {
  const { state, store, change, context, activityId, editableSlot, isCurrent } = stay;
  if (!mayKeepDraft(state(), activityId)) return;
  // Taken once, before any question, so the draft and revision that were asked about are the ones
  // that get written.
  const { draft, baseline, editableRecord: held, editRecord, authorRecord } = state();
  let value: ReturnType<typeof fullActivityEditable>;
  try {
    value = fullActivityEditable(draft, baseline ?? undefined);
  } catch {
    return void change(UNSAVED);
  }

  async function keep(): Promise<void> {
    await requireNoOpenWrite(stay);
    // The new revision is kept even if the stay has ended, or every later save would be refused.
    store.change({
      editableRecord: await editableSlot.save(context.communityId, value, held?.revision ?? null, isCurrent),
    });
    change(
      activityId
        ? { message: '编辑草稿已保留在本机，未保存到服务器或发布' }
        : { message: '活动草稿已保留在本机，未创建、发布或收款', cleanDraft: draft },
    );
    // A failed save throws before this point, so the editor stays open with its message and the
    // input isn't lost.
    if (exitAfter && isCurrent()) stay.onExit();
  }

  const write = () => stay.onDevice(keep, UNSAVED);
  const older = editRecord ?? authorRecord;
  // A record in the slot decides by its value: an emptied slot, or the same content in the same
  // community, is written without asking. Without a record, a journal draft that isn't discarded
  // counts as another draft, even if its content is the same.
  const replacesAnother = held
    ? held.value && (held.communityId !== context.communityId || !isSameJsonText(held.value, value))
    : older && !older.discarded;
  if (!replacesAnother) return write();
  await stay.asked(write, {
    title: '覆盖本机活动草稿？',
    message: '将替换同账号的同类可编辑草稿；原活动编号、提交记录和当前输入保持不变，取消不覆盖。',
  });
}

/** Empties the editable slot. The form and the journals stay as they are. */
export async function discardLocal(stay: EditorStay): Promise<void> {
  const { state, store, change, context, activityId, editableSlot, isCurrent } = stay;
  if (!state().editableRead || hasOpenWrite(state())) return;
  // The revision from before the question; `null` means that the slot had no record.
  const revision = state().editableRecord?.revision ?? null;

  async function discard(): Promise<void> {
    await requireNoOpenWrite(stay);
    store.change({ editableRecord: await editableSlot.discard(context.communityId, revision, isCurrent) });
    change({
      message: activityId
        ? '已放弃本机保留的编辑草稿，未修改服务器或本页内容'
        : '本机草稿已删除，当前输入仍保留',
    });
  }

  await stay.asked(() => stay.onDevice(discard, { message: '本机草稿已变化，请重新读取后核对' }), {
    title: activityId ? '放弃本机编辑草稿？' : '删除本机活动草稿？',
    message: '只清除同类可编辑草稿，当前输入及原创建、提交记录不变。',
  });
}
