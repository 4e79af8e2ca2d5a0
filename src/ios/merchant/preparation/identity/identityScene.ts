/*
 * Defines the draft for the responsible person's document and business scope, the rule that builds
 * the section to send, and its storage. `identitySceneSection` works through the document, its
 * period, the licence or certificate, the scope and the consent in turn, throwing at the first
 * failure. Storage tests just the shape and binding, so an unfinished draft can be kept. The form
 * and the pre-check share the rule, the latter passing its own day.
 */
import { API_URL } from '../../../../core/api';
import { ensure, fault } from '../../../../core/ensure';
import { keySlug } from '../../../../core/journal/keySpellings';
import { is } from '../../../../core/shape';
import { headOf, headShape } from '../../onboarding/merchantAccess';
import { businessScope as knownScope } from '../../onboarding/merchantForm';
import { blankTexts, dateField, field, idNumberField, textsOf } from '../section/fieldTable';
import { broken, demand, supportsIdentitySceneSubject, todayInUtc } from '../section/sectionRules';
import { isKnownSubject, sectionStore, type Subject } from '../section/sectionStore';
import {
  certificateOptions,
  ID_CARD,
  identityValidityPeriod,
  validateIdentityNumber,
} from './identityDocuments';

/**
 * Period keys must keep the pattern of document name plus `PeriodBegin` or `PeriodEnd`, because
 * the form and `takePeriod` build them from the name.
 */
export const identitySceneFields = {
  legalRepresentativeIdDocType: field('负责人证件类型', 64),
  legalRepresentativeIdNumber: idNumberField('负责人证件号码'),
  legalRepresentativeIdCardAddress: field('负责人证件住址', 512),
  legalRepresentativeIdCardPeriodBegin: dateField('负责人证件起始日'),
  legalRepresentativeIdCardPeriodEnd: dateField('负责人证件截止日'),
  businessLicensePeriodBegin: dateField('营业执照起始日'),
  businessLicensePeriodEnd: dateField('营业执照截止日'),
  certificateType: field('登记证书类型', 64),
  certificatePeriodBegin: dateField('登记证书起始日'),
  certificatePeriodEnd: dateField('登记证书截止日'),
  businessAdditionDescription: field('行业资质补充说明', 512),
};
export type IdentityField = keyof typeof identitySceneFields;
export const emptyIdentitySceneFields = () => blankTexts(identitySceneFields);

export const SCENE_LABELS = { official_account: '公众号', mini_program: '小程序', web: '网站', app: 'APP' };

/** The documents that have a field for their first day and one for their last. */
export type DatedDocument = 'legalRepresentativeIdCard' | 'businessLicense' | 'certificate';

/** The other subjects have a registration certificate. */
export const hasLicence = (subjectType: string) => ['enterprise', 'sole_proprietor'].includes(subjectType);

/**
 * Consent starts out unconfirmed. The draft's type is derived from this result, so members are
 * added here.
 */
export const emptyIdentitySceneDraft = (
  [context, merchantProfileId, subjectType]: Subject,
  businessScope: string,
) => ({
  ...headOf(context),
  merchantProfileId,
  subjectType,
  businessScope,
  openingIntentConfirmed: false,
  fields: emptyIdentitySceneFields(),
});
export type IdentitySceneDraft = ReturnType<typeof emptyIdentitySceneDraft>;

