/*
 * Keeps one device record per account, community and server address, naming the latest save
 * request and its stage. `begin` stores a pending record before anything is sent, and `finish`
 * moves it to a saved stage once a reply has been checked against the record's binding. While a
 * record is pending no other save can begin, so an unanswered request stays available for a
 * look-up.
 */
import { API_URL } from '../../../../core/api';
import { isIsoDateTime } from '../../../../core/dateTime';
import { isVersionedUuid, uuid } from '../../../../core/ids';
import { isSameJsonText, parseJsonRecord } from '../../../../core/json';
import { type Checked, is } from '../../../../core/shape';
import { deviceRecord } from '../../../finance/deviceRecord';
import { headShape, type MerchantContext } from '../../onboarding/merchantAccess';
import { draftRevision } from '../../onboarding/merchantForm';
import { applicationNo, type MerchantDraftContextV1 } from './draftContext';
import { insist, invalid } from './merchantDraftV1Error';

const bindingShape = is.exact({
  requestId: isVersionedUuid,
  expectedMerchantProfileId: isVersionedUuid,
  expectedDraftRevision: draftRevision,
  expectedApplicationNo: is.nullable(applicationNo),
});
export type MerchantDraftBindingV1 = Checked<typeof bindingShape>;

/**
 * The address is part of the record, so one made against another server is refused. The journal
 * runs this on what it reads from the device as well.
 */
export const checkedDraftRecord = (value: unknown, context: MerchantContext) =>
  is
    .exact({
      ...headShape(context),
      api: is.equal(API_URL),
      binding: bindingShape,
      stage: is.oneOf(['pending', 'saved_current', 'saved_historical']),
    })
    .require(value, invalid);
export type MerchantDraftV1Record = ReturnType<typeof checkedDraftRecord>;

export function checkedMerchantDraftSaveResultV1(
  result: unknown,
  context: MerchantContext,
  record: MerchantDraftV1Record,
) {
  // The record is checked first, because the reply is then measured against its binding.
  const { binding } = checkedDraftRecord(record, context);
  // A receipt must be present exactly when the outcome is saved. If the reply claims to match the
  // current save, the receipt's number must equal the current one: WX1 against WX2 is invalid with
  // the claim, and accepted without it as a save since overtaken.
  return is
    .exact({
      version: is.equal(1),
      communityId: is.equal(context.communityId),
      merchantProfileId: is.equal(binding.expectedMerchantProfileId),
      requestId: is.equal(binding.requestId),
      outcome: is.oneOf(['saved', 'unknown']),
      receipt: is.nullable(
        is.exact({
          expectedDraftRevision: is.equal(binding.expectedDraftRevision),
          expectedApplicationNo: is.equal(binding.expectedApplicationNo),
          savedApplicationNo: applicationNo,
          savedApplicationRevision: is.integer(1),
          savedAt: isIsoDateTime,
        }),
      ),
      currentDraftRevision: draftRevision,
      currentApplicationNo: is.nullable(applicationNo),
      matchesCurrentSave: is.boolean,
      automaticRetryAllowed: is.equal(false),
    })
    .where(({ outcome, receipt }) => (outcome === 'saved') === (receipt !== null))
    .where(
      ({ matchesCurrentSave, receipt, currentApplicationNo }) =>
        !matchesCurrentSave || receipt?.savedApplicationNo === currentApplicationNo,
    )
    .require(result, invalid);
}
export type MerchantDraftSaveResultV1 = ReturnType<typeof checkedMerchantDraftSaveResultV1>;

/** The latest save of the whole application. It holds what names the request, and nothing of what was sent. */
export function merchantDraftV1Journal(context: MerchantContext) {
  const { accountId, communityId } = context;
  const check = (value: unknown) => checkedDraftRecord(value, context);
  // Characters other than letters and digits become underscores, which could make two addresses
  // look alike in the key. The `api` field of the record still tells them apart.
  const prefix = `ios_wechat_draft_v1_${API_URL.replace(/[^A-Za-z0-9]/g, '_')}_${communityId}`;
  const { key, read, change } = deviceRecord(prefix, accountId, check, { parse: parseJsonRecord });

  return {
    key,
    read,
    async begin(draftContext: MerchantDraftContextV1): Promise<MerchantDraftV1Record> {
      if (draftContext.version !== 1 || draftContext.communityId !== communityId) throw invalid();
      const binding = {
        requestId: uuid(),
        expectedMerchantProfileId: draftContext.merchantProfileId,
        expectedDraftRevision: draftContext.draftRevision,
        expectedApplicationNo: draftContext.applicationNo,
      };
      const begun = { version: 1, api: API_URL, accountId, communityId, binding, stage: 'pending' } as const;
      // The stage is tested inside the change, against the record being replaced. A finished
      // record is overwritten, while a pending one stops the save.
      await change((stored) => {
        insist(stored?.stage !== 'pending', 'pending', '有原资料保存结果尚待确认，请先查询原请求。');
        return begun;
      });
      return begun;
    },
    async finish(record: MerchantDraftV1Record, result: unknown, stillCurrent: () => boolean) {
      const { outcome, matchesCurrentSave } = checkedMerchantDraftSaveResultV1(result, context, record);
      // An unknown outcome proves nothing, so it must not end the pending stage.
      if (outcome !== 'saved') throw invalid();
      const finished = {
        ...record,
        stage: matchesCurrentSave ? 'saved_current' : 'saved_historical',
      } as const;
      // Both conditions are tested at the moment of writing: the owner is still there, and the
      // stored record belongs to this request. The stage need not be pending, so a later look-up
      // can turn saved_current into saved_historical.
      await change((stored) => {
        insist(stillCurrent(), 'inactive', '已离开原资料，保存回执不在当前页面生效；原请求保留。');
        if (!isSameJsonText(stored?.binding, record.binding)) throw invalid();
        return finished;
      });
      return finished;
    },
  };
}
