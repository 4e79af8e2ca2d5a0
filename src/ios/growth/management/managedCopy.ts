import { recordOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import { userFacingError } from '../../../core/messages/userFacing';
import type { DraftAction, DraftFields } from '../createDraftForm';

export const managedFlowCopy = {
  batch: {
    preview: '核对生成信息',
    confirm: '确认生成兑换码',
    query: '查询生成结果',
    working: '正在处理兑换码生成，请稍候…',
    confirmed: '已查到新生成的兑换码，请查看批次记录。',
  },
  disable: {
    preview: '核对停用信息',
    confirm: '确认停用兑换码',
    query: '查询停用结果',
    working: '正在处理兑换码停用，请稍候…',
    confirmed: '所选兑换码已停用。',
  },
  review: {
    preview: '核对审核信息',
    confirm: '确认提交审核结果',
    query: '查询审核结果',
    working: '正在处理贡献审核，请稍候…',
    confirmed: '审核结果已更新，请查看贡献记录。',
  },
};

/** All codes of a community share one journal, so a query may settle another code than the chosen one. */
export const confirmedMessage = (flow: keyof typeof managedFlowCopy, proof: unknown, chosen: DraftFields) =>
  flow === 'disable' && recordOf(proof).codeId !== chosen.codeId
    ? '之前提交的另一个兑换码已停用；所选兑换码未作更改。'
    : managedFlowCopy[flow].confirmed;

/** What the owner reads in the place of the engines' sentences. */
const USER_TEXTS = {
  '原兑换请求已确认拒绝，请核对内容后重新预览': '这次兑换操作已被服务器拒绝，请核对内容后重新预览。',
  '账号或页面已变化，请重新打开': '已切换账号或页面，请重新打开。',
  '此操作尚未开放，草稿仍会保留': '此功能暂未开放，可以先保存草稿。',
  草稿不属于当前账号或页面: '这份草稿不能用于当前账号，请返回后重新打开。',
  '原操作仍待核对，请勿覆盖草稿': '上一笔提交还没确认，请先查询结果。',
  请先查询原操作结果: '请先查询上一笔提交的结果。',
  '原操作尚无唯一回执，请保留草稿并核对记录，不要重复提交':
    '暂时还查不到这次提交的记录，请联系管理员核对，不要重新提交。',
  '原操作结果尚未确认，草稿已保留，请稍后查询': '结果还没确认，请稍后再查询。',
  '操作正在处理，请勿重复提交': '正在处理，请稍候。',
  '原操作尚待核对，不能再次提交': '上一笔提交还没确认，暂不能再次提交。',
  请先预览并确认操作: '请先核对内容，再确认提交。',
  '内容或权限已变化，请重新预览': '内容或权限发生变化，请重新核对后提交。',
  记录未能正确读取: '暂时无法读取记录，请刷新后重试。',
  请填写允许范围内的整数: '请按输入框说明填写整数。',
  当前账号或社群已变化: '已切换账号或社群，请重新打开。',
  原记录尚未正确读取: '暂时无法读取之前的记录，请稍后查询。',
  当前账号没有此社群管理权限: '当前账号没有管理此社群的权限。',
  请选择兑换目标类型: '请选择要兑换的权益类型。',
  兑换目标不属于当前社群: '所选权益不属于当前社群，请重新选择。',
  兑换目标名称尚未确认: '暂时无法确认所选权益，请重新选择。',
  请填写有效优惠比例: '请填写优惠百分比，最多保留两位小数。',
  '优惠比例须大于0且不超过100%': '优惠比例须大于0且不超过100%。',
  请核对兑换码有效时间: '结束时间须晚于开始时间，并且尚未到期。',
  请选择当前活动的有效票种: '请为所选活动选择可用票种。',
  原兑换批次不属于当前社群: '这批兑换码不属于当前社群，请重新选择。',
  只有当前未使用的兑换码可以停用: '只能停用尚未使用的有效兑换码，请刷新状态。',
  '原贡献状态已变化，请重新读取后审核': '这条贡献的状态已变化，请刷新记录后再审核。',
  请填写3至1000字审核说明: '请填写3至1000字审核说明。',
  '贡献说明暂不可用，请重新读取': '暂时无法读取这条贡献的说明，请刷新记录。',
  '原操作回执未能确认，请查询原记录': '暂时还查不到这次提交的结果，请查询记录。',
  兑换码分发尚未开放: '兑换码分享暂未开放。',
  请选择当前批次的未使用兑换码: '请选择这批兑换码中尚未使用的一条。',
  当前批次不在可使用时间内: '这批兑换码尚未生效或已经到期。',
  '所选兑换码状态已变化，请重新核对': '所选兑换码状态已变化，请刷新后再分享。',
};

const RETRY = '暂时无法完成，请核对内容后重试';
const LABELS = {
  submit: '提交结果还没确认，请查询结果，不要重复提交',
  save: '草稿还没保存到设备，请保留输入后重试',
  preview: RETRY,
  recover: RETRY,
};

/** While the draft is pending, the sentence always says not to submit again. */
export function managedFailureMessage(error: unknown, action: DraftAction, pending: boolean): string {
  const operation = action === 'submit' ? 'write' : 'read';
  const text =
    labelFor(USER_TEXTS, error instanceof Error && error.message, '') ||
    userFacingError(error, LABELS[action], { operation, payment: false });
  return pending && !text.includes('不要重复') ? `${text} 请查询这次提交的结果，不要重复提交。` : text;
}
