/*
 * Publishes the quick form and, when the outcome of a creation is unclear, asks the server about
 * it without sending it again. Each step of a creation is written to the journal before the next
 * request goes out, so an interruption leaves a record that says how far it came. Publishing
 * checks the input, asks the user, and then runs the creation; the query starts from the pending
 * record and ends in the same receipt and resolve steps. Both share one set of helpers for
 * requests, permission and journal writes.
 */
import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { grantedAccess } from '../../../core/session/requireRight';
import { publishCapabilityByMode, type PublishAccessMode } from '../../../management/managementAccess';
import { writeFailure } from '../../failureSentences';
import { mainCreationFlags } from '../creationPolicy';
import { assertPlazaSubmission, mainCreationResult, verifyMainPublication } from './mainCreationReplies';
import { mainCreationStatusText } from './mainCreationStatus';
import { mainPublishFingerprint } from './mainPublishFields';
import { mainPublishPayload } from './mainPublishPayload';
import type { MainPublishRecord } from './mainPublishRecord';
import { isGivenAway } from './quickDraftState';
import { type QuickDraftStay, type QuickOperation, revisionOf } from './quickDraftStay';

const SHUT = '发布暂未开放，可先保存本机草稿';

export const KIND_PATHS = { activity: 'activities', course: 'courses' };
export const KIND_NOUNS = { activity: '活动', course: '课程' };

/** The requests and the journal's steps of one operation. */
function creationSteps({ scope, token, state }: QuickDraftStay, { signal, isCurrent, take }: QuickOperation) {
  // No retries: a creation whose reply got lost stays pending and is settled by a query, not by a
  // second POST.
  const send = scopedRequest(
    {
      request: apiRequest,
      token,
      check: () => ensure(isCurrent(), '页面或账号已变化，本次未提交'),
      onSessionExpired: () => notifySessionExpiredFromExternal(undefined, 'PUBLISH_SESSION_EXPIRED'),
      // A 409 has to be written down even if the form has gone.
      failureFirst: true,
    },
    { signal, retryCount: 0 },
  );
  const community = encodeURIComponent(scope.communityId);
  const kindPath = KIND_PATHS[scope.kind];

  return {
    send,
    creationPath: `/communities/${community}/${kindPath}`,
    readManaged: (id: string) => send(`/${kindPath}/${encodeURIComponent(id)}/manage`),

    // Each mode given needs its capability. With no modes, `every` on the empty list is true and
    // only access to this community counts, which is how the query calls it.
    async permission(...modes: PublishAccessMode[]): Promise<void> {
      const access = await send(`/account/access-context?communityId=${community}`);
      const own = grantedAccess(access, scope, () => true);
      ensure(
        own?.isHere && modes.every((mode) => own.capabilities.includes(publishCapabilityByMode[mode])),
        '当前账号没有对应发布权限，请重新核对',
      );
    },

    // The revision is read from the state at the time of the call, and the written record goes
    // back into the state. So steps chain: if `begin` writes revision 5, the receipt step expects
    // 5. Two steps run side by side would expect the same revision, so they must be awaited in
    // turn.
    async advance<Written extends MainPublishRecord>(
      write: (revision: number | null, isCurrent: () => boolean) => Promise<Written>,
    ): Promise<Written> {
      const record = await write(revisionOf(state().record), isCurrent);
      take({ record });
      return record;
    },
  };
}

async function create(stay: QuickDraftStay, operation: QuickOperation): Promise<string> {
  const { journal, scope } = stay;
  const { communityId, kind } = scope;
  const { fields } = stay.state();
  const { send, creationPath, readManaged, permission, advance } = creationSteps(stay, operation);

  await (fields.submitToPlaza ? permission(kind, 'plaza') : permission(kind));
  // The flag is read again after each wait that precedes a POST, since it may have changed
  // meanwhile. From `begin` on, stopping leaves the pending record in place.
  ensure(mainCreationFlags().publish, SHUT);
  const { pending, revision } = await advance((...guard) => journal.begin(fields, ...guard));
  ensure(mainCreationFlags().publish, '本次发布已停止，原记录已保留');
  ensure(pending.creationRequestKey && pending.payload, '本次发布记录无法确认，请保留草稿');

  const reply = await send(creationPath, {
    method: 'POST',
    headers: { 'Idempotency-Key': pending.creationRequestKey },
    body: JSON.stringify(pending.payload),
  }).catch(async (error: unknown) => {
    // Uses the revision that `begin` returned and doesn't go through `advance`, whose guard would
    // refuse once the form is gone. The error is thrown on, so the operation still fails.
    if (fieldsOf(error).status === 409) await journal.conflict(revision);
    throw error;
  });
  const { id, status } = mainCreationResult(reply, scope);
  // The id is stored before the publication is verified. If the check or a later step fails, the
  // pending record already knows which creation it belongs to.
  await advance((...guard) => journal.receipt(id, ...guard));

  const isLive = status === 'published';
  // Content that isn't live yet skips both this check and the plaza, and is resolved with the
  // status it has.
  if (isLive) verifyMainPublication(await readManaged(id), communityId, id, kind, fields);
  if (isLive && fields.submitToPlaza) {
    // The stage is written before the submission is sent. If its reply is lost, the query sees the
    // plaza stage and leaves the record pending.
    await advance(journal.stagePlaza);
    ensure(mainCreationFlags().publish, '广场投稿未继续，原记录已保留');
    const body = JSON.stringify({ communityId, subjectType: kind, subjectId: id });
    assertPlazaSubmission(await send('/plaza/submissions', { method: 'POST', body }), scope, id);
  }
  await advance((...guard) => journal.resolve(...guard, status));
  // The form now counts as saved, because the record holds these fields.
  operation.take({ baseline: mainPublishFingerprint(fields) });
  if (!isLive) return `已确认创建记录：${mainCreationStatusText(status)}；不会自动再次创建或发布`;
  return fields.submitToPlaza ? '已确认内容发布，并提交广场审核' : '已确认内容发布到当前社群';
}

