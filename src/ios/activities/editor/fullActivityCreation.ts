/*
 * Creates an activity on the server and keeps a local record of the attempt, so that a creation
 * with an unknown outcome can be looked up and not sent again. Creation stores a fresh key in the
 * record before the request leaves; recovery reads that key back and asks the server about it.
 * Both accept a reply through `readCreated` and finish with `settle`. The shared `check` stops
 * either of them between steps once the signal is aborted or the caller is no longer current.
 */
import { apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { uuid } from '../../../core/ids';
import { isSafeInteger, recordOf } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';
import { mainCreationFlags } from '../../publishing/creationPolicy';
import { mainCreationResult } from '../../publishing/quick/mainCreationReplies';
import { type ActivityContext, type ManagedActivityRecord, requireManagedActivity } from '../managedActivity';
import { verifyActivityWrite } from '../verifyActivityWrite';
import { activitiesPath } from '../workbench/listedActivities';
import { draftOfActivity, type IOSActivityDraft, validateActivityDraft } from './activityDraft';
import { activityPayload, assertActivitySaved } from './activityPayload';
import {
  type ActivityAuthorDraftRecord,
  activityAuthorDraftStorage,
  CREATION_EXISTS,
  holdsCreation,
} from './drafts/activityAuthorDraftStorage';

const CREATION_SHUT = '活动创建暂未开放，可保留本机草稿和预览';
const RECOVERY_SHUT = '原活动查询暂未开放，草稿已保留';

export interface CreatedActivity {
  activity: ManagedActivityRecord;
  record: ActivityAuthorDraftRecord;
}

/**
 * Throws unless the reply fits this context and can be turned back into a valid draft. The result
 * of the validation is not used; the call is there for its exception.
 */
function readCreated(reply: unknown, context: ActivityContext, expectedId?: string | null) {
  const { id } = mainCreationResult(reply, { ...context, kind: 'activity' }, expectedId);
  ensure(isSafeInteger(recordOf(reply).registrationCount, 0), '原活动报名信息尚待核对');
  const activity = requireManagedActivity(reply, context, id);
  validateActivityDraft(draftOfActivity(activity));
  return activity;
}

function creationSteps(context: ActivityContext, signal: AbortSignal, isCurrent: () => boolean) {
  const slot = activityAuthorDraftStorage(context.accountId, context.communityId);
  // Must be repeated after awaits, because the signal or the caller's standing can change during
  // each of them.
  const check = () => ensure(!signal.aborted && isCurrent(), '活动操作已停止，原草稿已保留');

  // Stores the server's id first and closes the record second, since a record without a receipt
  // cannot be resolved. Each write raises the revision: a receipt at revision 1 gives 2, and
  // `resolve` has to be called with that 2.
  async function settle(activity: ManagedActivityRecord, revision: number): Promise<CreatedActivity> {
    const receipted = await slot.receipt(activity.id, revision, isCurrent);
    const record = await slot.resolve(receipted.revision, isCurrent);
    check();
    return { activity, record };
  }

  return { slot, check, settle };
}

/** Writes the creation down, sends it once, and settles the record only from a reply that holds what was sent. */
export async function createFullActivity(
  context: ActivityContext,
  draft: IOSActivityDraft,
  expectedRevision: number,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<CreatedActivity> {
  const { slot, check, settle } = creationSteps(context, signal, isCurrent);
  check();
  ensure(mainCreationFlags().publish, CREATION_SHUT);
  // Built before anything is stored, so an invalid draft throws here and leaves no pending record.
  const payload = activityPayload(draft);
  await verifyActivityWrite(context, signal);
  check();
  ensure(!holdsCreation(await slot.read()), CREATION_EXISTS);
  // The flag is read again because it may have changed during the awaits above.
  ensure(mainCreationFlags().publish, CREATION_SHUT);

  // The same key goes into the record, the body and the request, which lets recovery ask for
  // exactly this creation.
  const key = uuid();
  // Has to come before the request: if the app stops while waiting for the reply, the pending
  // record is what remains to query.
  const { revision } = await slot.begin(draft, key, expectedRevision, isCurrent);
  check();
  ensure(mainCreationFlags().publish, '活动创建暂未开放，原草稿已保留');
  const body = JSON.stringify({ ...payload, creationRequestKey: key });
  const reply = await apiRequest(
    activitiesPath(context.communityId),
    { method: 'POST', body, idempotencyKey: key, retryCount: 0, signal },
    context.token,
  ).catch(async (error: unknown) => {
    // A 409 marks the record as a conflict, which recovery then refuses. Other failures leave it
    // pending, so the outcome can still be asked for.
    if (fieldsOf(error).status === 409) await slot.conflict(revision);
    throw error;
  });
  check();
  const activity = readCreated(reply, context);
  // Throws before `settle` when the saved content differs from what was sent, so the record stays
  // pending.
  assertActivitySaved(payload, activity);
  return settle(activity, revision);
}

/** Asks what became of the pending creation. Null when the server knows of none, which settles nothing. */
export async function recoverFullActivity(
  context: ActivityContext,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<CreatedActivity | null> {
  const { slot, check, settle } = creationSteps(context, signal, isCurrent);
  check();
  ensure(mainCreationFlags().recovery, RECOVERY_SHUT);
  const record = await slot.read();
  ensure(record?.pending && !record.pending.conflict, '原活动记录暂不可查询，请保留草稿联系支持核对');
  await verifyActivityWrite(context, signal);
  check();
  ensure(mainCreationFlags().recovery, RECOVERY_SHUT);

  const reply = await apiRequest(
    `${activitiesPath(context.communityId)}/creation`,
    { idempotencyKey: record.pending.key, retryCount: 0, signal },
    context.token,
  );
  check();
  if (reply === null) return null;
  // If an earlier attempt got as far as storing a receipt, its id is passed along as the one to
  // expect in the reply.
  return settle(readCreated(reply, context, record.pending.receiptId), record.revision);
}
