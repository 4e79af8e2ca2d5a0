/*
 * Builds the nested secure application from the flat texts and references of a draft, then checks
 * that it is complete. Each text is checked alone as it is placed; rules that span several fields
 * follow once the tree stands. These later checks read the draft by flat key for texts, and the
 * tree for owners, materials and the sole-owner answer.
 */
import { readInstant } from '../../../core/dateTime';
import { type JsonRecord, recordOf } from '../../../core/json';
import { demand, isOneLine, requiredText } from './fieldRules';
import type { MerchantApplicationDraft } from './merchantApplicationDraft';
import type { MerchantFieldSpec } from './merchantFields';
import { holdsSeveral, merchantSecureFields } from './merchantSecureFields';

const REQUIRED = [
  'legalRepresentativeIdNumber',
  'legalRepresentativeIdCardPeriodBegin',
  'legalRepresentativeIdCardPeriodEnd',
  'contact.name',
  'contact.mobilePhone',
  'contact.email',
  'servicePhone',
  'settlement.settlementId',
  'settlement.qualificationType',
  'settlement.accountBank',
];
/**
 * Enterprises and sole proprietors must give these two, and other subjects the three of
 * CERTIFICATE.
 */
const LICENCE = ['businessLicensePeriodBegin', 'businessLicensePeriodEnd'];
const CERTIFICATE = ['certificatePeriodBegin', 'certificatePeriodEnd', 'certificateType'];
const OF_EACH_OWNER = ['name', 'idNumber', 'idCardAddress', 'idCardPeriodBegin', 'idCardPeriodEnd'];

const isDay = (text: string) => readInstant(`${text}T00:00:00Z`) !== null;

function valueOf({ key, max = 128, choices }: MerchantFieldSpec, text: string): string | boolean {
  demand(
    text.length <= max && isOneLine(text) && (choices?.includes(text) ?? true),
    '安全资料格式不正确，请核对后重试',
  );
  // Only the end of a period may be open, so '长期' in a 'PeriodBegin' field fails the date check.
  const isOpenEnd = key.endsWith('PeriodEnd') && text === '长期';
  if (/Period(?:Begin|End)$/.test(key)) demand(isOpenEnd || isDay(text), '请使用有效的年-月-日日期');
  // The form holds this choice as text, while the application carries a boolean.
  return key === 'legalRepresentativeIsSoleUbo' ? text === 'true' : text;
}

/** Puts what was entered at the paths of its keys. The beneficial owners may have gaps between them. */
function grow({ secure, references }: MerchantApplicationDraft) {
  const tree: JsonRecord = {};
  const owners: (JsonRecord | undefined)[] = [];

  function place(key: string, value: unknown): void {
    // 'servicePhone' has only a head, 'contact.email' has head and inner, and 'uboList.1.name'
    // fills all three.
    const [head = key, inner, ofOwner] = key.split('.');
    if (ofOwner) {
      (owners[Number(inner)] ??= {})[ofOwner] = value;
      tree[head] = owners;
    } else tree[head] = inner ? { ...recordOf(tree[head]), [inner]: value } : value;
  }

  for (const field of merchantSecureFields) {
    // Blank fields get no key at all in the tree.
    const text = secure[field.key]?.trim();
    if (text && !field.document) place(field.key, valueOf(field, text));
  }
  for (const [key, held] of Object.entries(references)) place(key, holdsSeveral(key) ? [...held] : held[0]);
  return { tree, owners };
}

/** The secure application of a full save, from a draft whose references have been checked. */
export function secureApplicationOf(draft: MerchantApplicationDraft): JsonRecord {
  const { tree, owners } = grow(draft);
  const typed = (key: string) => draft.secure[key] ?? '';

  for (const key of REQUIRED) requiredText(typed(key));
  demand(
    /^\S+@[^\s@]+\.[^\s@]+$/.test(typed('contact.email')) &&
      /^\d{11}$/.test(typed('contact.mobilePhone')) &&
      /^[\d+-]{5,20}$/.test(typed('servicePhone')),
    '请核对联系人邮箱和电话号码',
  );
  demand(typed('legalRepresentativeIdNumber').length >= 4, '请核对负责人证件号码');

  const hasLicence = ['enterprise', 'sole_proprietor'].includes(draft.subjectType);
  for (const key of hasLicence ? LICENCE : CERTIFICATE) requiredText(typed(key));

  // Compared with false itself, so an unanswered question, which is undefined, asks for no owners.
  demand(tree.legalRepresentativeIsSoleUbo !== false || owners.length > 0, '请补充受益所有人资料');
  // entries() also visits gaps: if only owner 1 was filled in, index 0 yields undefined and is
  // refused.
  for (const [index, owner] of owners.entries()) {
    demand(owner, '请按顺序填写受益所有人资料');
    for (const key of OF_EACH_OWNER) requiredText(typed(`uboList.${index}.${key}`));
    demand(owner.idFrontReference, '请补充受益所有人证件材料');
  }

  const { financeType, licenseReferences } = recordOf(tree.financeInstitution);
  demand(!financeType || licenseReferences, '请补充金融机构许可证');
  return tree;
}
