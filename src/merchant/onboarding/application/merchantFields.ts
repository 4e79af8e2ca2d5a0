/**
 * Holds the vocabulary of the onboarding form: the permitted codes, their Chinese labels and the
 * plain text fields with their limits. The code lists are the source of the union types, and the
 * label tables are keyed by those types, so a code added without a label does not compile. Field
 * lists are written without a group, which is then added to each entry.
 */
export interface MerchantFieldSpec {
  /** Of a secure field, the dotted path to its place in the secure application. */
  key: string;
  label: string;
  group: string;
  /**
   * Secure fields that leave this out are held to 128 characters when they are read.
   */
  max?: number;
  choices?: readonly string[];
  /** The field holds references to uploaded materials and no text. */
  document?: boolean;
}

export const merchantSubjects = [
  'sole_proprietor',
  'enterprise',
  'institution',
  'social_organization',
  'government',
] as const;
export type MerchantSubject = (typeof merchantSubjects)[number];

export const merchantSubjectLabels: Record<MerchantSubject, string> = {
  sole_proprietor: '个体工商户',
  enterprise: '企业',
  institution: '事业单位',
  social_organization: '社会组织',
  government: '政府机关',
};

export const merchantScenes = ['app', 'web', 'official_account', 'mini_program'] as const;
export type MerchantScene = (typeof merchantScenes)[number];

export const merchantSceneLabels: Record<MerchantScene, string> = {
  app: 'APP',
  web: '网站',
  official_account: '公众号',
  mini_program: '小程序',
};

export const businessScopes = ['community_services', 'digital_content'] as const;
export type BusinessScope = (typeof businessScopes)[number];

export const businessScopeLabels: Record<BusinessScope, string> = {
  community_services: '社群服务',
  digital_content: '数字内容',
};

export const PROFILE_GROUP = '主体资料';
export const BUSINESS_GROUP = '经营信息';

/**
 * Both limits are mandatory here because the profile body hands them straight to requiredText.
 */
export const merchantProfileFields: readonly (MerchantFieldSpec & { min: number; max: number })[] = [
  { key: 'legalRepresentativeName', label: '经营者、法定代表人或负责人姓名', min: 2, max: 100 },
  { key: 'businessCategory', label: '经营类目', min: 2, max: 100 },
  { key: 'businessAddress', label: '注册地址', min: 1, max: 512 },
  { key: 'servicePhoneMasked', label: '客服电话', min: 7, max: 32 },
  { key: 'contactPhoneMasked', label: '联系手机', min: 7, max: 32 },
].map((field) => ({ ...field, group: PROFILE_GROUP }));

/**
 * The application body states the limits 64, 500 and 18 itself, so a changed max must be changed
 * there as well.
 */
export const merchantApplicationFields: readonly MerchantFieldSpec[] = [
  { key: 'merchantShortName', label: '微信支付页商户简称', max: 64 },
  { key: 'websiteUrl', label: 'HTTPS 经营网站', max: 500 },
  { key: 'officialAccountAppId', label: '公众号 AppID', max: 18 },
  { key: 'miniProgramAppId', label: '小程序 AppID', max: 18 },
  { key: 'appAppId', label: '移动应用 AppID', max: 18 },
].map((field) => ({ ...field, group: BUSINESS_GROUP }));
