/*
 * Decides whether a subject may be saved and builds the intent to be journalled and sent. The
 * account's approved verification gives the permitted types, adopting fills the form from the
 * platform's data, and preparing checks each rule in turn and throws the first sentence that
 * applies. The client prepares twice, on the journey shown and on a fresh one, and compares their
 * source texts in between. Nothing here stores or sends, so the panel can run the same rules as a
 * mere check.
 */
import { isOneOf } from '../../../../core/json';
import { isOneLine } from '../../../../merchant/onboarding/application/fieldRules';
import { EDITABLE_STATUSES } from '../application/merchantApplication';
import { headOf, type MerchantContext } from '../merchantAccess';
import {
  draftRevision,
  type MerchantForm,
  type MerchantSubjectType,
  settlementAccountType,
} from '../merchantForm';
import type { MerchantJourney } from '../merchantJourney';
import { AGREEMENT_VERSION, demand, hasFittingAccount, type MerchantSubjectIntent } from './subjectJournal';

const UNVERIFIED = '请先完成当前账号的商户主体实名认证';

/** The subject types that the account's approved verification covers. */
export function merchantSubjectChoices(
  { communityId, merchantVerification: verification }: MerchantJourney,
  context: MerchantContext,
): MerchantSubjectType[] {
  const isOwn = communityId === context.communityId && verification?.userId === context.accountId;
  // An empty list is how the callers learn that there is no usable verification, be it missing,
  // not approved or of another account or community.
  if (!isOwn || verification.status !== 'approved') return [];
  if (verification.type === 'sole_proprietor') return ['sole_proprietor'];
  return verification.type === 'company'
    ? ['enterprise', 'institution', 'social_organization', 'government']
    : [];
}

/** Two journeys with the same text are the same basis for a save. */
export function merchantSubjectSource(journey: MerchantJourney): string {
  const { merchantVerification: verification, merchantProfile: profile } = journey;
  const { application } = journey.providerApplication;
  // A missing value becomes null in the array but keeps its place, so two different gaps can't
  // give the same text. A property added here makes changes to it void a consent and stop a save.
  return JSON.stringify([
    journey.communityId,
    verification?.id,
    verification?.userId,
    verification?.status,
    verification?.type,
    verification?.legalNameMasked,
    verification?.payoutAccountMasked,
    verification?.reviewedAt,
    verification?.changePending,
    verification?.documents.businessLicense,
    profile?.id,
    profile?.updatedAt,
    profile?.draftRevision,
    profile?.subjectType,
    profile?.legalRepresentativeName,
    profile?.businessAddress,
    profile?.settlementAccountType,
    profile?.riskStatus,
    application?.status,
    application?.revision,
  ]);
}

/** The form with what the platform knows of the subject. */
export function adoptMerchantSubject(
  journey: MerchantJourney,
  context: MerchantContext,
  fields: MerchantForm,
): MerchantForm {
  const choices = merchantSubjectChoices(journey, context);
  const profile = journey.merchantProfile;
  demand(choices.length > 0, UNVERIFIED);
  // Without a profile the first choice is taken, so a verified company starts as enterprise. A
  // saved type is kept and must still be among the choices.
  const subjectType = profile ? profile.subjectType : choices[0];
  demand(isOneOf(choices, subjectType), '原商户与已认证主体类型不符，请核对原申请');
  // Matters for a sole proprietor alone. A missing or unknown account type becomes operator, and
  // the other types get corporate, as hasFittingAccount requires.
  const ownAccount = settlementAccountType.read(profile?.settlementAccountType) ?? 'operator';
  // Non-empty text from the platform wins over what was typed, and an empty one leaves the typed
  // text in place.
  return {
    ...fields,
    subjectType,
    legalRepresentativeName: profile?.legalRepresentativeName || fields.legalRepresentativeName,
    businessAddress: profile?.businessAddress || fields.businessAddress,
    settlementAccountType: subjectType === 'sole_proprietor' ? ownAccount : 'corporate',
  };
}

/**
 * Used on both sides of a save: for the revision that the request expects, and to make sure that
 * the receipt carries one.
 */
export function profileRevision(profile: { draftRevision?: unknown }): string {
  const revision = draftRevision.read(profile.draftRevision);
  demand(revision, '原主体版本尚未返回，暂不能保存，请刷新原申请');
  return revision;
}

export function prepareMerchantSubject(
  journey: MerchantJourney,
  context: MerchantContext,
  fields: MerchantForm,
  agreementAccepted: boolean,
): MerchantSubjectIntent {
  const { merchantVerification: verification, merchantProfile: profile } = journey;
  const { application } = journey.providerApplication;
  const choices = merchantSubjectChoices(journey, context);
  // Lengths are judged after trimming, and the trimmed texts are what the payload carries.
  const [name, address] = [fields.legalRepresentativeName.trim(), fields.businessAddress.trim()];

  demand(verification && choices.length > 0, UNVERIFIED);
  demand(!verification.changePending, '主体变更仍在审核，请先核对原实名认证结果');
  demand(verification.documents.businessLicense, '已认证档案缺少主体资格证件，请先补全实名认证材料');
  demand(
    journey.allowedActions.includes('save_merchant_profile'),
    '当前办理状态不允许保存主体资料，请刷新原申请',
  );
  // A missing profile passes, as on a first save. An existing one needs an id and one of the two
  // risk states, so suspended is refused.
  demand(
    !profile || (profile.id && isOneOf(['clear', 'supplement_required'], profile.riskStatus)),
    '原商户主体或风险状态尚未核实',
  );
  demand(
    !application || isOneOf(EDITABLE_STATUSES, application.status),
    '原申请已提交、已关闭或正在审核，请先核对办理状态',
  );
  demand(choices.includes(fields.subjectType), '主体类型必须与已通过的实名认证类别一致');
  demand(hasFittingAccount(fields), '企业及其他组织须使用同主体对公账户');
  // Joining the texts checks both for line breaks at once. An address such as 杭州\n西湖 fails, while
  // a break at its end has already been trimmed.
  demand(
    name.length >= 2 && name.length <= 100 && address && address.length <= 512 && isOneLine(name + address),
    '请在下方补齐负责人姓名和注册／经营地址',
  );
  // The payload leaves the name out once a profile exists, so a different name would be dropped
  // without a word if it weren't refused here.
  demand(
    !profile || name === profile.legalRepresentativeName,
    '负责人姓名应复用原主体资料，请先点击引用已认证主体',
  );
  const expectedDraftRevision = profile ? profileRevision(profile) : null;
  // Comes last, so that the owner hears about missing data before being asked for consent.
  demand(agreementAccepted, '请确认资料真实有效并同意商户入网及结算协议');

  // The profile id and the expected revision are both null on a first save and both set later,
  // which is the pairing that the journal demands.
  return {
    ...headOf(context),
    source: merchantSubjectSource(journey),
    profileId: profile?.id ?? null,
    payload: {
      expectedDraftRevision,
      subjectType: fields.subjectType,
      ...(!profile && { legalRepresentativeName: name }),
      businessAddress: address,
      settlementAccountType: fields.settlementAccountType,
      agreementVersion: AGREEMENT_VERSION,
      agreementAccepted: true,
    },
    stage: 'pending',
  };
}
