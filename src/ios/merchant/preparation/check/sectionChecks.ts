/*
 * Judges the drafts kept on the phone for contact, identity, beneficial owners and supporting
 * material against the merchant and scope now in use. A checker first rules out an unavailable
 * store, then a missing draft, and then runs the section's own rule. What it finds leaves through
 * the functions carried by the shared `Check`: `unreadable`, `issue`, `material` and finally
 * `prepare`. The identity checker also writes into `preparation.partial`, and the contact and
 * identity checkers answer a value once their section is prepared.
 */
import type { MerchantContext } from '../../onboarding/merchantAccess';
import type { JourneyProfile } from '../../onboarding/merchantJourney';
import { contactBankFields, contactBankSection } from '../contact/contactBank';
import {
  hasLicence,
  type IdentityField,
  identitySceneFields,
  identitySceneSection,
} from '../identity/identityScene';
import type { FieldTable } from '../section/fieldTable';
import { supportingMaterialFields, supportingMaterialPlan } from '../supporting/supportingMaterials';
import { uboApplicable } from '../ubo/uboDraft';
import { ownerLabel, uboPreparation } from '../ubo/uboPreparation';
import { type Findings, isClean, secure } from './findings';
import type { MerchantPreparationDrafts } from './preparationDrafts';

/**
 * The checkers destructure `issue`, `prepare` and the other inherited functions, so those must
 * work without `this`.
 */
export interface Check extends Findings {
  context: MerchantContext;
  profile: JourneyProfile;
  businessScope: string;
  drafts: MerchantPreparationDrafts;
  /**
   * One day shared by the identity and owner rules. The identity rule compares it as text with
   * YYYY-MM-DD dates, so it needs that same form.
   */
  today: string;
}

/** What a section's rule answers; null when it fails, or when its answer isn't fit to be sent. */
function passing<T>(rule: () => T, sentOf: (result: T) => unknown = (result) => result): T | null {
  // A thrown rule becomes null and its own sentence is lost, which is why callers report one
  // general message per section. `isClean` runs inside the try as well, so an exception there also
  // counts as a failure.
  try {
    const result = rule();
    return isClean(sentOf(result)) ? result : null;
  } catch {
    return null;
  }
}

/**
 * A draft of another account, community, profile or version is no basis for this check. Callers
 * treat it as unreadable, not as missing.
 */
const isBound = (
  { context, profile }: Check,
  record: { version: number; accountId: string; communityId: string; merchantProfileId: string },
) =>
  record.version === 1 &&
  record.accountId === context.accountId &&
  record.communityId === context.communityId &&
  record.merchantProfileId === profile.id;

/**
 * A text of spaces counts as blank. `NoInfer` takes the key type from the table alone, so a
 * required key the table lacks doesn't compile.
 */
const blanks = <Key extends string>(
  table: FieldTable<Key>,
  texts: Record<Key, string>,
  required: NoInfer<Key>[],
) =>
  required
    .filter((key) => !texts[key].trim())
    .map((key) => ({ key, message: `请填写${table[key].label}。` }));

/** Answers how many supplementary files a prepared section has. */
export function checkContact(check: Check): number | void {
  const { drafts, profile, issue, unreadable, prepare } = check;
  const { state, value: record } = drafts.contact;
  const field = secure('contact/settlement');
  // This comes before the test for a missing record, since a store that can't be read would
  // otherwise look like a draft never filled in.
  if (state === 'unavailable' || (record && !isBound(check, record))) return unreadable('contact');
  if (!record) return issue('contact', field, 'missing', '请填写并保留联系人与开户行本机草稿。');

  // Blanks don't end the check. An empty `accountBank` is reported under its own key here, then
  // fails the 2-character minimum in `contactBankSection`, so the general issue follows too.
  for (const { key, message } of blanks(contactBankFields, record.fields, ['contactEmail', 'accountBank'])) {
    issue('contact', `contactBank.${key}`, 'missing', message);
  }
  const section = passing(() => contactBankSection(record.fields, profile));
  if (!section) {
    return issue(
      'contact',
      field,
      'invalid',
      '联系人邮箱、银行名称或联行号格式未通过原表单校验，请返回该栏检查。',
    );
  }
  prepare('contact', section);
  return record.supplementaryMaterials.length;
}

