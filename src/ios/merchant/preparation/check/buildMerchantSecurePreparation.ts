/*
 * Builds the list of findings for one merchant from the journey, the base form and the drafts read
 * from the phone. It first settles whose profile this is, then lets each step add issues,
 * materials and checked values to one shared findings object. The steps run in the order of the
 * screen, and two of them hand a result on: the contact step the number of supplements, the
 * identity step the type of document. Nothing is read or sent here, so the same input on the same
 * day gives the same findings.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { isKeyOf, isOneOf } from '../../../../core/json';
import { EDITABLE_STATUSES } from '../../onboarding/application/merchantApplication';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { businessScope, draftRevision, type MerchantBaseFields } from '../../onboarding/merchantForm';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import { FOREIGN_PASSPORT, ID_CARD } from '../identity/identityDocuments';
import { SCENE_LABELS } from '../identity/identityScene';
import type { MerchantDraftContextV1 } from '../save/draftContext';
import { supportsIdentitySceneSubject, todayInUtc } from '../section/sectionRules';
import { createFindings, isClean, type MerchantSecurePreparation, secure } from './findings';
import type { MerchantPreparationDrafts } from './preparationDrafts';
import { type Check, checkContact, checkIdentity, checkOwners, checkSupporting } from './sectionChecks';

/** Every check of a verified merchant ends with an issue on this field. The plan for a save leaves it out. */
export const CLOSING_ISSUE = 'verifiedMaterialReferences';

/** A scene, the field and label of its screenshots, and how many it must have. */
const SCREENSHOTS = [
  ['app', 'appPageReferences', 'APP首页、尾页、应用内与支付页四张截图', 4],
  ['official_account', 'officialAccountPageReferences', '公众号页面截图', 1],
  ['mini_program', 'miniProgramPageReferences', '小程序页面截图', 0],
] as const;

/** The scenes that the server has named; none unless all of them are known and distinct. */
export function salesScenesOf(journey: MerchantJourney, draftContext?: MerchantDraftContextV1): string[] {
  // A draft context overrides the application: its one scene is used and the application's list
  // isn't looked at.
  if (draftContext) return [draftContext.platformSalesScene.scene];
  const scenes = journey.providerApplication.application?.salesScenes ?? [];
  // One bad entry rejects the whole list: ['web', 'web'] gives [], which is then reported as
  // scenes not named yet.
  return areDistinct(scenes) && scenes.every((scene) => isKeyOf(SCENE_LABELS, scene)) ? scenes : [];
}

/**
 * Gives the profile only if it, the journey and the application belong to the context's community,
 * and the approved verification belongs to this account, with no change pending. A sole proprietor
 * needs a verification of that same type; every other supported subject needs 'company'.
 */
function verifiedProfile({ accountId, communityId }: MerchantContext, journey: MerchantJourney) {
  const { merchantProfile: profile, merchantVerification: verification, providerApplication } = journey;
  const isVerified =
    profile?.id &&
    [journey, providerApplication, profile].every((record) => record.communityId === communityId) &&
    supportsIdentitySceneSubject(profile.subjectType) &&
    verification?.id &&
    verification.userId === accountId &&
    verification.status === 'approved' &&
    !verification.changePending &&
    verification.type === (profile.subjectType === 'sole_proprietor' ? 'sole_proprietor' : 'company');
  return isVerified ? profile : null;
}

/** What the platform's state and earlier requests have to say against a save. */
function checkStanding({ profile, drafts, issue, preparation }: Check, journey: MerchantJourney): void {
  const { application } = journey.providerApplication;
  // The revision goes into `partial` only once it can be read. The payload of a save requires it,
  // so without one no save can be built.
  const revision = draftRevision.read(profile.draftRevision);
  if (revision) preparation.partial.expectedDraftRevision = revision;
  else
    issue(
      'source',
      'expectedDraftRevision',
      'contract',
      '原主体草稿版本尚未返回，当前只能准备资料，不能保存开户申请。',
    );

  if (!journey.allowedActions.includes('save_provider_application')) {
    issue(
      'source',
      'allowedActions.save_provider_application',
      'contract',
      '当前办理状态未允许保存开户资料，请先核对原申请。',
    );
  }
  // No application yet is fine. One that exists must still have an editable status.
  if (application && !isOneOf(EDITABLE_STATUSES, application.status)) {
    issue(
      'source',
      'application.status',
      'pending',
      '原申请已进入审核或其他办理阶段，预检查不会新建或重发申请。',
    );
  }
  if (application?.materialChecklist?.some(({ code, ready }) => code === 'secure_application' && ready)) {
    issue('original', 'secureApplication', 'pending', '原申请已有安全资料，本次本机预检查不替换或清除原件。');
  }

  // An unreadable record is reported as firmly as a pending one, since it can't show that no
  // earlier request is open.
  const { originalApplication, originalMaterial } = drafts;
  if (originalApplication === 'pending') {
    issue('original', 'originalApplicationRequest', 'pending', '原开户保存结果仍待核对，不会重发原提交。');
  } else if (originalApplication === 'unavailable') {
    issue(
      'original',
      'originalApplicationRequest',
      'invalid',
      '原开户保存记录无法读取，保留原记录，不能推定没有待处理申请。',
    );
  }
  // Both 'clear' and 'foreign' pass without an issue: an upload that is pending for another
  // profile doesn't hold up this one.
  if (originalMaterial === 'pending' || originalMaterial === 'unavailable') {
    const kind = originalMaterial === 'pending' ? 'pending' : 'invalid';
    issue(
      'original',
      'originalMaterial',
      kind,
      '原材料上传记录尚待核对，不会重复上传，也不会用作本次材料凭证。',
    );
  }
}

