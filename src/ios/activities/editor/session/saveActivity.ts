/*
 * Saves an existing activity on the server and publishes it on request; a form without an id goes
 * to `createDraft`. `save` checks the form and passes a write made by `activityWrite` through the
 * gate. That write compares the server's record with the baseline, records the edit on the phone,
 * sends it, and accepts it once the reply and a new read both match. Saving and publishing share
 * `journal` and `wasSent`, so one journal record covers both requests and a failure after the
 * first is treated as an unknown outcome.
 */
import { ensure } from '../../../../core/ensure';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { fieldsOf } from '../../../../core/request/apiError';
import { readFailure, writeFailure } from '../../../failureSentences';
import { activityPath, type ManagedActivityRecord } from '../../managedActivity';
import { assertActivityOperation } from '../../operationRules';
import { baseOfActivity, draftOfActivity } from '../activityDraft';
import { activityPayload, assertActivitySaved } from '../activityPayload';
import {
  activityDraftCasEnabled,
  ActivityDraftConflict,
  activityDraftPolicy,
  activityDraftUpdatePayload,
  assertActivityDraftBaseline,
  assertConditionalActivityState,
  isUnpublished,
} from '../conditionalUpdate';
import type { ActivityEditDraftRecord } from '../drafts/activityEditDraftStorage';
import { createDraft } from './createActivity';
import { type EditorState, isDirty, isRewritable, showing } from './editorState';
import type { EditorOperation, EditorStay } from './editorStay';

const PUBLISHING = {
  title: '发布活动到当前社群？',
  message: '请确认时间、票种和报名表。发布后不可直接改写票种；本次不创建订单或发起付款。',
};