export async function publish(stay: QuickDraftStay): Promise<void> {
  const { fields, record } = stay.state();
  const { kind } = stay.scope;
  if (isGivenAway(record)) return;
  if (!mainCreationFlags().publish) return stay.say(SHUT);
  try {
    // The body is thrown away; the call is made for its errors, so missing input is reported
    // before the user is asked. `begin` builds it again after the answer, when a start time may
    // have passed.
    mainPublishPayload(kind, fields);
  } catch (error) {
    return stay.say(writeFailure('请补全资料后再发布')(error));
  }
  const plaza = fields.submitToPlaza ? '，并另行提交广场审核' : '';
  await stay.confirmAndPerform(
    `确认发布${KIND_NOUNS[kind]}？`,
    `${fields.title}\n将发布到当前社群${plaza}。本次不发起付款；请确认内容与价格。`,
    (operation) => create(stay, operation),
  );
}

/** Asks the server what became of the pending creation. It sends nothing again, a plaza submission neither. */
export async function queryOriginal(stay: QuickDraftStay): Promise<void> {
  const { journal, scope, state } = stay;
  const held = state().record?.pending;
  if (!held || held.conflict || !mainCreationFlags().recovery) return;
  const { creationRequestKey: key, receiptId } = held;
  // With neither key nor receipt there is nothing to ask the server by.
  if (!key && !receiptId) return;

  await stay.perform(async (operation) => {
    const { send, creationPath, readManaged, permission, advance } = creationSteps(stay, operation);
    // The journal is read afresh and must still hold the creation seen in the form: same key, same
    // receipt, same fields. Otherwise the answer could be written to a different creation.
    const record = await journal.read();
    const pending = record?.pending;
    ensure(pending, '原记录已变化，请重新读取');
    ensure(
      pending.creationRequestKey === key &&
        pending.receiptId === receiptId &&
        isSameJsonText(pending.fields, held.fields),
      '原记录已变化，请重新读取后核对',
    );
    // Taking the fresh record first gives the later steps its revision.
    operation.take({ record });
    await permission();
    ensure(mainCreationFlags().recovery, '原记录查询暂未开放');

    // A record without a key is looked up through its receipt's id. That id is set whenever this
    // branch runs, so the empty fallback only satisfies the type.
    const reply = await (key
      ? send(`${creationPath}/creation`, { headers: { 'Idempotency-Key': key } })
      : readManaged(receiptId ?? ''));
    // Nothing found doesn't end the creation: the record stays pending and can be queried again.
    if (reply === null) return '暂未查到这次创建结果，原记录已保留；不要重新发布';
    const { id, status } = mainCreationResult(reply, scope, receiptId);
    await advance((...guard) => journal.receipt(id, ...guard));

    const isLive = status === 'published';
    const statusText = mainCreationStatusText(status);
    // Returning here skips `resolve`, so the receipt is kept but the record stays pending for the
    // plaza part.
    if (pending.stage === 'plaza' || (isLive && pending.fields.submitToPlaza)) {
      return isLive
        ? '内容发布已确认，广场投稿仍待核对；不会再次投稿'
        : `原创建状态：${statusText}；广场投稿仍待核对，不会再次投稿`;
    }
    await advance((...guard) => journal.resolve(...guard, status));
    operation.take({ baseline: mainPublishFingerprint(state().fields) });
    return isLive ? '已查到这次发布记录，没有再次提交' : `已确认原创建记录：${statusText}；没有再次提交`;
  });
}