/**
 * The length is taken after trimming, but control characters are looked for in the text as typed.
 * A name with a leading tab therefore fails, although trimming would have removed the tab.
 */
function checkBaseFields({ issue, preparation: { partial } }: Check, fields: MerchantBaseFields): void {
  const name = fields.merchantShortName.trim();
  if (name && name.length <= 64 && isClean(fields.merchantShortName)) partial.merchantShortName = name;
  else issue('source', 'merchantShortName', 'missing', '请填写商户简称，最多64字。');

  if (businessScope.read(fields.businessScope)) partial.businessScope = fields.businessScope;
  else issue('identity', 'businessScope', 'missing', '请在基础资料中明确本次实际经营范围。');
}

/** Lists what still stands between the records on the phone and a whole application. It never submits one. */
export function buildMerchantSecurePreparation(
  context: MerchantContext,
  journey: MerchantJourney,
  fields: MerchantBaseFields,
  drafts: MerchantPreparationDrafts,
  today = todayInUtc(),
  draftContext?: MerchantDraftContextV1,
): MerchantSecurePreparation {
  const findings = createFindings();
  const { preparation, issue, material } = findings;
  const profile = verifiedProfile(context, journey);
  // Without a verified profile the check ends with this single issue. No section is marked as
  // prepared, and no draft is held against a subject that it may not belong to.
  if (!profile) {
    issue(
      'source',
      'merchantProfile',
      'invalid',
      '请先核对当前账号已认证的原商户主体；不会复用其他账号或社群资料。',
    );
    return preparation;
  }

  // The spread copies references, so each step that gets `check` writes to the same `preparation`
  // that is returned at the end.
  const check = { ...findings, context, profile, businessScope: fields.businessScope, drafts, today };
  checkStanding(check, journey);
  checkBaseFields(check, fields);
  const supplements = checkContact(check);
  const documentType = checkIdentity(check);

  const documents = journey.merchantVerification?.documents;
  // The draft context's own record of reusable documents comes first. Otherwise the verification's
  // documents serve, with businessLicense also under the name subjectRegistration, so that the
  // lines below read both alike.
  const onFile = draftContext?.reuse ?? { ...documents, subjectRegistration: documents?.businessLicense };
  const reused = (field: string, label: string, isOnFile?: boolean) =>
    material(field, label, true, isOnFile ? 'server_reuse_unverified' : 'missing');
  // The identity documents on file count only for an ID card. With a passport, or when the
  // identity step gives no type, the front is listed as missing even if the platform has one.
  const isIdCard = documentType === ID_CARD;
  reused('merchantVerification.documents.businessLicense', '主体资格证件', onFile.subjectRegistration);
  reused(secure('legalRepresentativeIdFrontReference'), '负责人证件正面', isIdCard && onFile.identityFront);
  // A foreign passport has no entry for a back. When the type isn't known, the back is still asked
  // for.
  if (documentType !== FOREIGN_PASSPORT) {
    reused(secure('legalRepresentativeIdBackReference'), '负责人证件反面', isIdCard && onFile.identityBack);
  }
  checkOwners(check);

  const scenes = salesScenesOf(journey, draftContext);
  if (scenes.length === 0) {
    issue(
      'supporting',
      'salesScenes',
      'contract',
      '首次申请的经营场景尚未由服务端返回，不能在本机默认为网站或APP。',
    );
  }
  checkSupporting(check, scenes);
  // A scene without a row, such as 'web', asks for no screenshots. For 'app' the material is
  // missing and so is its input, which makes two issues; for 'mini_program' the number is 0, so
  // its entry is optional and raises none.
  for (const [, name, label, needed] of SCREENSHOTS.filter(([scene]) => scenes.includes(scene))) {
    const field = secure(`sales.${name}`);
    material(field, label, needed > 0, 'missing');
    if (needed > 0) {
      issue(
        'supporting',
        `${field}.input`,
        'contract',
        `当前四个本机表单尚无${needed}张对应场景截图的绑定输入，不能伪造引用。`,
      );
    }
  }
  // Supplements are optional, yet once there are some they are listed as local files, and those
  // raise an `unverified` issue.
  if (supplements) {
    material(
      secure('additional.businessAdditionReferences'),
      '联系人栏补充材料',
      false,
      'local',
      supplements,
    );
  }
  // This has to stay the last issue added, since the position is part of what callers can count
  // on.
  issue(
    'supporting',
    CLOSING_ISSUE,
    'contract',
    '材料核验与原主体绑定尚未接通，预检查不会生成可提交申请或发送保存请求。',
  );
  return preparation;
}
