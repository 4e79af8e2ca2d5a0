import { isUuidV4, uuid } from '../../../../core/ids';
import { type Checked, is } from '../../../../core/shape';
import { deviceRecord } from '../../../finance/deviceRecord';
import { communitySlug, headOf, headShape, type MerchantContext } from '../merchantAccess';
import { businessScope, draftRevision } from '../merchantForm';
import { MerchantApplicationError } from './merchantApplication';

const savePayload = is.exact({
  businessScope,
  contactType: is.equal('legal_representative'),
  expectedDraftRevision: draftRevision,
  merchantShortName: is.filled(64),
  openingIntentConfirmed: is.equal(true),
});
export type MerchantApplicationSavePayload = Checked<typeof savePayload>;

const journalOf = (context: MerchantContext) =>
  is.record({
    ...headShape(context),
    applicationNo: is.text(1, Infinity),
    key: isUuidV4,
    payload: savePayload,
    stage: is.oneOf(['pending', 'confirmed', 'rejected']),
  });
export type MerchantApplicationJournalRecord = Checked<typeof journalOf>;

/** The latest save of the base draft. A settled one stays until the next begins. */
export function merchantApplicationJournal(context: MerchantContext) {
  const { accountId } = context;
  const record = deviceRecord(`ios_merchant_application_${communitySlug(context)}`, accountId, (stored) =>
    journalOf(context).require(
      stored,
      () => new MerchantApplicationError('原开户保存记录无法核实，请保留记录并联系支持', 'invalid'),
    ),
  );

  return {
    read: record.read,
    async begin(applicationNo: string, payload: MerchantApplicationSavePayload) {
      const key = uuid();
      const begun = {
        ...headOf(context),
        applicationNo,
        key,
        payload,
        stage: 'pending',
      } as const;
      await record.change((stored) => {
        if (stored?.stage === 'pending') {
          throw new MerchantApplicationError('原保存结果仍待核实，请查询原记录，不要重复保存', 'pending');
        }
        if (!isUuidV4(key))
          throw new MerchantApplicationError('无法建立本次保存记录，尚未保存到平台', 'invalid');
        return begun;
      });
      return begun;
    },
    finish: (key: string, stage: 'confirmed' | 'rejected') =>
      record.change((stored) => {
        if (stored?.key === key && stored.stage === 'pending') return { ...stored, stage };
        throw new MerchantApplicationError('原保存记录已变化，请先核对', 'pending');
      }),
  };
}
