/*
 * Checks an onboarding draft and turns it into the JSON bodies of two requests, one for the
 * merchant profile and one for the application. Checks run while the body is put together, and
 * each carries the sentence that the user is to read, so their order decides which problem is
 * named first. The application body has two endings: a full rewrite of the secure data, or just
 * the two sales materials that can be saved without it. References are checked before that choice,
 * because both endings rely on lists that have passed.
 */
import { areDistinct } from '../../../core/areDistinct';
import { isOneOf, type JsonRecord } from '../../../core/json';
import { isBareHttps } from '../../../core/url';
import { demand, requiredText } from './fieldRules';
import type { MerchantApplicationDraft } from './merchantApplicationDraft';
import { businessScopes, merchantProfileFields, merchantScenes, merchantSubjects } from './merchantFields';
import { holdsSeveral, MAX_REFERENCES, merchantSecureFields } from './merchantSecureFields';
import { secureApplicationOf } from './secureApplication';

/**
 * Web is absent because it is described by an address and not by an AppID.
 */
const APP_ID_FIELDS = [
  ['app', 'appAppId'],
  ['official_account', 'officialAccountAppId'],
  ['mini_program', 'miniProgramAppId'],
] as const;

export function merchantProfileBody(draft: MerchantApplicationDraft): JsonRecord {
  const { subjectType, accountType, profile } = draft;
  demand(
    isOneOf(merchantSubjects, subjectType) && draft.agreementAccepted,
    '请确认主体类型并阅读、同意商户入网及结算协议',
  );
  // A sole proprietor may settle to either kind of account, while an enterprise with 'operator' is
  // refused here.
  demand(accountType !== 'operator' || subjectType === 'sole_proprietor', '非个体工商户只能使用对公结算账户');
  return {
    ...Object.fromEntries(
      merchantProfileFields.map(({ key, min, max }) => [key, requiredText(profile[key], min, max)]),
    ),
    subjectType,
    settlementAccountType: accountType,
    agreementVersion: '2026-08-wechat-merchant-v1',
    agreementAccepted: true,
  };
}

export function merchantApplicationBody(draft: MerchantApplicationDraft): JsonRecord {
  const { businessScope, replaceSecure, scenes } = draft;
  demand(draft.openingIntentConfirmed, '请由负责人本人确认开户意愿');
  demand(businessScope === '' || isOneOf(businessScopes, businessScope), '请选择实际业务范围');
  demand(!replaceSecure || isOneOf(merchantSubjects, draft.subjectType), '请先核对认证主体类型');
  // Equal lengths prove that the scenes are both known and distinct: ['web', 'web'] leaves one
  // known scene against two given, and so does ['web', 'other'].
  const known = merchantScenes.filter((scene) => scenes.includes(scene));
  demand(scenes.length > 0 && known.length === scenes.length, '请选择实际经营场景');

  // An empty businessScope spreads nothing, so the key is absent from the body instead of being
  // sent as ''.
  const body = {
    merchantShortName: requiredText(draft.application.merchantShortName, 1, 64),
    contactType: 'legal_representative',
    salesScenes: [...scenes],
    openingIntentConfirmed: true,
    ...(businessScope && { businessScope }),
    ...sceneFieldsOf(draft),
  };
  // An empty list is refused too, so a field without materials must have no entry in references at
  // all.
  for (const [key, held] of Object.entries(draft.references)) {
    demand(areReferencesOf(key, held), '安全材料引用无效，请重新选择材料');
  }
  return {
    ...body,
    ...(replaceSecure ? { secureApplication: secureApplicationOf(draft) } : salesMaterialsOf(draft)),
  };
}

function sceneFieldsOf({ scenes, application }: MerchantApplicationDraft): Record<string, string> {
  const fields: Record<string, string> = {};
  if (scenes.includes('web')) {
    fields.websiteUrl = requiredText(application.websiteUrl, 1, 500);
    demand(isBareHttps(fields.websiteUrl), '请填写有效的 HTTPS 经营网站');
  }
  for (const [scene, key] of APP_ID_FIELDS) {
    if (!scenes.includes(scene)) continue;
    fields[key] = requiredText(application[key], 1, 18);
    // The two letters and sixteen characters make up the full 18 that requiredText lets through.
    demand(/^wx[A-Za-z0-9]{16}$/.test(fields[key]), '请填写对应经营场景的有效 AppID');
  }
  return fields;
}

const areReferencesOf = (key: string, held: string[]) =>
  merchantSecureFields.some((field) => field.key === key && field.document) &&
  held.length >= 1 &&
  held.length <= (holdsSeveral(key) ? MAX_REFERENCES : 1) &&
  areDistinct(held) &&
  held.every((reference) => /^[mk]doc1\.[\w.-]{8,16378}$/.test(reference));

/** Two kinds of material can be saved without writing the secure application anew. */
function salesMaterialsOf({ references }: MerchantApplicationDraft): JsonRecord {
  // Whatever is left in others belongs to the secure application, so it is refused here and not
  // silently dropped.
  const {
    'sales.webAuthorisationReference': authorisation,
    'sales.qualificationReferences': qualifications,
    ...others
  } = references;
  demand(Object.keys(others).length === 0, '补充这些材料需要完整填写安全资料');
  return {
    ...(authorisation && { webAuthorisationReference: authorisation[0] }),
    ...(qualifications && { qualificationReferences: [...qualifications] }),
  };
}