/** Answers the document type of a prepared section. */
export function checkIdentity(check: Check): string | void {
  const { drafts, profile, businessScope, today, issue, unreadable, prepare, preparation } = check;
  const { subjectType } = profile;
  const { state, value: record } = drafts.identity;
  // Subject type and scope count as part of the binding: a draft kept for `community_services` is
  // unreadable once the scope is `digital_content`. The form refits such a draft, and it has to be
  // kept again before it passes here.
  const isForeign =
    record &&
    !(isBound(check, record) && record.subjectType === subjectType && record.businessScope === businessScope);
  if (state === 'unavailable' || isForeign) return unreadable('identity');
  if (!record) {
    return issue(
      'identity',
      secure('legalRepresentativeIdNumber'),
      'missing',
      '请填写并保留负责人证件、有效期和开户意愿草稿。',
    );
  }

  const { fields, openingIntentConfirmed } = record;
  const required: IdentityField[] = [
    'legalRepresentativeIdDocType',
    'legalRepresentativeIdNumber',
    'legalRepresentativeIdCardPeriodBegin',
    'legalRepresentativeIdCardPeriodEnd',
  ];
  // These additions mirror `identitySceneSection`. Licence dates aren't demanded for subjects with
  // a licence, because that rule lets both stay blank.
  if (subjectType === 'enterprise') required.push('legalRepresentativeIdCardAddress');
  if (!hasLicence(subjectType))
    required.push('certificateType', 'certificatePeriodBegin', 'certificatePeriodEnd');
  for (const { key, message } of blanks(identitySceneFields, fields, required)) {
    issue('identity', secure(key), 'missing', message);
  }
  if (!openingIntentConfirmed) {
    issue(
      'identity',
      'openingIntentConfirmed',
      'missing',
      '请在证件与经营资料栏确认本次经营范围及开户意愿。',
    );
  }
  const section = passing(() =>
    identitySceneSection(fields, subjectType, businessScope, openingIntentConfirmed, today),
  );
  if (!section) {
    return issue(
      'identity',
      secure('identity'),
      'invalid',
      '负责人证件、有效期或开户意愿未通过原表单校验，请返回该栏检查。',
    );
  }
  // The scope and the confirmed intent go into the partial result, while the document fields are
  // handed over apart through `prepare`. Neither happens unless the whole rule has passed.
  const { secureFields, ...confirmed } = section;
  Object.assign(preparation.partial, confirmed);
  prepare('identity', secureFields);
  return secureFields.legalRepresentativeIdDocType;
}

export function checkOwners({
  context,
  drafts,
  profile,
  today,
  issue,
  material,
  unreadable,
  prepare,
}: Check): void {
  const { state, value: record } = drafts.ubo;
  if (state === 'unavailable') return unreadable('ubo');
  // A subject without this duty is done when it has no draft. If a draft exists it still goes
  // through the rule below, which then decides `applicable`.
  if (!record && !uboApplicable(profile.subjectType)) return prepare('ubo');
  if (!record) {
    return issue(
      'ubo',
      secure('legalRepresentativeIsSoleUbo'),
      'missing',
      '请在最终受益人栏声明是否唯一受益人，并保留本机草稿。',
    );
  }

  // Just the people are put to `isClean`; the materials and flags of the result aren't. The
  // binding to the account and profile is left to `uboPreparation`, which gets both.
  const section = passing(
    () => uboPreparation(record, context, profile.id, profile.subjectType, today),
    ({ people }) => people,
  );
  if (!section) {
    return issue(
      'ubo',
      secure('uboList'),
      'invalid',
      '受益人声明、证件或原主体材料绑定未通过原表单校验，请返回该栏检查。',
    );
  }
  const { applicable, legalRepresentativeIsSoleUbo, people, materials } = section;
  // Images are reported one side at a time as required, with a count of 1 when bound and 0 when
  // not.
  for (const { destination, position, side, binding, state: imageState } of materials) {
    const label = `${ownerLabel(position)}证件${side === 'front' ? '正面' : '反面'}`;
    material(secure(destination), label, true, imageState, binding ? 1 : 0);
  }
  // `slot` is dropped so that it doesn't end up in the prepared list.
  const uboList = people.map(({ slot: _slot, ...person }) => person);
  prepare('ubo', applicable ? { legalRepresentativeIsSoleUbo, uboList } : {});
}

/** `scenes` is empty when the server hasn't named valid ones. */
export function checkSupporting(check: Check, scenes: string[]): void {
  const { context, drafts, profile, businessScope, issue, material, unreadable, prepare } = check;
  const { state, value: record } = drafts.supporting;
  const isDigital = businessScope === 'digital_content';
  if (state === 'unavailable') return unreadable('supporting');
  if (!record) {
    const { target, label } = supportingMaterialFields.industryQualification;
    // Digital content needs its industry qualification even when no draft exists, so that gap is
    // reported besides the missing draft.
    if (isDigital) material(secure(target), label, true, 'missing');
    return issue(
      'supporting',
      'supportingDraft',
      'missing',
      '尚无其他材料本机草稿；可选材料是否需补交仍以服务端要求为准。',
    );
  }

  // The second function answers null, so the plan itself isn't put to `isClean`; a rule that
  // throws makes the section unreadable, not invalid.
  const plan = passing(
    () => supportingMaterialPlan(record, context, profile.id, profile.subjectType, businessScope, scenes),
    () => null,
  );
  if (!plan) return unreadable('supporting');
  for (const { kind, target, label, active, files } of plan.groups) {
    // Without named scenes nobody can tell whether a website is involved, so the need stays
    // unknown instead of being reported as not applicable.
    if (kind === 'websiteAuthorization' && scenes.length === 0) {
      material(secure(target), label, 'unknown', 'requirement_unknown', files.length);
    } else {
      // An inactive group is `not_applicable` whatever files it holds, though their number is
      // still passed on.
      const whenActive = files.length > 0 ? 'local' : 'missing';
      const required = isDigital && kind === 'industryQualification';
      material(secure(target), label, required, active ? whenActive : 'not_applicable', files.length);
    }
  }
  // Digital content without a qualification file leaves the section unprepared. For another scope
  // it is prepared even with no files.
  if (!isDigital || record.files.industryQualification.length > 0) prepare('supporting');
}
