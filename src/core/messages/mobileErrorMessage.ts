import { labelFor } from '../labels';
import { fieldsOf } from '../request/apiError';
import { androidRequestErrorMessage } from '../request/errorMessages';
import { NonpaymentInputError, UserInputError } from './inputErrors';
import { STATUS_LABELS } from './statusLabels';
import { USER_COPY } from './userCopy';

const remembered = new WeakMap<Error, string>();

/** Keeps the sentence that the API client chose, so that screens show exactly this one. */
export function rememberAndroidError<E extends Error>(error: E): E {
  remembered.set(error, error.message);
  return error;
}

export function verifiedAndroidErrorMessage(error: unknown): string | undefined {
  return error instanceof Error ? remembered.get(error) : undefined;
}

/** Rewrites internal wording; a text that isn't in the table comes back exactly as it was. */
export function androidUserCopy(text: string): string {
  return labelFor(USER_COPY, text.trim().replace(/\s+/g, ' '), text);
}
export { androidUserCopy as mobileUserCopy };

const STALE_ACCESS = /^访问上下文与当前账号不匹配：(?:图文|活动|课堂|投稿广场)$/;
const NO_PUBLISHING_RIGHT = /^服务端未授权此发布能力(?:：(?:图文|活动|课堂|投稿广场))?$/;

/** Rewrites the two families of publishing refusals that name the kind of content. */
export function androidPublishNotice(text: string): string {
  if (STALE_ACCESS.test(text)) return '登录信息已变化，请重新打开此页面';
  if (NO_PUBLISHING_RIGHT.test(text)) return '未获得授权，请联系管理员或社群主';
  return text;
}

export type BusinessStatusKind = keyof typeof STATUS_LABELS;

export function androidStatusLabel(kind: BusinessStatusKind, value: unknown): string {
  return labelFor(STATUS_LABELS[kind], value);
}
export { androidStatusLabel as mobileBusinessStatus };

const PAYMENT_FAILURE = /(?:支付|购买).*(?:失败|待确认)|(?:充值|退款|提现|打赏).*失败|发票申请失败/s;
const READING = /读取|加载|预览|打开/;
const WRITING =
  /保存|创建|发布|提交|报名|加入|取消|解除|撤销|解锁|兑换|授权|删除|停用|激活|绑定|处理|审核|申诉|签到|确认|已读|更新|重置|发送/;

/** The one sentence for a caught failure. The label names what failed; it only classifies, it never shows. */
export function mobileErrorMessage(error: unknown, label = ''): string {
  const verified = verifiedAndroidErrorMessage(error);
  if (verified) return verified;
  if (error instanceof NonpaymentInputError || error instanceof UserInputError) {
    return androidPublishNotice(androidUserCopy(error.message));
  }
  const payment = PAYMENT_FAILURE.test(label);
  const write = payment || (!READING.test(label) && WRITING.test(label));
  const { status, code } = fieldsOf(error);
  return androidRequestErrorMessage({
    status,
    code,
    method: write ? 'POST' : 'GET',
    path: payment ? '/payments' : '',
  });
}
