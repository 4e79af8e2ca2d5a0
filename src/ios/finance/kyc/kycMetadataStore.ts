/*
 * Keeps one small record per account on the device: the choice made in the form, and whatever was
 * begun without a confirmed outcome. New records pass the same check as stored ones, and each
 * change is worked out from the record that is stored at that moment. A material is marked as
 * uncertain by `beginMaterial`, and only `completeMaterial` takes that mark off.
 */
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { apiSlug, deviceRecord } from '../deviceRecord';
import { type KycChoice, type KycMaterialKind, kycMaterialLabels } from './kycFields';
import { kycTypeLabels } from './kycProfile';

/**
 * A missing list reads as an empty one. The set drops the repeats that arise when `write` joins
 * two lists.
 */
const readKinds = (value: unknown): KycMaterialKind[] => [
  ...new Set(
    is
      .list(is.keyOf(kycMaterialLabels))
      .require(value ?? [], refusal('原材料传送记录暂时无法确认，请联系支持')),
  ),
];

/** All that the phone keeps of a verification. Whatever else a record is given stays behind. */
const metadata = is.record({
  version: is.equal(1),
  type: is.keyOf(kycTypeLabels),
  identityOnly: is.boolean,
  hasPrivateDraft: is.boolean,
  submissionUnknown: is.boolean,
  /** Their upload was begun and never confirmed. */
  materialUncertain: is.readBy(readKinds),
});
export type KycMetadataRecord = Checked<typeof metadata>;

const check = (value: unknown) =>
  metadata.require(value, refusal('实名准备状态暂时无法恢复，请保留原记录并联系支持'));

export const preparedRecord = (
  { type, identityOnly }: KycChoice,
  materialUncertain: KycMaterialKind[] = [],
): KycMetadataRecord => ({
  version: 1,
  type,
  identityOnly,
  hasPrivateDraft: true,
  submissionUnknown: false,
  materialUncertain,
});

export function kycMetadataStore({ accountId }: FinancialSession) {
  const { key, read, change } = deviceRecord(`ios_kyc_${apiSlug()}`, accountId, check, {
    emptyIsNone: false,
  });
  return {
    key,
    read,
    /** It can add to what is in doubt, and never takes anything away from it. */
    async write(record: KycMetadataRecord): Promise<void> {
      // Checked first, so a malformed record is refused before the stored one is touched.
      const next = check(record);
      await change((stored) => ({
        ...next,
        submissionUnknown: stored?.submissionUnknown || next.submissionUnknown,
        materialUncertain: [...(stored?.materialUncertain ?? []), ...next.materialUncertain],
      }));
    },
    beginMaterial: (kind: KycMaterialKind, fields: KycChoice) =>
      change((stored) => {
        const uncertain = stored?.materialUncertain ?? [];
        // An unknown submission blocks every kind, while an uncertain material blocks only itself.
        if (stored?.submissionUnknown || uncertain.includes(kind)) {
          throw new Error('原材料或实名申请仍待核对，不能重复传送');
        }
        // Type and payout choice come from the form as it is now; the earlier doubts are carried
        // over.
        return preparedRecord(fields, [...uncertain, kind]);
      }),
    completeMaterial: (kind: KycMaterialKind) =>
      change((stored) => {
        if (!stored) throw new Error('原材料记录缺失，请联系支持');
        return { ...stored, materialUncertain: stored.materialUncertain.filter((other) => other !== kind) };
      }),
  };
}