/** One save of an existing activity. Each write is recorded first, sent once, and proved by its reply and a read. */
function activityWrite(
  { state, store, editSlot, operate }: EditorStay,
  baseline: ManagedActivityRecord,
  publish: boolean,
) {
  const { draft, savedId: id } = state();
  const isConditional = activityDraftCasEnabled();
  // An error while the body is built reaches the catch in `save`, before anything is asked,
  // recorded or sent.
  const body = isConditional ? activityDraftUpdatePayload(draft, baseline) : activityPayload(draft);
  let journal: ActivityEditDraftRecord | undefined;
  let wasSent = false;

  async function persistEdit({ change, isCurrent }: EditorOperation): Promise<void> {
    // Publishing right after a save comes here a second time and keeps the first record. Without
    // an edit slot nothing is recorded.
    if (!editSlot || journal) return;
    const { editRecord: kept } = state();
    // Zero stands for no record yet. Discarding gives a new revision, and the save below has to
    // name that one instead of the old.
    let revision = kept?.revision ?? 0;
    try {
      // An edit of an earlier state can't be restored any more, and as long as it's kept, no other can be saved.
      if (kept && !kept.pending && !kept.discarded && !isSameJson(kept.base, baseOfActivity(baseline))) {
        ({ revision } = await editSlot.discard(revision, isCurrent));
      }
      journal = await editSlot.save(draft, baseline, revision, isCurrent, publish ? 'publish' : 'save');
    } catch (error) {
      // Its revision is needed for the next save, also when the stay has ended.
      store.change({ editRecord: await editSlot.read().catch(() => state().editRecord) });
      // Locks the form and makes `save` return early until the activity has been loaded again.
      change({ serverReady: false });
      throw error;
    }
    // Set before the request, so an interruption between recording and sending also leaves the
    // form locked until the record is checked.
    change({ editRecord: journal, unconfirmed: true });
  }

  async function saveDraft(operation: EditorOperation): Promise<ManagedActivityRecord> {
    const { request, read, change } = operation;
    await persistEdit(operation);
    const lastWrite = { status: 'draft', draft, baseline } as const;
    let knownVersion: string | undefined;
    // Runs for the reply and again for the read. With conditional updates, the first run starts
    // without a version and returns one, and the second is checked against it. `lastWrite` keeps
    // the version for a later comparison.
    function prove(activity: ManagedActivityRecord): void {
      if (!isConditional) return assertActivitySaved(body, activity);
      knownVersion = assertConditionalActivityState(draft, activity, baseline, 'draft', knownVersion);
      change({ lastWrite: { ...lastWrite, knownVersion } });
    }

    // Stored before sending, so that `inspectSavedActivity` can still settle a write whose reply
    // was lost.
    if (isConditional) change({ lastWrite });
    // Set before the request, not after it, because a request that fails may still have reached
    // the server.
    wasSent = true;
    const path = isConditional ? activityPath(id, 'draft') : `/activities/${encodeURIComponent(id)}`;
    prove(await request(id, path, { method: isConditional ? 'PUT' : 'PATCH', body: JSON.stringify(body) }));
    const saved = await read(id);
    prove(saved);
    // Makes the saved record the baseline and clears `lastWrite`, so the form is no longer dirty.
    change(showing(saved));
    return saved;
  }

  async function submit(operation: EditorOperation, saved: ManagedActivityRecord): Promise<void> {
    const { request, read, change, verify } = operation;
    ensure(isUnpublished(saved), '活动状态已变化');
    await verify();
    await persistEdit(operation);
    // Compared with the record just saved or read, because the baseline the edit began from is out
    // of date once `saveDraft` has run.
    const lastWrite = { status: 'published', draft: draftOfActivity(saved), baseline: saved } as const;
    let knownVersion: string | undefined;
    function prove(activity: ManagedActivityRecord, readsPolicy: boolean): void {
      assertActivityOperation(activity, 'publish');
      if (!isConditional) return;
      const { status, draft: sent } = lastWrite;
      knownVersion = assertConditionalActivityState(sent, activity, saved, status, knownVersion, readsPolicy);
      change({ lastWrite: { ...lastWrite, knownVersion } });
    }

    // The expected time comes from `saved` too; the one in the old baseline would no longer fit
    // after a save.
    const condition = isConditional
      ? JSON.stringify({ expectedUpdatedAt: activityDraftPolicy(saved).expectedUpdatedAt })
      : undefined;
    if (isConditional) change({ lastWrite });
    wasSent = true;
    // The reply is proved with `readsPolicy` false, and only the read that follows with true.
    prove(await request(id, activityPath(id, 'review/submit'), { method: 'POST', body: condition }), false);
    const published = await read(id);
    prove(published, true);
    change({ baseline: published, formOpen: false, lastWrite: null });
  }

  async function run(operation: EditorOperation): Promise<void> {
    const { verify, read, change, isCurrent } = operation;
    await verify();
    const fresh = await read(id);
    if (isConditional) assertActivityDraftBaseline(baseline, fresh);
    else {
      // A single registration since the form was loaded, or a different `updatedAt`, is enough to
      // stop here, before anything is recorded or sent.
      const isUnchanged = isRewritable(fresh) && fresh.updatedAt === baseline.updatedAt;
      ensure(isUnchanged, '活动已变更，请重新读取后编辑，不能覆盖其他修改');
    }
    // An unchanged form sends no save. A plain save then ends after this check, and publishing
    // goes on with the record just read.
    const saved = isDirty(state()) ? await saveDraft(operation) : fresh;
    if (publish) await submit(operation, saved);
    // Reached only when every proof has passed. An unchanged plain save has no journal and nothing
    // to complete.
    if (editSlot && journal) {
      change({ editRecord: await editSlot.complete(journal.revision, isCurrent), unconfirmed: false });
    }
    change({
      message: publish
        ? '已核对活动发布状态，请返回经营页查看；未发起收款'
        : '活动草稿已保存，已核对保存后的资料',
    });
  }

  function failureSentence(error: unknown): string {
    const { status } = fieldsOf(error);
    // HTTP 409 is a conflict and 428 a missing precondition. Both are answers from the server, so
    // they are tested before `wasSent`, whose sentence speaks of an unknown result. The form still
    // becomes unconfirmed if a request was sent.
    if (isConditional && (status === 409 || status === 428)) {
      return '活动资料已变化，或编辑条件未通过。本页草稿已保留，请先查看最新资料再决定。';
    }
    if (wasSent) return '保存或发布结果尚未确认，请先读取原活动或返回列表核对，不要重复提交';
    return writeFailure('暂不能保存活动')(error);
  }

  // A failure before sending leaves `unconfirmed` as it was: if `verify` fails at the start it
  // stays false, and the form can be edited again. A draft conflict sets it even though nothing
  // was sent.
  const failed = (error: unknown): Partial<EditorState> => ({
    unconfirmed: state().unconfirmed || wasSent || error instanceof ActivityDraftConflict,
    message: failureSentence(error),
  });

  return () => operate('write', run, failed);
}

/** Saves the form as a draft on the server, and with `publish` publishes it too. */
export async function save(stay: EditorStay, publish: boolean): Promise<void> {
  const { draft, baseline, savedId, formOpen, serverReady, unconfirmed } = stay.state();
  if (!stay.isIdle() || !formOpen || !serverReady || unconfirmed) return;
  try {
    // Called for its checks alone; the result is dropped.
    activityPayload(draft);
  } catch (error) {
    return void stay.change({ message: writeFailure('活动资料无效')(error) });
  }
  // A new activity has to be saved as a draft first, so publishing does nothing here.
  if (!savedId) return publish ? undefined : createDraft(stay);

  let write: () => Promise<void>;
  try {
    if (!baseline) throw new ActivityDraftConflict('请先读取原活动资料。');
    write = activityWrite(stay, baseline, publish);
  } catch (error) {
    return void stay.change({ message: readFailure('活动编辑条件尚未确认')(error) });
  }
  // The gate runs the write only if the form's draft is still the same after the answer. A plain
  // save asks nothing.
  await stay.gated(write, publish ? PUBLISHING : undefined);
}