/** What doesn't apply to the subject or the scope is left out, even when it's filled in. */
export function identitySceneSection(
  fields: IdentitySceneDraft['fields'],
  subjectType: string,
  scope: string,
  isIntentConfirmed: boolean,
  today = todayInUtc(),
) {
  // All texts are read first, including ones the result later leaves out, so a faulty text in a
  // field that doesn't apply still fails the section.
  demand(
    supportsIdentitySceneSubject(subjectType) && textsOf(identitySceneFields).read(fields),
    '证件资料不完整或超出长度限制，请检查',
  );
  const { idDocType, idNumber } = validateIdentityNumber(
    fields.legalRepresentativeIdDocType,
    fields.legalRepresentativeIdNumber,
  );
  // Needed besides the form's shorter list of choices, since a stored draft may hold another
  // document type.
  demand(subjectType !== 'government' || idDocType === ID_CARD, '机关负责人须使用中国大陆居民身份证');
  // Starts with the tidied type and number; the steps below add what applies to the subject.
  const secureFields: Partial<typeof fields> & { additional?: { businessAdditionDescription: string } } = {
    legalRepresentativeIdDocType: idDocType,
    legalRepresentativeIdNumber: idNumber,
  };
  // For `certificate` it reads and writes `certificatePeriodBegin` and `certificatePeriodEnd`. If
  // the period is refused, neither is set.
  function takePeriod(document: DatedDocument, label: string): void {
    const begin = `${document}PeriodBegin` as const;
    const end = `${document}PeriodEnd` as const;
    [secureFields[begin], secureFields[end]] = identityValidityPeriod(
      fields[begin],
      fields[end],
      label,
      today,
    );
  }

  takePeriod('legalRepresentativeIdCard', '负责人证件');
  if (subjectType === 'enterprise') {
    const address = fields.legalRepresentativeIdCardAddress.trim();
    demand(address, '请填写负责人证件住址，最多512字');
    secureFields.legalRepresentativeIdCardAddress = address;
  }
  if (hasLicence(subjectType)) {
    // Both dates or neither: a blank start with a filled end gives false against true and is
    // refused, while two blanks leave the licence period out of the result.
    const isDated = !!fields.businessLicensePeriodBegin.trim();
    demand(isDated === !!fields.businessLicensePeriodEnd.trim(), '营业执照有效期起止日期必须同时填写');
    if (isDated) takePeriod('businessLicense', '营业执照');
  } else {
    // Searches only the types meant for this subject, so a code left from another subject type
    // isn't found and fails.
    const type = certificateOptions(subjectType).find(({ code }) => code === fields.certificateType);
    demand(type, '请选择与主体匹配的登记证书类型');
    secureFields.certificateType = type.code;
    takePeriod('certificate', '登记证书');
  }
  // The consent is tested after the scope, because it is given for that scope.
  const businessScope = knownScope.require(scope, broken('请先在基础资料中选择实际经营范围'));
  demand(isIntentConfirmed, '请确认所选经营范围及开户意愿');
  const businessAdditionDescription = fields.businessAdditionDescription.trim();
  // The description is optional even for digital content, and when blank no `additional` member is
  // sent.
  if (businessScope === 'digital_content' && businessAdditionDescription) {
    secureFields.additional = { businessAdditionDescription };
  }
  // The literal true is right here, as the demand above has already refused an unconfirmed intent.
  return { businessScope, openingIntentConfirmed: true, secureFields };
}

export function identitySceneStorage(...subject: Subject) {
  // Runs before the key is built, so no record is opened for an incomplete or unknown subject.
  ensure(isKnownSubject(...subject), '请先核对账号与原主体');
  const [context, profileId, subjectType] = subject;
  const shape = is.exact({
    ...headShape(context),
    merchantProfileId: is.equal(profileId),
    subjectType: is.equal(subjectType),
    businessScope: is.either(is.equal(''), knownScope),
    openingIntentConfirmed: is.boolean,
    fields: textsOf(identitySceneFields),
  });
  // The subject type is in the key as well as in the shape: after a change of type a separate
  // record is opened and the earlier one isn't overwritten.
  const slug = keySlug([API_URL, context.communityId, profileId, subjectType].join(':'));
  return sectionStore<IdentitySceneDraft>(`ios_merchant_identity_${slug}`, context, {
    check: (value) => shape.require(value, fault('本机证件资料无法读取，原记录已保留')),
    maxLength: 12_000,
    tooLargeToWrite: fault('本组资料过大，请检查后重试'),
  });
}
