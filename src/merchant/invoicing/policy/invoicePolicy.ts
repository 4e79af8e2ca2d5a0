import { isKeyOf, isRecord } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';

export const PROCESSING_MODES = ['MANUAL_REVIEW', 'AUTO_AFTER_APPLICATION'] as const;
export type ProcessingMode = (typeof PROCESSING_MODES)[number];
export const processingMode = is.oneOf(PROCESSING_MODES);

export const SCOPE_SWITCHES = ['ordinaryEnabled', 'specialEnabled', 'nonWechatEnabled'] as const;
export const DELIVERY_FIELDS = [
  'siteDeliveryEnabled',
  'emailDeliveryEnabled',
  'walletDeliveryEnabled',
] as const;
export const EDITABLE_FIELDS = ['processingMode', ...SCOPE_SWITCHES, ...DELIVERY_FIELDS] as const;

const maybeBoolean = is.optional(is.boolean);

/** What every server sends of a policy, beside its merchant. */
export const scopeFields = {
  version: is.integer(1),
  processingMode,
  ordinaryEnabled: is.boolean,
  specialEnabled: is.boolean,
  nonWechatEnabled: is.boolean,
};

/** A server that doesn't know a way of delivery leaves it out, which isn't the same as false. */
export const deliveryFields = {
  siteDeliveryEnabled: maybeBoolean,
  emailDeliveryEnabled: maybeBoolean,
  walletDeliveryEnabled: maybeBoolean,
};

const scope = is.record(scopeFields);
const delivery = is.record(deliveryFields);
export type InvoicePolicy = { merchantId: string } & Checked<typeof scope> & Checked<typeof delivery>;

const unreadable = refusal('开票政策资料无法确认，请重新查询');
const foreign = refusal('开票政策与当前商户或版本不一致，请重新查询');

export function readInvoicePolicy(reply: unknown, merchantId: string): InvoicePolicy {
  if (!isRecord(reply)) throw unreadable();
  if (reply.merchantProfileId !== merchantId) throw foreign();
  return {
    merchantId,
    ...scope.require(reply, foreign),
    ...delivery.require(reply, refusal('交付政策字段尚未支持，不能据此提交变更')),
  };
}

export const samePolicy = (left: InvoicePolicy, right: InvoicePolicy): boolean =>
  (['merchantId', 'version', ...EDITABLE_FIELDS] as const).every((field) => left[field] === right[field]);

export const knowsDelivery = (policy: InvoicePolicy): boolean =>
  DELIVERY_FIELDS.every((field) => policy[field] !== undefined);

const changeFields = {
  processingMode: is.optional(processingMode),
  ordinaryEnabled: maybeBoolean,
  specialEnabled: maybeBoolean,
  nonWechatEnabled: maybeBoolean,
  ...deliveryFields,
};
const changeSet = is
  .exact(changeFields)
  .where((changes) => Object.values(changes).every((value) => value !== undefined));
export type InvoicePolicyChanges = Checked<typeof changeSet>;

export function readChanges(value: unknown): InvoicePolicyChanges {
  if (!isRecord(value)) throw unreadable();
  const fields = Object.keys(value);
  if (fields.length === 0 || !fields.every((field) => isKeyOf(changeFields, field))) {
    throw refusal('不能通过商户政策入口修改平台结算或未知字段')();
  }
  return changeSet.require(value, refusal('请选择有效的开票政策字段'));
}

export const holdsChanges = (policy: InvoicePolicy, changes: InvoicePolicyChanges): boolean =>
  samePolicy(policy, { ...policy, ...changes });

export const SETTLEMENT_GATES = {
  INVOICE_BEFORE_SETTLEMENT: '先开票后结算',
  SETTLE_WITH_GRACE_PERIOD: '宽限期内结算',
  NO_INVOICE_BLOCK: '不按发票阻断结算',
};

const settlementFields = {
  settlementGate: is.keyOf(SETTLEMENT_GATES),
  settlementGraceDays: is.integer(0, 90),
  blockOnConsumerInvoiceOverdue: is.boolean,
  blockOnAuthorizationLoss: is.boolean,
  blockOnFeeInvoiceFailure: is.boolean,
  manualReleaseEnabled: is.boolean,
};
const settlement = is.record(settlementFields);
/** The platform's finance staff set it; a merchant only reads it. */
export type PlatformSettlementPolicy = Checked<typeof settlement>;

/** A server sends all of these fields beside the merchant's own, or none. */
export function readPlatformPolicy(reply: unknown): PlatformSettlementPolicy | null {
  if (isRecord(reply) && Object.keys(settlementFields).every((field) => reply[field] === undefined))
    return null;
  return settlement.require(reply, refusal('平台结算策略无法确认，仅可重新查询'));
}
