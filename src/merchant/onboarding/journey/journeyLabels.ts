export const merchantApplicationLabels = {
  draft: '资料草稿',
  submitted: '已提交微信',
  reviewing: '微信审核中',
  supplement_required: '需要补充材料',
  authorization_required: '需要完成微信确认',
  approved: '微信进件已通过',
  rejected: '微信审核未通过',
  closed: '申请已关闭',
} as const;

export const settlementChangeLabels = {
  pending_first_review: '等待初审',
  pending_second_review: '等待复审',
  provider_submitting: '正在提交支付机构',
  provider_unknown: '支付机构结果待确认',
  provider_reviewing: '支付机构审核中',
  effective_account_verifying: '新账户核验中',
  verification_failed: '新账户核验未通过',
  active: '新账户已生效',
  rejected: '申请未通过',
  failed: '账户变更未完成',
} as const;

/** In the order of the checklist. */
export const materialLabels = {
  subject_qualification: '主体资质',
  legal_representative_identity: '法定代表人证件',
  business_information: '经营信息',
  industry_qualification: '行业资质',
  settlement_account: '结算账户',
  sales_scene: '经营场景',
  supplementary_materials: '补充材料',
  notice_and_consent: '申请须知与同意',
  opening_intent: '开户意愿确认',
  secure_application: '完整安全进件资料',
} as const;

export const journeySteps = [
  { key: 'channel_selection', label: '选择收款渠道' },
  { key: 'merchant_verification', label: '商户实名认证' },
  { key: 'provider_onboarding', label: '微信商户进件' },
] as const;
