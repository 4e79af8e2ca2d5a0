/*
 * Words a caught failure for the user and keeps a short trace of it. `userFacingError` records the
 * trace, sorts the operation into read, write or payment by the options or the label, and then
 * goes from the most specific sentence to the most general. A write that may have taken effect is
 * answered first, so that nobody is told to try again. The traces live in one list for the whole
 * module.
 */
import { systemClock } from '../../platform/clock';
import { isUuidText } from '../ids';
import { labelFor, UNKNOWN_STATUS } from '../labels';
import { fieldsOf } from '../request/apiError';
import { CODE_SENTENCES, GENERIC_STATUS_LABELS, KNOWN_MESSAGES, PLAIN_SENTENCES } from './userFacingTexts';

// The iOS screens word their failures here. Unlike in `mobileErrorMessage`, the label that a caller gives is
// itself shown, unless the failure has a better sentence.

const TECHNICAL =
  /构建|服务器|服务端|接口|编辑版本|标识|上下文|回读|幂等|鉴权|原子|兜底|契约|未接线|链路|边界|门禁|堆栈|SDK|API|JSON|payload|令牌|SQLSTATE|TypeError|ReferenceError|ETIMEDOUT|ECONNRESET|状态机|降级分支|软删除|审计链|枚举值|响应不匹配|\bISO\b/;
const SECRET_OR_ADDRESS =
  /SQLSTATE|TypeError|ReferenceError|ETIMEDOUT|Bearer\s|(?:token|secret|password)\s*[=:]|https?:\/\//i;

const PAYMENT = /支付|付款|购买|充值|退款|提现|扣钻|扣减|原单|原交易/;
const WRITING =
  /保存|提交|支付|付款|购买|充值|退款|提现|删除|发布|修改|更新|取消|扣钻|扣减|解锁|消费|兑换|核销|停用|绑定|解绑|报名|操作失败|解除|移除|撤销|退出|签到|领取|开通|发送|激活|审核|申诉|授权/;
const READING = /读取|加载|查询|查看|连接|价格/;
/**
 * Rules out labels that hold a reading word but concern an outcome or a change, such as '查询购买结果'.
 */
const NOT_READING =
  /结果|确认|核验|保存|提交|付款|购买|充值|退款|提现|删除|发布|修改|更新|扣钻|扣减|解锁|兑换|核销|停用|绑定|解绑/;
const OUTCOME = /结果|确认|核验/;

export interface UserFacingOptions {
  payment?: boolean;
  operation?: 'write' | 'read';
}

/** What may be kept of a failure: nothing that a person or a server wrote freely. */
export interface ErrorTrace {
  status: number | null;
  code: string | null;
  requestId: string | null;
}

const MAX_TRACES = 20;
/**
 * Each failure replaces the whole list, newest first, and cuts it to `MAX_TRACES`.
 */
let recentTraces: readonly (ErrorTrace & { at: number })[] = [];

export function userErrorTrace(error: unknown): ErrorTrace {
  const { status, code, requestId } = fieldsOf(error);
  // What doesn't fit its form becomes null. A code has 2 to 64 characters, capitals, digits and
  // underscores, and starts with a letter.
  return {
    status: Number.isInteger(status) ? (status as number) : null,
    code: typeof code === 'string' && /^[A-Z][A-Z0-9_]{1,63}$/.test(code) ? code : null,
    requestId: isUuidText(requestId) ? requestId : null,
  };
}

/** The latest failures, newest first. */
export function getRecentUserErrorTraces(): (ErrorTrace & { at: number })[] {
  return recentTraces.map((trace) => ({ ...trace }));
}

function unsureText(label: string, payment: boolean): string {
  // Both halves are needed: where to look, and not to repeat the operation.
  const saysWhatToDo = /查询|刷新|查看/.test(label) && /不要重复|勿重复/.test(label);
  if (saysWhatToDo && !TECHNICAL.test(label)) return label;
  return payment
    ? '支付结果还没确认，请查询原订单，先不要重复付款'
    : '操作结果还没确认，请刷新查看原记录，先不要重复提交';
}

