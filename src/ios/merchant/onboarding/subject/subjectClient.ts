/*
 * Reads the subject's profile from the platform and saves a draft of it at most once per confirmed
 * intent. A save is prepared from the journey on the screen, compared with a fresh one, noted in
 * the journal as pending and only then sent. The reply must match what was asked before the record
 * becomes confirmed. A refusal makes it rejected, and any other outcome after sending leaves it
 * pending, which blocks further saves for that account and community.
 */
import { API_URL } from '../../../../core/api';
import { isDateTime } from '../../../../core/dateTime';
import { exclusive } from '../../../../core/journal/exclusive';
import { isSameJsonText } from '../../../../core/json';
import { shutFlag } from '../../../../core/release/shutFlag';
import { isAccessRefusal, isRefusal } from '../../../../core/request/apiError';
import { is } from '../../../../core/shape';
import { isFilledText, textOf } from '../../../../core/text';
import { type MerchantContext, merchantRequest, ownerCheck, profileRoot } from '../merchantAccess';
import { type MerchantForm, settlementAccountType, subjectType } from '../merchantForm';
import { type MerchantJourney, readMerchantJourney } from '../merchantJourney';
import {
  demand,
  MerchantSubjectAccessError,
  MerchantSubjectError,
  merchantSubjectJournal,
} from './subjectJournal';
import { merchantSubjectSource, prepareMerchantSubject, profileRevision } from './subjectRules';

export const merchantSubjectWriteEnabled = shutFlag('merchantSubjectWriteEnabled');

const requireSubjectOwner = ownerCheck(
  () => new MerchantSubjectAccessError('当前商户办理权限尚未确认，请刷新原申请'),
);

/**
 * The community must match the one asked about. Whether the status, agreement version and revision
 * fit a save is decided in saveMerchantSubject.
 */
export const checkedProfile = (reply: unknown, communityId: string) =>
  is
    .record({
      id: is.text(1, Infinity),
      communityId: is.equal(communityId),
      merchantScope: is.equal('community_sub_merchant'),
      subjectType,
      legalName: isFilledText,
      legalRepresentativeName: isFilledText,
      businessAddress: is.string,
      settlementAccountType,
      updatedAt: isDateTime,
      status: is.readBy(textOf),
      agreementVersion: is.readBy(textOf),
      draftRevision: is.readBy(textOf),
    })
    .require(reply, () => new MerchantSubjectError('平台返回的主体资料与当前社群不符，请核对原记录'));

/** Shows what the platform holds. It can't tell which save put it there, so it settles none. */
export async function queryMerchantSubject(context: MerchantContext, signal: AbortSignal) {
  await requireSubjectOwner(context, signal);
  const reply = await merchantRequest(context, profileRoot(context), signal);
  // Ownership is checked again after the reply, because it may have ended while the request was
  // under way.
  await requireSubjectOwner(context, signal);
  return reply === null ? null : checkedProfile(reply, context.communityId);
}

export async function saveMerchantSubject(
  context: MerchantContext,
  journey: MerchantJourney,
  typed: MerchantForm,
  agreementAccepted: boolean,
  signal: AbortSignal,
  isCurrent: () => boolean,
) {
  // A copy, so that edits to the caller's object during the waits below can't mix two forms in one
  // save.
  const fields = { ...typed };
  // Throws before the journal or the network is touched if a rule isn't met.
  const intent = prepareMerchantSubject(journey, context, fields, agreementAccepted);
  const { payload, profileId } = intent;
  const journal = merchantSubjectJournal(context);
  // Called again after waits, since the flag, the signal and the screen can each change during
  // one.
  const requireCurrent = () =>
    demand(
      merchantSubjectWriteEnabled() && !signal.aborted && isCurrent(),
      '主体资料保存已停止，请重新核对原申请',
    );

  async function requireSameBasis(): Promise<void> {
    requireCurrent();
    await requireSubjectOwner(context, signal);
    const fresh = await readMerchantJourney(context, signal);
    requireCurrent();
    demand(merchantSubjectSource(fresh) === intent.source, '原认证主体或申请已变化，请刷新并重新确认');
    // The rules run once more on the fresh journey, because the source text leaves out some of
    // what they need, such as allowedActions.
    prepareMerchantSubject(fresh, context, fields, agreementAccepted);
  }

  async function send(): Promise<unknown> {
    // Splits failures in two: before the request nothing can have happened, after it the effect is
    // unknown unless the platform refused.
    let hasLeft = false;
    try {
      await journal.write(intent);
      // The record is read back before sending. If the app dies during the request, it is all that
      // tells the next start about the open save.
      demand(isSameJsonText(await journal.read(), intent), '原主体保存记录尚未可靠保留，本次未发送');
      requireCurrent();
      await requireSubjectOwner(context, signal);
      requireCurrent();
      hasLeft = true;
      return await merchantRequest(context, profileRoot(context), signal, { method: 'PUT', body: payload });
    } catch (error) {
      // Only a refusal proves that a save which left had no effect.
      if (!hasLeft || isRefusal(error) || isAccessRefusal(error)) {
        // Rejected lets the owner try again. A 409 ends here, while a 500 or a lost reply skips
        // this and stays pending.
        await journal.write({ ...intent, stage: 'rejected' });
      }
      throw error;
    }
  }

  // Comes before the journal, so a save with the flag shut leaves no record.
  requireCurrent();
  // The key joins the server, account and community, so saves for different communities don't hold
  // each other up.
  return exclusive(
    { space: 'merchant subject', key: JSON.stringify([API_URL, context.accountId, context.communityId]) },
    () => new MerchantSubjectError('原主体保存正在处理，请勿重复操作'),
    async () => {
      demand(
        (await journal.read())?.stage !== 'pending',
        '原主体保存结果待核对，请先查询当前平台主体，不要重复保存',
      );
      await requireSameBasis();
      const saved = checkedProfile(await send(), context.communityId);
      // A mismatch throws outside send, so the record stays pending: the platform did answer, but
      // not with this save. On a first save profileId is null and whatever id comes back is
      // accepted.
      demand(
        saved.id === (profileId ?? saved.id) &&
          saved.subjectType === payload.subjectType &&
          saved.businessAddress === payload.businessAddress &&
          saved.settlementAccountType === payload.settlementAccountType &&
          saved.legalRepresentativeName === fields.legalRepresentativeName.trim() &&
          saved.status === 'draft' &&
          saved.agreementVersion === payload.agreementVersion,
        '主体保存回执不完整，请保留原记录并查询当前平台主体',
      );
      // Called for its check alone. Without a readable revision the next save would have nothing
      // to build on, so the receipt counts as incomplete.
      profileRevision(saved);
      await journal.write({ ...intent, stage: 'confirmed' });
      // The record is already confirmed at this point. A caller that has moved on gets an error
      // instead of a result, but isn't blocked later.
      requireCurrent();
      return saved;
    },
  );
}
