/**
 * Pairs each code for review, WeChat authorisation, setup and next step with the sentence shown
 * for it. The keys also give the union types and are the codes that the state reader accepts, so a
 * code that isn't listed here makes the whole state fail as invalid rather than show a blank.
 */
export const REVIEW_LABELS = {
  NOT_SUBMITTED: '尚未提交主体申请',
  PENDING_REVIEW: '平台审核中',
  APPROVED: '平台审核已通过',
  REJECTED: '平台审核未通过',
  REVIEW_REQUIRED: '主体资料变化，需重新审核',
  LEGACY_VERIFIED: '已有主体信息已核验',
};
export type BindingReviewStatus = keyof typeof REVIEW_LABELS;

export const PROVIDER_LABELS = {
  UNKNOWN: '微信授权状态待核对',
  NOT_INVITED: '尚未发起微信授权',
  INVITE_CREATED: '微信授权邀请已创建',
  AUTH_PENDING: '等待经营主体完成微信授权',
  TAX_APPROVAL_PENDING: '等待税务审核',
  ABILITY_CONFIRM_PENDING: '等待开票能力确认',
  BILLING_PERSON_PENDING: '等待开票人员确认',
  SECURITY_SETTING_PENDING: '等待安全设置',
  ENABLED: '微信开票授权已启用',
  FAILED: '微信授权未完成',
  SUSPENDED: '微信授权已暂停',
  DEAUTHORIZED: '微信授权已撤销',
  SECURITY_EXPIRED: '安全设置已过期',
  RESOURCE_EXPIRED: '开票资源已过期，请联系平台',
};
export type BindingProviderStatus = keyof typeof PROVIDER_LABELS;

export const SETUP_LABELS = {
  not_configured: '尚未配置开票条件',
  configured: '已配置，等待进一步核对',
  initializing: '开票条件准备中',
  ready: '开票条件已就绪',
  failed: '开票条件未准备完成，请联系平台',
  unknown: '开票条件待平台核对',
};
export type BindingSetupStatus = keyof typeof SETUP_LABELS;

/**
 * `guidanceLines` replaces the sentence for COMPLETE_TAX_AUTHORIZATION when the provider status
 * names a step at the tax office.
 */
export const NEXT_STEPS = {
  SUBMIT_APPLICATION: '请到网页版发票管理核对经营主体并提交平台审核。',
  WAIT_PLATFORM_REVIEW: '请等待平台审核，不需要重复提交。',
  RESUBMIT_APPLICATION: '请联系平台核对审核原因及经营主体资料。',
  WAIT_INVITATION: '请等待平台生成微信授权邀请。',
  SCAN_AUTHORIZATION: '请到网页版发票管理继续微信授权，本页不展示二维码。',
  COMPLETE_TAX_AUTHORIZATION: '请在微信侧完成税务授权，再返回核对进度。',
  CONTACT_PLATFORM: '请联系平台协助核对授权或开票资源，不需要自行购买或付款。',
  COMPLETE_CONFIGURATION: '请联系平台完成开票配置。',
  READY: '当前前置条件已就绪，具体发票仍按原审核流程办理。',
};
export type BindingNextAction = keyof typeof NEXT_STEPS;
