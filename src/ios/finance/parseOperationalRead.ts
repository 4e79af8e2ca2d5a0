import { isDateTime } from '../../core/dateTime';
import { dateValue } from '../../core/finance/financialValues';
import { isRecord, type JsonRecord } from '../../core/json';
import { labelFor } from '../../core/labels';
import { yuanText } from '../../core/money';
import { fieldsOf } from '../../core/request/apiError';
import { is, type Shape } from '../../core/shape';
import type { FinancialLineItem } from './financialLineItem';
import { invoiceLifecycleLabels } from './invoiceLifecycleLabels';
import {
  ACCELERATION_TIER,
  AUTHENTICATION_STATUS,
  FEE_STATUS,
  INVOICE_STATUS,
  MERCHANT_STATUS,
  RESOURCE_KIND,
  RESOURCE_STATUS,
  RISK_STATUS,
} from './operationalLabels';

export type OperationalKind = 'merchant' | 'fees' | 'invoices' | 'resources';

export interface OperationalReadResult {
  items: FinancialLineItem[];
  total: number;
  page?: number;
  pageSize?: number;
}

type Card = Omit<FinancialLineItem, 'id'>;

const NOT_GIVEN = '暂未提供';

const malformed = (what: string) => new Error(`${what}格式异常`);
const required = <T>(shape: Shape<T>, value: unknown, what: string) =>
  shape.require(value, () => malformed(what));
const optional = <T>(shape: Shape<T>, value: unknown, what: string) =>
  value === undefined || value === null ? undefined : required(shape, value, what);

const fields = (value: unknown) => required(is.either(isRecord), value, '服务返回的记录');
const text = (value: unknown) => required(is.text(1, Infinity), value, '服务返回的字段');
const money = (value: unknown) => yuanText(required(is.integer(), value, '服务返回的金额'));
const instant = (value: unknown) => dateValue(required(is.either(isDateTime), text(value), '服务返回的时间'));

function label(value: unknown, labels: Readonly<Record<string, string>>, spelling = /^[a-z_]+$/): string {
  return labelFor(labels, required(is.matching(spelling), text(value), '服务返回的状态'), '待确认');
}

const merchantCard = (profile: JsonRecord): Card => ({
  title: '当前社群商户申请',
  lines: [
    `资料状态：${label(profile.status, MERCHANT_STATUS)}`,
    `风险状态：${label(profile.riskStatus, RISK_STATUS)}`,
    `认证状态：${label(profile.authenticationStatus, AUTHENTICATION_STATUS)}`,
    `更新时间：${instant(profile.updatedAt)}`,
  ],
});

function feeCard(bill: JsonRecord): Card {
  if (bill.currency !== 'CNY') throw new Error('账单币种不受当前页面支持');
  return {
    title: '平台服务费记录',
    lines: [
      `状态：${label(bill.status, FEE_STATUS)}`,
      `原金额：${money(bill.grossFeeMinor)} · 冲回金额：${money(bill.reversedFeeMinor)}`,
      `净额：${money(bill.netFeeMinor)}（人民币元）`,
      `确认时间：${instant(bill.recognizedAt)}`,
    ],
  };
}

const invoiceCard = (invoice: JsonRecord): Card => ({
  title: text(invoice.itemName),
  lines: [
    `票据状态：${label(invoice.status, INVOICE_STATUS)}`,
    `生命周期：${label(invoice.lifecycleStatus, invoiceLifecycleLabels, /^[A-Z][A-Z0-9_]{0,63}$/)}`,
    `金额：${money(invoice.amountMinor)} · 净额：${money(invoice.netAmountMinor)}（人民币元）`,
    `申请时间：${instant(invoice.requestedAt)}`,
  ],
});

/** The server's own words about a fault are never shown. */
function explanationOf({ status, lastError }: JsonRecord): string {
  if (status === 'provisioning_failed') return '资源配置暂未完成，请稍后刷新；持续异常请联系社群管理员。';
  if (status === 'deprovision_failed')
    return '资源回收暂未完成，请联系社群管理员核查；当前状态以服务端为准。';
  if (lastError === undefined) return NOT_GIVEN;
  const isBlank = lastError === null || (typeof lastError === 'string' && lastError.trim() === '');
  return isBlank ? '暂无已报告异常。' : '资源处理存在待核查的问题，请联系社群管理员。';
}

function resourceCard(resource: JsonRecord): Card {
  const price = optional(is.integer(0), resource.priceMinor, '原购买金额');
  const bytes = optional(is.matching(/^\d+$/), resource.quotaBytes, '资源额度记录');
  const units = optional(is.integer(0), resource.quotaUnits, '资源额度记录');
  const tier = resource.accelerationTier ?? null;
  return {
    title: text(resource.packageName),
    lines: [
      `状态：${label(resource.status, RESOURCE_STATUS)}`,
      `原购买金额：${price === undefined ? NOT_GIVEN : `${yuanText(price)}（人民币元）`}`,
      `资源类型：${label(resource.kind, RESOURCE_KIND)}`,
      resource.kind === 'acceleration' &&
        `加速档位：${tier === null ? NOT_GIVEN : label(tier, ACCELERATION_TIER)}`,
      bytes !== undefined && `套餐记录额度：${bytes} 字节`,
      units !== undefined && `套餐记录数量：${units}`,
      `生效时间：${instant(resource.startsAt)}`,
      `到期时间：${instant(resource.expiresAt)}`,
      `异常说明：${explanationOf(resource)}`,
    ].filter((line) => line !== false),
  };
}

function lineItem(kind: OperationalKind, communityId: string, value: unknown): FinancialLineItem {
  const record = fields(value);
  const id = text(record.id);
  if (kind === 'fees') return { id, ...feeCard(record) };
  if (kind === 'invoices') return { id, ...invoiceCard(record) };
  if (record.communityId !== communityId) throw new Error('记录与当前社群不匹配，请刷新权限后重试');
  return { id, ...(kind === 'merchant' ? merchantCard(record) : resourceCard(record)) };
}

/** A community's records of one kind, ready to be shown. One bad record refuses the whole reply. */
export function parseOperationalRead(
  kind: OperationalKind,
  communityId: string,
  reply: unknown,
): OperationalReadResult {
  const read = (value: unknown) => lineItem(kind, communityId, value);
  if (kind === 'merchant')
    return reply === null ? { items: [], total: 0 } : { items: [read(reply)], total: 1 };
  const list: JsonRecord = Array.isArray(reply) ? { items: reply } : fields(reply);
  if (!Array.isArray(list.items)) throw malformed('服务返回的列表');
  const total = optional(is.integer(0), list.total, '服务返回的数量') ?? list.items.length;
  const page = optional(is.integer(1), list.page, '服务返回的分页');
  const pageSize = optional(is.integer(1), list.pageSize, '服务返回的分页');
  return { items: list.items.map(read), total, ...(page && { page }), ...(pageSize && { pageSize }) };
}

/** What a reader of these records throws in the place of a failed request. */
export function operationalError(failure: unknown): Error {
  const { status } = fieldsOf(failure);
  if (status === 401) return new Error('登录已失效，请重新登录。');
  return new Error(status === 403 ? '当前账号没有此项读取权限。' : '服务暂不可用，请稍后重试。');
}
