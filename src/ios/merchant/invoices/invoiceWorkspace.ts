import { ensure, fault } from '../../../core/ensure';
import { readFinancial } from '../../../core/finance/financialRequest';
import { record, textValue } from '../../../core/finance/financialValues';
import { type Checked, is } from '../../../core/shape';
import { verified } from '../../finance/financialRecords';
import type { FinanceScope } from '../financeScope';

export const INVOICE_MODES = { MANUAL_REVIEW: '人工审核后开票', AUTO_AFTER_APPLICATION: '申请后自动开票' };
export type InvoiceMode = keyof typeof INVOICE_MODES;
export const invoiceMode = is.keyOf(INVOICE_MODES);

export const policyOf = (merchantId: string) =>
  is.record({
    merchantProfileId: is.equal(merchantId),
    version: is.integer(1),
    processingMode: invoiceMode,
    ordinaryEnabled: is.boolean,
  });
export type MerchantInvoicePolicy = Checked<typeof policyOf>;

export const merchantPolicy = (value: unknown, merchantId: string): MerchantInvoicePolicy =>
  policyOf(merchantId).require(record(value), fault('商户开票策略与当前主体不一致，请重新读取'));

const text = is.readBy(textValue);

export function invoiceWorkspace(value: unknown) {
  const reply = record(value);
  const id = textValue(record(reply.merchant).id);
  const own = { merchantProfileId: is.equal(id) };
  const policy = merchantPolicy(reply.policy, id);
  const authorization = is.record({ ...own, ordinaryAuthorized: is.boolean, specialAuthorized: is.boolean });
  const capability =
    reply.capability === null
      ? null
      : verified(authorization, record(reply.capability), '开票授权与当前商户不一致，请重新读取');
  ensure(Array.isArray(reply.taxItems) && Array.isArray(reply.mappings), '商户税目资料尚未读取，请重新查询');
  const taxItem = is.record({ ...own, active: is.boolean, id: text, goodsName: text });
  const mapping = is.record({ ...own, businessType: text, taxItemId: text, status: text });
  const taxItems = reply.taxItems.map((item) => taxItem.require(record(item), fault('税目不属于当前商户')));
  const mappings = reply.mappings.map((item) =>
    mapping.require(record(item), fault('税目映射不属于当前商户')),
  );
  const { legalName, status, riskStatus } = record(reply.merchant);
  const merchant = {
    id,
    legalName: textValue(legalName),
    status: textValue(status),
    riskStatus: textValue(riskStatus),
  };
  return { merchant, policy, taxItems, mappings, capability };
}
export type MerchantInvoiceWorkspace = ReturnType<typeof invoiceWorkspace>;

export const workspacePath = ({ communityId }: FinanceScope): string =>
  `/invoice-management/communities/${encodeURIComponent(communityId)}`;

export const loadMerchantInvoiceWorkspace = (
  scope: FinanceScope,
  signal: AbortSignal,
  isCurrent: () => boolean,
) => readFinancial(scope, 'finance', workspacePath(scope), signal, invoiceWorkspace, isCurrent);
