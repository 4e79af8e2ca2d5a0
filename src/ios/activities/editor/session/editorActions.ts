/*
 * Builds the functions behind the editor's buttons and inputs. They share one `stay`, which gives
 * them the current state, the means to change it and the local storage slots, and larger jobs are
 * passed on to the session modules with that same object. State is read through `state()` at the
 * moment of use, since it can change while a dialog or request is pending.
 */
import { isConfirmed } from '../../../../core/isConfirmed';
import { dialogs } from '../../../../platform/dialogs';
import type { DialogButton } from '../../../../platform/ports';
import { writeFailure } from '../../../failureSentences';
import { uploadCommunityImage } from '../../../uploads/uploadCommunityImage';
import type { IOSActivityDraft } from '../activityDraft';
import { queryOriginal, startAnother } from './createActivity';
import { isDirty, isFormLocked, isLocalBusy } from './editorState';
import { type EditorInputs, editorStay } from './editorStay';
import { discardLocal, saveLocalWithConfirmation } from './keepDeviceDraft';
import { inspectSavedActivity, load } from './readActivity';
import { readLocal, restoreExistingLocal, restoreLocal } from './restoreDeviceDraft';
import { save } from './saveActivity';

/**
 * The callback returns only the fields that change; the rest of the draft is kept.
 */
export type EditDraft = (change: (draft: IOSActivityDraft) => Partial<IOSActivityDraft>) => void;

/** What the organiser can do during one lease. The functions of an ended lease do nothing. */
export function editorActions(inputs: EditorInputs) {
  const stay = editorStay(inputs);
  const { state, change, store, context, activityId, isCurrent, onExit } = stay;

  // Merges into the draft as it is now, so two edits in quick succession do not undo each other.
  // On a locked form the callback is not even run.
  const edit: EditDraft = (changed) => {
    const { draft } = state();
    if (!isFormLocked(state())) change({ draft: { ...draft, ...changed(draft) } });
  };

  async function open(): Promise<void> {
    // Started without awaiting, so the server read and the local read below run side by side; it
    // is awaited at the end.
    const loading = state().savedId && !state().formOpen ? load(stay) : null;
    if (!state().editableRead) {
      // A failed read leaves `editableRead` as it was, so the next `open` tries again.
      await stay.editableSlot.read().then(
        (editableRecord) => change({ editableRecord, editableRead: true }),
        () => change({ message: '本机可编辑草稿暂无法读取，原提交记录保持不变' }),
      );
    }
    // Without a server load, the local draft is read only if the form is not open yet; an open
    // form keeps its contents.
    await (loading ?? (state().formOpen || readLocal(stay)));
  }

  async function exit(): Promise<void> {
    if (isLocalBusy(state())) return;
    if (!isDirty(state())) return onExit();
    // The answer is a position in this list: 0 stays, 1 leaves, 2 keeps the draft. The third
    // button is added only for an existing activity with an unlocked form, so 2 cannot occur
    // otherwise, and the order must not change.
    const buttons: DialogButton[] = [{ text: '继续编辑', style: 'cancel' }, { text: '返回列表' }];
    if (activityId && !isFormLocked(state())) buttons.push({ text: '保留草稿并返回' });
    const message = activityId
      ? '可将未提交内容保留在本机；不会自动保存到服务器或发布。结果未知时请先核对原活动。'
      : '未保存内容会丢失；结果未知时请先在列表核对。';
    const choice = await dialogs.show({ title: '离开活动编辑？', message, dismissible: true, buttons });
    // The lease may have ended while the dialog was open.
    if (choice === 1 && isCurrent()) onExit();
    if (choice === 2) await saveLocalWithConfirmation(stay, true);
  }

  async function reload(): Promise<void> {
    const ask = () => isConfirmed('重新读取活动？', '将放弃本地修改。', { text: '确认读取' });
    // The question is skipped when there is nothing to lose.
    if (!isDirty(state()) || (await ask())) await load(stay);
  }

  async function uploadPoster(): Promise<void> {
    if (state().unconfirmed) return;
    await stay.operate(
      'upload',
      async (operation) => {
        const posterUrl = await uploadCommunityImage(context, operation.signal, operation.verify);
        // Spreads the draft as it stands after the upload, not as it was before, so a change made
        // in between is not overwritten. An empty result leaves the draft alone.
        if (posterUrl) operation.change({ draft: { ...state().draft, posterUrl } });
      },
      (error) => ({ message: writeFailure('海报上传失败')(error) }),
    );
  }

  function previewSaved(): void {
    // Falls back to the older edit record when the editable one is missing or not accepted by
    // `ownEditable`.
    const kept = store.ownEditable(state().editableRecord) ?? state().editRecord;
    if (kept) change({ preview: { of: 'device', draft: kept.draft } });
  }

  // Except for `open`, the asynchronous actions drop their promise, so callers cannot wait for
  // them or see an error; failures have to be handled inside.
  return {
    open,
    edit,
    previewSaved,
    previewDraft: () => void change({ preview: { of: 'form', draft: state().draft } }),
    // Goes to the store directly and not through the lease's own `change`.
    closePreview: () => store.change({ preview: null }),
    exit: () => void exit(),
    reload: () => void reload(),
    uploadPoster: () => void uploadPoster(),
    saveOnServer: () => void save(stay, false),
    publish: () => void save(stay, true),
    showLatest: () => void inspectSavedActivity(stay, false),
    settleLastWrite: () => void inspectSavedActivity(stay, true),
    queryOriginal: () => void queryOriginal(stay),
    startAnother: () => void startAnother(stay),
    saveOnDevice: () => void saveLocalWithConfirmation(stay),
    // An existing activity and a new one have separate local drafts, and `activityId` decides
    // which is restored.
    restore: () => void (activityId ? restoreExistingLocal(stay) : restoreLocal(stay)),
    discard: () => void discardLocal(stay),
  };
}
export type EditorActions = ReturnType<typeof editorActions>;
