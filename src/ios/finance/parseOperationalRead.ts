/*
 * Turns a reply about a community's merchant profile, service fees, invoices or resources into
 * titled lines ready to be drawn. `parseOperationalRead` hands each record to `lineItem`, which
 * reads the id, checks the community for two of the kinds and picks the card builder. The builders
 * read field by field, and a reader that meets a malformed value throws a sentence for the user.
 * `operationalError` words the failures of the request itself.
 */
import { fault } from '../../core/ensure';
import type { JsonRecord } from '../../core/json';
import { labelFor } from '../../core/labels';
import { yuanText } from '../../core/money';
import { fieldsOf } from '../../core/request/apiError';
import { is, type Shape } from '../../core/shape';
import { type RecordPage, recordReaders } from '../recordPage';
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

export type OperationalReadResult = RecordPage;

/**
 * The id is left out because `lineItem` reads it once for the four kinds.
 */
type Card = Omit<FinancialLineItem, 'id'>;

const NOT_GIVEN = '暂未提供';

/**
 * `what` is the start of the sentence: '资源额度记录' is refused as '资源额度记录格式异常'.
 */
const required = <T>(shape: Shape<T>, value: unknown, what: string) =>
  shape.require(value, fault(`${what}格式异常`));
/**
 * Only undefined and null count as absent. A value that is there but malformed still throws, and 0
 * is kept as a value.
 */
const optional = <T>(shape: Shape<T>, value: unknown, what: string) =>
  value === undefined || value === null ? undefined : required(shape, value, what);

const NO_RECORD = '服务返回的记录格式异常';
const refusals = {
  reply: NO_RECORD,
  list: '服务返回的列表格式异常',
  total: '服务返回的数量格式异常',
  paging: '服务返回的分页格式异常',
  record: NO_RECORD,
  field: '服务返回的字段格式异常',
  time: '服务返回的时间格式异常',
};
/**
 * With null paging allowed, a reply whose `pageSize` is null is read, and the result has no
 * `pageSize`.
 */
const { text, time, projectPage } = recordReaders(refusals, { allowsNullPaging: true });
/**
 * The integer has no lower bound, since a reversed fee can be negative: -1234 shows as -¥12.34.
 */
const money = (value: unknown) => yuanText(required(is.integer(), value, '服务返回的金额'));

/**
 * Tells a malformed code from an unknown one. 'Recognized' breaks the lower-case spelling and
 * throws; 'frozen' is well spelled but has no merchant label, so it shows 待确认. `text` runs first,
 * so an empty code is refused as a bad field, not as a bad status.
 */
function label(value: unknown, labels: Readonly<Record<string, string>>, spelling = /^[a-z_]+$/): string {
  return labelFor(labels, required(is.matching(spelling), text(value), '服务返回的状态'), '待确认');
}

const merchantCard = (profile: JsonRecord): Card => ({
  title: '当前社群商户申请',
  lines: [
    `资料状态：${label(profile.status, MERCHANT_STATUS)}`,
    `风险状态：${label(profile.riskStatus, RISK_STATUS)}`,
    `认证状态：${label(profile.authenticationStatus, AUTHENTICATION_STATUS)}`,
    `更新时间：${time(profile.updatedAt)}`,
  ],
});

/**
 * The currency is checked before any other field because the amounts below are worded as yuan; a
 * bill in USD gets the currency sentence even if its status is malformed too.
 */
function feeCard(bill: JsonRecord): Card {
  if (bill.currency !== 'CNY') throw new Error('账单币种不受当前页面支持');
  return {
    title: '平台服务费记录',
    lines: [
      `状态：${label(bill.status, FEE_STATUS)}`,
      `原金额：${money(bill.grossFeeMinor)} · 冲回金额：${money(bill.reversedFeeMinor)}`,
      `净额：${money(bill.netFeeMinor)}（人民币元）`,
      `确认时间：${time(bill.recognizedAt)}`,
    ],
  };
}

/**
 * Lifecycle codes are spelled in capitals, unlike the other codes, so they bring their own pattern
 * of at most 64 characters.
 */
const invoiceCard = (invoice: JsonRecord): Card => ({
  title: text(invoice.itemName),
  lines: [
    `票据状态：${label(invoice.status, INVOICE_STATUS)}`,
    `生命周期：${label(invoice.lifecycleStatus, invoiceLifecycleLabels, /^[A-Z][A-Z0-9_]{0,63}$/)}`,
    `金额：${money(invoice.amountMinor)} · 净额：${money(invoice.netAmountMinor)}（人民币元）`,
    `申请时间：${time(invoice.requestedAt)}`,
  ],
});

/** The server's own words about a fault are never shown. */
function explanationOf({ status, lastError }: JsonRecord): string {
  // The two failed states come before `lastError`, so they get their own advice even when no error
  // was reported.
  if (status === 'provisioning_failed') return '资源配置暂未完成，请稍后刷新；持续异常请联系社群管理员。';
  if (status === 'deprovision_failed')
    return '资源回收暂未完成，请联系社群管理员核查；当前状态以服务端为准。';
  // A missing `lastError` means that nothing was said about errors, while null or a blank text
  // means that none is reported.
  if (lastError === undefined) return NOT_GIVEN;
  const isBlank = lastError === null || (typeof lastError === 'string' && lastError.trim() === '');
  return isBlank ? '暂无已报告异常。' : '资源处理存在待核查的问题，请联系社群管理员。';
}

/**
 * The optional fields are read before the lines are built, so a bad quota is reported ahead of an
 * empty package name.
 */
function resourceCard(resource: JsonRecord): Card {
  const price = optional(is.integer(0), resource.priceMinor, '原购买金额');
  // The byte quota has to be a text of digits and is shown digit for digit; the number 5 is
  // refused.
  const bytes = optional(is.matching(/^\d+$/), resource.quotaBytes, '资源额度记录');
  const units = optional(is.integer(0), resource.quotaUnits, '资源额度记录');
  // Folds a missing tier into null, so one comparison below covers both.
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
      `生效时间：${time(resource.startsAt)}`,
      `到期时间：${time(resource.expiresAt)}`,
      `异常说明：${explanationOf(resource)}`,
    ].filter((line) => line !== false),
  };
}

/**
 * Fees and invoices return before the community check. A merchant profile or a resource has to
 * name the community that was asked for, or the whole reply is refused.
 */
function lineItem(kind: OperationalKind, communityId: string, record: JsonRecord): FinancialLineItem {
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
  const read = (record: JsonRecord) => lineItem(kind, communityId, record);
  // A merchant reply is one bare record or null, not a page. It is wrapped in a list to go through
  // the same reader, and null becomes an empty list with a total of 0.
  if (kind !== 'merchant') return projectPage(reply, read);
  return projectPage(reply === null ? [] : [reply], read);
}

/** What a reader of these records throws in the place of a failed request. */
export function operationalError(failure: unknown): Error {
  // `failure` can be anything that was thrown; null has no status and ends in the general
  // sentence.
  const { status } = fieldsOf(failure);
  if (status === 401) return new Error('登录已失效，请重新登录。');
  return new Error(status === 403 ? '当前账号没有此项读取权限。' : '服务暂不可用，请稍后重试。');
}
