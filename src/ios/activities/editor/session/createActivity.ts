/*
 * Runs the editor's side of creating an activity: the creation itself, the query for one whose
 * outcome is unknown, and the start of a further draft afterwards. Each checks the current state
 * first and returns quietly if its step does not apply. The outcome goes back into the editor's
 * state together with the local author record, and `unconfirmed` is what tells the editor that a
 * creation may have reached the server.
 */
import { writeFailure } from '../../../failureSentences';
import { mainCreationFlags } from '../../../publishing/creationPolicy';
import { mainCreationStatusText } from '../../../publishing/quick/mainCreationStatus';
import { emptyActivityDraft } from '../activityDraft';
import { type CreatedActivity, createFullActivity, recoverFullActivity } from '../fullActivityCreation';
import { type EditorState, isFormLocked, showing } from './editorState';
import type { EditorStay } from './editorStay';

export const UNCONFIRMED_CREATION = '原活动创建结果尚未确认，草稿已保留；请查询原记录，不要重复创建';

/**
 * The later fields override whatever `showing` supplies, so the form is open and confirmed after a
 * creation as well as after a successful query.
 */
const created = ({ activity, record }: CreatedActivity, message: string) => ({
  ...showing(activity),
  authorRecord: record,
  formOpen: true,
  unconfirmed: false,
  message,
});

export async function createDraft({ gated, operate, state, context, authorSlot }: EditorStay): Promise<void> {
  if (isFormLocked(state()) || state().savedId || !mainCreationFlags().publish) return;
  // Read once, before the confirmation, so draft and revision belong together. Without a record
  // the revision passed on is 0.
  const { draft, authorRecord: before } = state();

  // Only the journal knows whether the request may have left.
  const failed = (error: unknown): Promise<Partial<EditorState>> =>
    authorSlot.read().then(
      (authorRecord) => ({
        authorRecord,
        unconfirmed: Boolean(authorRecord?.pending),
        message: authorRecord?.pending ? UNCONFIRMED_CREATION : writeFailure('活动草稿暂无法创建')(error),
      }),
      () => ({ unconfirmed: true }),
    );

  // On failure the stored record decides. A pending entry means the request may have arrived, so
  // the user is told to query it; without one the failure is an ordinary one. If the record cannot
  // be read either, the creation is treated as unconfirmed.
  await gated(
    () =>
      operate(
        'write',
        async ({ signal, isCurrent, change }) => {
          const result = await createFullActivity(context, draft, before?.revision ?? 0, signal, isCurrent);
          change(created(result, '活动草稿已创建并核对，尚未发布；确认完整资料后可发布'));
        },
        failed,
      ),
    { title: '创建活动草稿？', message: '将保存当前时间、全部票种和报名字段为未发布草稿，不发布或收款。' },
  );
}

/**
 * Compared with false on purpose: with no record or nothing pending the value is not false, and a
 * conflict is true, so neither can be queried.
 */
export const mayQueryOriginal = ({ authorRecord }: EditorState): boolean =>
  authorRecord?.pending?.conflict === false && mainCreationFlags().recovery;

export async function queryOriginal({ operate, state, context }: EditorStay): Promise<void> {
  if (!mayQueryOriginal(state())) return;
  await operate(
    'query',
    async ({ signal, isCurrent, change }) => {
      const found = await recoverFullActivity(context, signal, isCurrent);
      // Not finding the activity proves nothing yet, so only the message changes and the pending
      // record stays.
      if (!found) return change({ message: '暂未查到这次活动创建结果，原草稿已保留；不要重新创建' });
      const status = mainCreationStatusText(found.activity.status);
      change(created(found, `已确认原活动：${status}；没有再次创建或自动发布`));
    },
    () => ({ message: '原活动记录尚未确认，已保留草稿；请稍后查询，不要重复创建' }),
  );
}

/** After a creation, begins a blank draft. The activity that was created stays on the server. */
export async function startAnother({ asked, onDevice, state, change, authorSlot, isCurrent }: EditorStay) {
  const record = state().authorRecord;
  // A further draft may replace the record only once the earlier creation is resolved.
  if (!record?.resolvedId) return;
  const { revision, resolvedId } = record;

  async function start(): Promise<void> {
    const draft = emptyActivityDraft();
    // The store is awaited while the argument is being built, so if it throws, `change` is never
    // called and the form keeps its contents. Using one object for `draft` and `cleanDraft` starts
    // the new form without unsaved changes.
    change({
      authorRecord: await authorSlot.startNew(draft, revision, resolvedId, isCurrent),
      draft,
      cleanDraft: draft,
      baseline: null,
      savedId: '',
      formOpen: true,
      unconfirmed: false,
      message: '已开始新的本机活动草稿，尚未创建或发布',
    });
  }

  await asked(() => onDevice(start, { message: '原活动记录已变化，请重新读取后继续' }), {
    title: '新建另一场活动？',
    message: '已创建的活动不会删除；本机将开始空白草稿，不会自动创建或发布。',
  });
}
