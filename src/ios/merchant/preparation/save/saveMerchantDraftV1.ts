/*
 * Sends a complete draft to the server and settles what became of it, either from the direct reply
 * or from a later look-up. Both ways go through `stepsOf`, so a reply is accepted under the same
 * checks of presence, access and binding. A save compares a fresh context with the checked one,
 * writes the journal and then sends, in that order. From the journal entry on, a failure leaves a
 * pending record, which `recoverMerchantDraftV1` can ask about by its request id.
 */
import { exclusive } from '../../../../core/journal/exclusive';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { applicationPath } from '../../onboarding/application/merchantApplication';
import { type MerchantContext, merchantRequest, verifyMerchantAccess } from '../../onboarding/merchantAccess';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import type { ValidationPayload } from '../check/buildMerchantSecureSavePlan';
import { type MerchantDraftContextV1, readMerchantDraftContextV1 } from './draftContext';
import {
  checkedDraftRecord,
  checkedMerchantDraftSaveResultV1,
  type MerchantDraftSaveResultV1,
  merchantDraftV1Journal,
  type MerchantDraftV1Record,
} from './draftJournal';
import { failingAs, insist, MerchantDraftV1Error } from './merchantDraftV1Error';

const unconfirmed = failingAs(
  '原保存查询服务暂不可用，尚不能确认原请求结果；请保留草稿和原请求，不要重复保存。',
  '原保存结果暂未确认，请保留原请求并稍后查询，不要重复保存。',
);

/** The steps that a save and a look-up share. */
function stepsOf(context: MerchantContext, signal: AbortSignal, isCurrent: () => boolean) {
  const journal = merchantDraftV1Journal(context);
  const stillCurrent = () => !signal.aborted && isCurrent();
  const requireCurrent = () =>
    insist(stillCurrent(), 'inactive', '已离开当前资料或本人权限尚未确认；原草稿和请求保留。');

  // Presence is tested on both sides of the wait, since the owner may leave while access is being
  // verified.
  async function requireOwner(): Promise<void> {
    requireCurrent();
    await verifyMerchantAccess(context, signal, true);
    requireCurrent();
  }

  async function settle(record: MerchantDraftV1Record, reply: unknown) {
    await requireOwner();
    const result = checkedMerchantDraftSaveResultV1(reply, context, record);
    // An unknown outcome is returned to the caller without touching the journal, so the record
    // stays pending.
    if (result.outcome === 'saved') await journal.finish(record, result, stillCurrent);
    requireCurrent();
    return result;
  }

  return { journal, path: `${applicationPath(context)}/draft-v1`, requireCurrent, requireOwner, settle };
}

/** Sends the draft once. Whatever fails after the journal was written leaves it pending, for a look-up. */
export function saveMerchantDraftV1(
  context: MerchantContext,
  checkedContext: MerchantDraftContextV1,
  journey: MerchantJourney,
  draft: ValidationPayload,
  signal: AbortSignal,
  isCurrent: () => boolean,
  enabled: () => boolean,
  confirmed: boolean,
): Promise<MerchantDraftSaveResultV1> {
  const { journal, path, requireCurrent, requireOwner, settle } = stepsOf(context, signal, isCurrent);
  const requireOpen = () => insist(enabled(), 'inactive', '平台资料保存暂未开放，草稿已保留。');
  const busy = () => new MerchantDraftV1Error('pending', '原资料保存正在确认，请勿重复操作。');

  // The key stands for one account and community, so a second call for them gets the busy error
  // while the first is running.
  return exclusive({ space: 'merchant draft', key: journal.key }, busy, async () => {
    insist(confirmed && draft.openingIntentConfirmed, 'inactive', '请先明确确认本次完整资料保存与开户意愿。');
    requireCurrent();
    requireOpen();
    await requireOwner();
    const fresh = await readMerchantDraftContextV1(context, journey, signal);
    requireCurrent();
    // Compares the whole context, including the sales scene and the checklist, so a change that
    // leaves the revision number alone still stops the save.
    insist(
      isSameJson(fresh, checkedContext) && draft.expectedDraftRevision === fresh.draftRevision,
      'changed',
      '原资料或经营场景已变化，请刷新后重新检查；草稿已保留。',
    );
    requireOpen();

    // Must come before the request. If the app dies between the two, the pending record still
    // names the request to ask about.
    const record = await journal.begin(fresh);
    requireCurrent();
    // The switch may have gone off while the journal was written. The record exists by now, so
    // this sentence points to the original request and not just to the draft.
    insist(enabled(), 'inactive', '保存已中止，请先核对原请求结果。');
    const body = { binding: record.binding, draft };
    // Rewords failures of the request alone. Those from `settle` keep their own sentences.
    const reply = await merchantRequest(context, path, signal, { method: 'PUT', body }).catch(unconfirmed);
    return settle(record, reply);
  });
}

/** Asks what became of a save. This works while saving is switched off too. */
export async function recoverMerchantDraftV1(
  context: MerchantContext,
  record: MerchantDraftV1Record,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<MerchantDraftSaveResultV1> {
  const { path, requireOwner, settle } = stepsOf(context, signal, isCurrent);
  // Both are UUIDs, which need no escaping in a path.
  const { expectedMerchantProfileId, requestId } = checkedDraftRecord(record, context).binding;
  // Access is verified before asking and again in `settle`. The closing catch covers the whole
  // chain, but errors that already have a sentence of ours pass through unchanged.
  return requireOwner()
    .then(() =>
      merchantRequest(context, `${path}/${expectedMerchantProfileId}/save-results/${requestId}`, signal),
    )
    .then((reply) => settle(record, reply))
    .catch(unconfirmed);
}
