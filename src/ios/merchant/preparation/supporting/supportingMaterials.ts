/*
 * Keeps the supporting images of a merchant application as a draft on the phone, checks whatever
 * is read back, and turns the draft into groups for display. The field table drives the rest: its
 * keys are the kinds, `max` bounds a kind's list, and `target` goes into the groups. A draft
 * belongs to one subject (context, profile and subject type), and both the storage and the plan
 * pass it through `checkedSupportingDraft`. Nothing is uploaded here, so groups say `not_uploaded`
 * and the plan is not ready for submission.
 */
import { isKeyOf, isRecord } from '../../../../core/json';
import { is } from '../../../../core/shape';
import type { MerchantMaterialFile } from '../../onboarding/material/inspectMerchantMaterial';
import { headOf, headShape } from '../../onboarding/merchantAccess';
import { areDistinctFiles, inspectAgain, isImage, wholeFile } from '../section/boundFiles';
import { broken, demand } from '../section/sectionRules';
import { checkedLater, sectionStore, type Subject, subjectShape, subjectSlug } from '../section/sectionStore';

/**
 * A kind added here also needs an empty list in `emptySupportingDraft`, and it counts as active
 * until `supportingMaterialActive` gets a rule for it.
 */
export const supportingMaterialFields = {
  certificateLetter: { label: '法人登记证书函', target: 'certificateLetterReference', max: 1 },
  legalCommitment: { label: '负责人开户承诺函', target: 'additional.legalPersonCommitmentReference', max: 1 },
  industryQualification: { label: '行业资质图片', target: 'sales.qualificationReferences', max: 5 },
  websiteAuthorization: { label: '网站授权函', target: 'sales.webAuthorisationReference', max: 1 },
};
export type SupportingKind = keyof typeof supportingMaterialFields;

const isKind = (name: string) => isKeyOf(supportingMaterialFields, name);
export const supportingKinds = () => Object.keys(supportingMaterialFields).filter(isKind);

export interface SupportingDraft extends ReturnType<typeof headOf> {
  profileId: string;
  subjectType: string;
  files: Record<SupportingKind, MerchantMaterialFile[]>;
}

export function supportingMaterialActive(
  kind: SupportingKind,
  subjectType: string,
  businessScope: string,
  salesScenes: readonly string[],
): boolean {
  if (kind === 'certificateLetter') return ['institution', 'government'].includes(subjectType);
  if (kind === 'industryQualification') return businessScope === 'digital_content';
  // `legalCommitment` ends up here and is active for every subject. `websiteAuthorization` needs
  // 'web' among the scenes: ['app'] gives false, ['app', 'web'] gives true.
  return kind !== 'websiteAuthorization' || salesScenes.includes('web');
}

export const emptySupportingDraft = (...[context, profileId, subjectType]: Subject): SupportingDraft => ({
  ...headOf(context),
  profileId,
  subjectType,
  files: { certificateLetter: [], legalCommitment: [], industryQualification: [], websiteAuthorization: [] },
});

export const checkedFile = (file: unknown): MerchantMaterialFile =>
  wholeFile.where(isImage).require(file, broken('此类办理材料请选择完整JPG、PNG或BMP图片，每张不超过5MB'));

export const inspectSupportingImage = async (file: MerchantMaterialFile) => inspectAgain(checkedFile(file));

/**
 * Builds a new draft from the accepted parts and doesn't hand back the stored object. The files
 * record may hold known kinds and no other key; the loop then judges the list of each kind.
 */
export function checkedSupportingDraft(value: unknown, ...subject: Subject): SupportingDraft {
  const [context, profileId, subjectType] = subject;
  const stored = is
    .exact({
      ...headShape(context),
      profileId: is.equal(profileId),
      subjectType: subjectShape(subjectType),
      files: is.either(isRecord).where((files) => Object.keys(files).every(isKind)),
    })
    .require(value, broken('本机补充材料记录无法核对，原记录已保留'));
  const draft = emptySupportingDraft(...subject);
  for (const kind of supportingKinds()) {
    // Counts are checked before the files themselves: `industryQualification` takes 0 to 5 files,
    // the other kinds 0 or 1.
    const files = is
      .list(checkedLater, 0, supportingMaterialFields[kind].max)
      .require(stored.files[kind], broken('补充材料数量不符合要求，请保留原记录核对'))
      .map(checkedFile);
    demand(areDistinctFiles(files), '同类材料存在重复关联，请检查');
    // Just the certificate letter is refused here, because it depends on the subject type alone,
    // which is part of the draft. The empty scope and scenes aren't looked at for this kind. Files
    // of the other kinds stay in the draft when scope or scenes change, and `supportingGroups`
    // marks their group inactive.
    demand(
      kind !== 'certificateLetter' ||
        files.length === 0 ||
        supportingMaterialActive(kind, subjectType, '', []),
      '此主体不适用法人登记证书函，请核对原材料',
    );
    draft.files[kind] = files;
  }
  return draft;
}

export const supportingGroups = (
  draft: SupportingDraft,
  businessScope: string,
  salesScenes: readonly string[],
) =>
  supportingKinds().map((kind) => ({
    kind,
    ...supportingMaterialFields[kind],
    active: supportingMaterialActive(kind, draft.subjectType, businessScope, salesScenes),
    files: draft.files[kind],
    referenceStatus: 'not_uploaded',
  }));
export type SupportingGroup = ReturnType<typeof supportingGroups>[number];

export function supportingMaterialPlan(
  draft: SupportingDraft,
  ...[context, profileId, subjectType, businessScope, salesScenes]: [...Subject, string, readonly string[]]
) {
  // The draft is checked again although it is typed, so one that belongs to another profile or
  // subject type fails before a group is built.
  const checked = checkedSupportingDraft(draft, context, profileId, subjectType);
  return { readyForSubmission: false, groups: supportingGroups(checked, businessScope, salesScenes) };
}

export const supportingDraftStorage = (...subject: Subject) =>
  sectionStore<SupportingDraft>(`ios_merchant_supporting_${subjectSlug(...subject)}`, subject[0], {
    check: (value) => checkedSupportingDraft(value, ...subject),
    maxLength: 30_000,
    tooLargeToRead: broken('本机补充材料记录过大，请保留原记录'),
    tooLargeToWrite: broken('本机补充材料记录过大，请减少材料后重试'),
  });
