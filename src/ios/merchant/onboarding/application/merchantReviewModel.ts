import { areDistinct } from '../../../../core/areDistinct';
import { isDateTime, shortDateTime } from '../../../../core/dateTime';
import { fault } from '../../../../core/ensure';
import { userFacingNotice } from '../../../../core/messages/userFacing';
import { is } from '../../../../core/shape';

const STAGES = {
  profile: '主体资料',
  materials: '材料准备',
  provider_submission: '申请提交',
  provider_review: '微信审核',
  supplement: '补充资料',
  authorization: '核验与签约',
  capability_activation: '收款能力核对',
  completed: '开户流程完成',
};

const NEXT_STEPS = {
  draft: '请核对已保存的资料和待补齐清单；本页不会自动提交微信审核。',
  submitted: '申请已提交，请等待微信受理；不要重复创建申请。',
  reviewing: '微信正在审核，请等待结果；页面刷新仅查询平台已保存的状态。',
  supplement_required: '请按审核反馈和材料清单准备补件；本页不会自动重新提交。',
  authorization_required: '需由法定代表人本人完成账户核验与签约，平台不能代签。',
  approved: '微信审核已通过；是否可以实际收款仍以本社群对应渠道的能力为准。',
  rejected: '请核对审核反馈后修改资料，不要重复创建商家主体。',
  closed: '此申请已关闭；本页不会复用旧申请号或自动创建新申请。',
};

const MATERIALS = {
  subject_qualification: '主体资质',
  legal_representative_identity: '法定代表人证件',
  business_information: '经营信息',
  industry_qualification: '行业资质',
  secure_application: '安全申请资料',
  settlement_account: '结算账户',
  sales_scene: '经营场景',
  supplementary_materials: '补充材料',
  notice_and_consent: '告知与同意',
  opening_intent: '开户意愿',
};

const reviewed = is.record({
  applicationNo: is.filled(128),
  status: is.keyOf(NEXT_STEPS),
  stage: is.keyOf(STAGES),
  revision: is.integer(0),
  supplementRevision: is.integer(0),
  wxpaySignRequired: is.nullable(is.boolean),
  lastSyncedAt: is.nullable(isDateTime),
  rejectionReasonMasked: is.nullable(is.string),
  externalMerchantAccountMasked: is.nullable(is.string),
  materialChecklist: is
    .list(is.record({ code: is.keyOf(MATERIALS), ready: is.boolean }))
    .where((items) => areDistinct(items.map(({ code }) => code))),
});

function signingText(isRequired: boolean | null): string {
  if (isRequired === null) return '等待微信确认签约要求';
  return isRequired ? '需由法定代表人完成签约' : '微信未要求额外签约';
}

export function merchantReviewModel(sent: unknown) {
  if (sent === null) return null;
  const application = reviewed.require(sent, fault('审核资料暂不完整，请刷新已保存的申请'));
  const {
    applicationNo,
    revision,
    supplementRevision,
    lastSyncedAt,
    rejectionReasonMasked: reason,
  } = application;
  const digits = application.externalMerchantAccountMasked?.replace(/\D/g, '') ?? '';
  return {
    applicationNo,
    stage: STAGES[application.stage],
    nextStep: NEXT_STEPS[application.status],
    revision,
    supplementRevision,
    merchant: digits.length >= 4 ? `****${digits.slice(-4)}` : '尚未提供',
    signing: signingText(application.wxpaySignRequired),
    syncedAt: lastSyncedAt === null ? '尚未同步' : shortDateTime(lastSyncedAt),
    feedback: reason ? userFacingNotice(reason, '请核对支付机构的审核反馈') : null,
    materials: application.materialChecklist.map(({ code, ready }) => ({
      code,
      label: MATERIALS[code],
      ready,
    })),
  };
}
