/*
 * Defines the merchant form: its choices, its length limits, its starting values and the test for
 * a complete one. There are two levels of strictness. The merchantForm shape accepts half-filled
 * forms, so that a draft can be kept, while validateMerchantForm demands the required fields and
 * well-formed optional ones.
 */
import { ensure } from '../../../core/ensure';
import { isDigest } from '../../../core/ids';
import { type Checked, is } from '../../../core/shape';
import { parseUrl } from '../../../core/url';

export const merchantSubjectNames = {
  sole_proprietor: '个体工商户',
  enterprise: '企业',
  institution: '事业单位',
  social_organization: '社会组织',
  government: '机关单位',
};
export type MerchantSubjectType = keyof typeof merchantSubjectNames;

export const subjectType = is.keyOf(merchantSubjectNames);
export const businessScope = is.oneOf(['community_services', 'digital_content']);
export const settlementAccountType = is.oneOf(['corporate', 'operator']);
export const draftRevision = is.either(isDigest);

/**
 * The shape below enforces these limits on stored drafts too, so lowering one makes a longer saved
 * draft unreadable.
 */
export const merchantFields = [
  { key: 'legalRepresentativeName', label: '法定代表人姓名', maxLength: 100 },
  { key: 'businessAddress', label: '经营地址', maxLength: 512 },
  { key: 'merchantShortName', label: '商户简称', maxLength: 40 },
  { key: 'websiteUrl', label: '经营网站（如有）', maxLength: 500 },
  { key: 'appAppId', label: '商家自己的微信开放平台 APPID（如有）', maxLength: 80 },
] as const;

export const merchantForm = is
  .record({
    businessScope: is.either(is.equal(''), businessScope),
    subjectType,
    settlementAccountType,
    legalRepresentativeName: is.string,
    businessAddress: is.string,
    merchantShortName: is.string,
    websiteUrl: is.string,
    appAppId: is.string,
  })
  .where((form) => merchantFields.every(({ key, maxLength }) => form[key].length <= maxLength));
export type MerchantForm = Checked<typeof merchantForm>;

/** What the base form and the platform's application have in common. */
export type MerchantBaseFields = Pick<MerchantForm, 'merchantShortName' | 'businessScope'>;

/**
 * Answers a new object on each call. It fits the shape but fails validation, because the scope and
 * the required texts are still empty.
 */
export const emptyMerchantForm = (): MerchantForm => ({
  businessScope: '',
  subjectType: 'enterprise',
  settlementAccountType: 'corporate',
  legalRepresentativeName: '',
  businessAddress: '',
  merchantShortName: '',
  websiteUrl: '',
  appAppId: '',
});

export function validateMerchantForm(form: MerchantForm): void {
  // Lengths are taken after trimming, so a single character padded with spaces isn't a name.
  ensure(
    form.businessScope &&
      form.legalRepresentativeName.trim().length >= 2 &&
      form.businessAddress.trim() &&
      form.merchantShortName.trim(),
    '请选择实际经营范围，并填写法定代表人姓名、经营地址和商户简称',
  );
  const site = parseUrl(form.websiteUrl);
  // The website may be left empty. Otherwise it must parse as HTTPS and carry neither a user name
  // nor a password.
  ensure(
    !form.websiteUrl || (site?.protocol === 'https:' && !site.username && !site.password),
    '经营网站需使用不含账号密码的 HTTPS 地址',
  );
  // Accepts nothing at all, or "wx" and 16 hexadecimal digits in either case. The value isn't
  // trimmed, so a trailing space fails.
  ensure(/^(wx[\da-f]{16})?$/i.test(form.appAppId), '请填写商家自己已登记的微信 APPID');
}