function sentenceForStatus(status: number | null): string | undefined {
  if (status === 401) return '登录已过期，请重新登录';
  if (status === 403) return '当前账号不能执行此操作，请确认账号或联系管理员';
  if (status === 404) return '内容可能已移除，请刷新后重新打开';
  if (status === 409 || status === 410) return '内容或状态已变化，请刷新查看，先不要重复提交';
  if (status === 429) return '操作太快了，请稍后再试';
  return undefined;
}

/** The sentence for a caught failure: the label, unless the failure is one that has a better one. */
export function userFacingError(
  error: unknown,
  label = '操作暂未完成，请稍后再试',
  options?: UserFacingOptions,
): string {
  const trace = userErrorTrace(error);
  recentTraces = [{ ...trace, at: systemClock.now() }, ...recentTraces].slice(0, MAX_TRACES);

  const payment = options?.payment ?? PAYMENT.test(label);
  // Once options are given, the label no longer counts here: options without an `operation` mean
  // neither write nor read. Without options, '原单结果' is a write only through its payment word
  // together with '结果'.
  const write = options
    ? options.operation === 'write'
    : WRITING.test(label) || (payment && OUTCOME.test(label));
  const read = options ? options.operation === 'read' : READING.test(label) && !NOT_READING.test(label);
  // A label can be both: '取消加载' matches as a write and as a read, and then counts as a read.
  const unconfirmedWrite = write && !read;

  const unsure = unsureText(label, payment);
  const otherwise = write ? unsure : '暂时无法完成，请重新打开页面后再试';
  const labelText = TECHNICAL.test(label) ? otherwise : label;

  const { status } = trace;
  const { kind, code } = fieldsOf(error);
  const unreachable = kind === 'network' || kind === 'timeout';
  const serverFailed = status !== null && status >= 500;
  // This comes before the lookup of known codes, because a timeout or a 5xx doesn't tell whether
  // the write went through.
  if (unconfirmedWrite && (status === 408 || serverFailed || unreachable)) return unsure;

  const message = error instanceof Error ? error.message : undefined;
  // A well-formed code is looked up alone; the message serves only when there is none. The empty
  // fallback lets a miss go on to the status.
  const known = labelFor(CODE_SENTENCES, trace.code ?? message ?? code, '') || sentenceForStatus(status);
  if (known) return known;

  if (status !== null || (typeof kind === 'string' && kind !== '')) {
    // Unreachable writes have returned above, so this catches failures of another kind without a
    // status.
    if (status === null && unconfirmedWrite) return unsure;
    if (serverFailed) return '服务暂时不可用，请稍后再试';
    if (unreachable) return '网络连接不稳定，请检查网络后重试';
    return status === 408 ? '网络连接超时，请检查网络后重试' : labelText;
  }

  // Reached only without a status and a kind. A message shows only if it is listed, and its plain
  // form is tried before the technical test could reject it.
  if (message !== undefined && KNOWN_MESSAGES.includes(message)) {
    const plain = labelFor(PLAIN_SENTENCES, message, '');
    if (plain) return plain;
    if (!TECHNICAL.test(message)) return message;
  }
  return unconfirmedWrite ? unsure : labelText;
}

/** A text that the server wrote for the user, or the fallback when it is blank, too long or technical. */
export function userFacingNotice(text: unknown, fallback: string): string {
  // The length counts before trimming.
  if (typeof text !== 'string' || text.length > 2000) return fallback;
  return TECHNICAL.test(text) || SECRET_OR_ADDRESS.test(text) ? fallback : text.trim() || fallback;
}

export function userStatusLabel(value: unknown): string {
  // Case is ignored but spaces are not: 'PAID' is found, 'Paid ' isn't.
  return typeof value === 'string' ? labelFor(GENERIC_STATUS_LABELS, value.toLowerCase()) : UNKNOWN_STATUS;
}
