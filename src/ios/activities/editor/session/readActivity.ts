/*
 * Reads an existing activity from the server, either into the form or beside it. `load` replaces
 * the draft and the baseline and takes up the edit journal, whose pending write keeps the form
 * locked as unconfirmed. `inspectSavedActivity` only previews the server's record unless it
 * compares; then a record that matches the last conditional write ends the uncertainty and becomes
 * the baseline.
 */
import { readFailure } from '../../../failureSentences';
import { mainCreationStatusText } from '../../../publishing/quick/mainCreationStatus';
import type { ManagedActivityRecord } from '../../managedActivity';
import { draftOfActivity } from '../activityDraft';
import { activityDraftCasEnabled, assertConditionalActivityState } from '../conditionalUpdate';
import type { ActivityEditDraftRecord } from '../drafts/activityEditDraftStorage';
import { isRewritable, showing } from './editorState';
import type { EditorStay } from './editorStay';

function loadedMessage(
  activity: ManagedActivityRecord,
  kept: ActivityEditDraftRecord | null,
  before: string,
) {
  const isConditional = activityDraftCasEnabled();
  // Comes before the kept edit, because without conditional updates such an activity stays locked
  // whatever the phone holds.
  if (!isConditional && !isRewritable(activity)) {
    return `当前活动：${mainCreationStatusText(activity.status)}；请通过经营页处理，不能改写票种和报名字段`;
  }
  if (kept?.pending) return '原保存或发布结果尚未确认，草稿已保留；只能查看原活动，不会重复提交';
  if (kept && !kept.discarded) return '发现本机编辑草稿，可预览或核对后恢复；当前显示服务器资料';
  return isConditional ? '' : before;
}

/** Reads the server's record into the form. */
export const load = ({ operate, state, editSlot }: EditorStay) =>
  operate(
    'read',
    async ({ read, change }) => {
      const activity = await read(state().savedId);
      const editRecord = (await editSlot?.read()) ?? null;
      change({
        ...showing(activity),
        editRecord,
        serverReady: true,
        formOpen: true,
        unconfirmed: Boolean(editRecord?.pending),
        message: loadedMessage(activity, editRecord, state().message),
      });
    },
    (error) => ({ serverReady: !editSlot, message: readFailure('活动读取失败')(error) }),
  );

/** Shows the server's record beside the form, or with `compare` settles the last conditional write from it. */
export async function inspectSavedActivity({ operate, state, editSlot }: EditorStay, compare: boolean) {
  const { savedId, lastWrite, editRecord } = state();
  const write = compare && activityDraftCasEnabled() ? lastWrite : null;
  // A comparison without a recorded conditional write ends here, before any request, and leaves
  // the form unconfirmed.
  if (!savedId || (compare && !write)) return;
  await operate(
    'query',
    async ({ verify, read, change, isCurrent }) => {
      await verify();
      const activity = await read(savedId);
      if (!write) return change({ preview: { of: 'server', draft: draftOfActivity(activity) } });

      // Throws on a mismatch, so the journal is completed and `unconfirmed` cleared only after the
      // server's record has passed. Any failure changes nothing but the message.
      assertConditionalActivityState(write.draft, activity, write.baseline, write.status, write.knownVersion);
      if (editSlot && editRecord?.pending) {
        change({ editRecord: await editSlot.complete(editRecord.revision, isCurrent) });
      }
      // `showing` also clears `lastWrite`, so a settled write can't be compared again. A published
      // activity leaves the form closed.
      change({
        ...showing(activity),
        formOpen: activity.status === 'draft',
        unconfirmed: false,
        message: '已核对原活动与本次完整内容一致，没有重复保存或发布。',
      });
    },
    (error) => ({ message: readFailure('当前资料与草稿尚未核对一致，请继续保留草稿')(error) }),
  );
}
