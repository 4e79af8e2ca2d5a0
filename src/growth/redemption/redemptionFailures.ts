export const LOOK_FIRST = '请先查看处理结果，不要重复提交';
export const LEGACY_RECORD = '旧版本记录需要核对，请联系管理员，不要重复提交';
export const BAD_DISCOUNT = '优惠比例请输入0.01–100，最多两位小数';

/** What an action says in a build whose writes aren't open. */
export const redemptionWriteGaps = {
  create: '生成兑换码暂未开放，可先填写并预览',
  disable: '停用兑换码暂未开放',
};

export const unverifiable = () => new Error('处理记录暂时无法确认，请先查看结果，不要重复提交');

/** What the operator reads of a failure. Whatever isn't known to be plain warns against sending again. */
export function redemptionDisplayError(error: unknown): string {
  if (!(error instanceof Error)) return LOOK_FIRST;
  const { message } = error;
  if ([redemptionWriteGaps.create, redemptionWriteGaps.disable, BAD_DISCOUNT].includes(message))
    return message;
  if (/上下文|操作范围/.test(message)) return '账号或社群已切换，请重新进入，原记录会保留';
  if (message.includes('权限')) return '管理权限已变化，请重新进入';
  if (/标识|原对象|原操作|只读|回执|契约|快照|分页|服务器对象/.test(message)) return LOOK_FIRST;
  return /^(?:请|仅|推广员|活动|兑换|失效|管理|登录|预览|确认)/.test(message) ? message : LOOK_FIRST;
}

export function choiceListError(error: unknown): string {
  const sentence = redemptionDisplayError(error);
  return /权限|账号|登录/.test(sentence) ? sentence : '暂时无法加载可选内容，请稍后重试';
}
