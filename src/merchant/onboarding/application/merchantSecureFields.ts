/*
 * Lists the secure fields of the application, grouped under the headings that the form uses as
 * tabs. One list serves both ends: the form takes labels and groups from it, and the secure
 * application is built by walking its keys. A dot in a key marks a level of nesting, so renaming a
 * key moves the value in what is sent. The ending of a key carries meaning as well: it marks
 * period dates, and it tells a single material from several.
 */
import { certificateLabels, financeLabels, identificationLabels } from './choiceLabels';
import type { MerchantFieldSpec } from './merchantFields';

/**
 * Callers leave the group out of their entries, and the type makes sure of it; it is added to a
 * copy of each one.
 */
const inGroup = (group: string, fields: Omit<MerchantFieldSpec, 'group'>[]): MerchantFieldSpec[] =>
  fields.map((field) => ({ ...field, group }));

/**
 * Taken from the label table, so that each choice offered has a label and a new label becomes a
 * choice by itself.
 */
const identificationTypes = Object.keys(identificationLabels);

/**
 * Describes one owner by its position, counted from 0. Index 1 gives the group '受益所有人 2' and keys
 * such as 'uboList.1.name', whose middle part later becomes the place in the owners array.
 */
function beneficialOwner(index: number): MerchantFieldSpec[] {
  const group = `受益所有人 ${index + 1}`;
  // The keys are written bare and prefixed afterwards, so the endings 'PeriodBegin', 'PeriodEnd'
  // and 'Reference' survive, and the rules that look at them apply to owners too.
  return inGroup(group, [
    { key: 'idDocType', label: `${group} 证件类型`, choices: identificationTypes },
    { key: 'name', label: '姓名', max: 100 },
    { key: 'idNumber', label: '证件号码', max: 64 },
    { key: 'idCardAddress', label: '证件住址', max: 512 },
    { key: 'idCardPeriodBegin', label: '证件有效期开始（年-月-日）', max: 10 },
    { key: 'idCardPeriodEnd', label: '证件有效期结束（年-月-日或长期）', max: 10 },
    { key: 'idFrontReference', label: '证件正面', document: true },
    { key: 'idBackReference', label: '证件反面', document: true },
  ]).map((field) => ({ ...field, key: `uboList.${index}.${field.key}` }));
}

/** What the server never gives back, and the phone never stores. */
export const merchantSecureFields: readonly MerchantFieldSpec[] = [
  ...inGroup('主体有效期', [
    { key: 'businessLicensePeriodBegin', label: '营业执照有效期开始（年-月-日）', max: 10 },
    { key: 'businessLicensePeriodEnd', label: '营业执照有效期结束（年-月-日或长期）', max: 10 },
    { key: 'certificatePeriodBegin', label: '登记证书有效期开始（年-月-日）', max: 10 },
    { key: 'certificatePeriodEnd', label: '登记证书有效期结束（年-月-日或长期）', max: 10 },
    { key: 'certificateType', label: '登记证书类型', choices: Object.keys(certificateLabels) },
  ]),
  ...inGroup('负责人证件', [
    { key: 'legalRepresentativeIdDocType', label: '负责人证件类型', choices: identificationTypes },
    { key: 'legalRepresentativeIdNumber', label: '负责人证件号码', max: 64 },
    { key: 'legalRepresentativeIdCardAddress', label: '证件住址', max: 512 },
    { key: 'legalRepresentativeIdCardPeriodBegin', label: '证件有效期开始（年-月-日）', max: 10 },
    { key: 'legalRepresentativeIdCardPeriodEnd', label: '证件有效期结束（年-月-日或长期）', max: 10 },
    {
      key: 'legalRepresentativeIdFrontReference',
      label: '负责人证件正面（可复用已认证身份证）',
      document: true,
    },
    {
      key: 'legalRepresentativeIdBackReference',
      label: '负责人证件反面（可复用已认证身份证）',
      document: true,
    },
    { key: 'certificateLetterReference', label: '登记证书补充证明', document: true },
  ]),
  ...inGroup('联系方式与结算', [
    { key: 'contact.name', label: '超级管理员姓名（须为负责人本人）', max: 100 },
    { key: 'contact.mobilePhone', label: '超级管理员手机', max: 20 },
    { key: 'contact.email', label: '超级管理员邮箱', max: 254 },
    { key: 'servicePhone', label: '实际客服电话', max: 20 },
    { key: 'settlement.settlementId', label: '结算规则 ID', max: 64 },
    { key: 'settlement.qualificationType', label: '行业资质类型', max: 200 },
    { key: 'settlement.accountBank', label: '开户银行', max: 128 },
    { key: 'settlement.bankBranchId', label: '开户支行编号', max: 128 },
    { key: 'settlement.bankName', label: '开户支行名称', max: 128 },
  ]),
  ...inGroup('受益所有人', [
    { key: 'legalRepresentativeIsSoleUbo', label: '负责人是否唯一受益所有人', choices: ['true', 'false'] },
  ]),
  ...[0, 1, 2, 3].flatMap(beneficialOwner),
  ...inGroup('经营场景材料', [
    { key: 'sales.appPageReferences', label: 'APP 经营页面截图', document: true },
    { key: 'sales.officialAccountPageReferences', label: '公众号经营页面截图', document: true },
    { key: 'sales.miniProgramPageReferences', label: '小程序经营页面截图', document: true },
    { key: 'sales.webAuthorisationReference', label: '网站授权函', document: true },
    { key: 'sales.qualificationReferences', label: '经营资质材料', document: true },
  ]),
  ...inGroup('特殊资质与补充', [
    {
      key: 'financeInstitution.financeType',
      label: '金融机构类型（非金融机构留空）',
      choices: Object.keys(financeLabels),
    },
    { key: 'financeInstitution.licenseReferences', label: '金融机构许可证', document: true },
    { key: 'additional.legalPersonCommitmentReference', label: '负责人承诺函', document: true },
    { key: 'additional.businessAdditionReferences', label: '补充业务材料', document: true },
    { key: 'additional.businessAdditionDescription', label: '补充说明', max: 512 },
  ]),
];

/**
 * Applies to keys ending in 'References'; one ending in 'Reference' takes a single material. The
 * body builder refuses a sixth reference.
 */
export const MAX_REFERENCES = 5;

/** Whether a document field takes several materials. */
export const holdsSeveral = (key: string): boolean => key.endsWith('References');
