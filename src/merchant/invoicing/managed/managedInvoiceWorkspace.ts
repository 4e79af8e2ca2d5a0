/*
 * Checks a server reply about a merchant's invoicing, turns it into one workspace, and decides
 * from that whether an application can be approved. The outer frame is checked first, then the
 * merchant's id, against which the policy, capability, tax items, mappings and invoices are
 * compared. A failed check refuses the whole reply, so no partial workspace comes out. Dates are
 * judged against the now passed in, so the resulting flags hold for that moment and only a fresh
 * read renews them.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { isOneOf, isRecord, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { processingMode } from '../policy/invoicePolicy';
import { awaitsApproval, type ManagedInvoice, readManagedInvoice } from './managedInvoice';
import { count, entityId, instant, visibleText, workspaceFault } from './workspaceFields';

export const managedCapabilityLabels = {
  NOT_INVITED: '未发起开票授权',
  INVITE_CREATED: '授权邀请已创建',
  AUTH_PENDING: '等待商户授权',
  TAX_APPROVAL_PENDING: '税务审核中',
  ABILITY_CONFIRM_PENDING: '等待开票能力确认',
  BILLING_PERSON_PENDING: '等待开票人员确认',
  SECURITY_SETTING_PENDING: '等待安全设置',
  ENABLED: '开票授权已启用',
  FAILED: '授权未完成',
  SUSPENDED: '开票授权已暂停',
  DEAUTHORIZED: '授权已撤销',
  SECURITY_EXPIRED: '安全设置已过期',
  RESOURCE_EXPIRED: '开票资源已过期',
} as const;

const records = is.list(isRecord, 0, 10_000);

/**
 * Ids must be distinct because tax items are later looked up by id and invoices are selected by
 * it; with a duplicate the match would depend on order.
 */
function readDistinct<Item extends { id: string }>(list: unknown, read: (record: JsonRecord) => Item) {
  const items = records.require(list, workspaceFault).map(read);
  if (!haveDistinctIds(items)) {
    throw new NonpaymentInputError('开票工作区包含重复记录，请重新查询');
  }
  return items;
}

/**
 * Null means no end. An end equal to now has already passed.
 */
const endsAfter = (end: string | null, now: number) => end === null || Date.parse(end) > now;

function readTaxItem(record: JsonRecord, merchantId: string, now: number) {
  const { id, goodsName, taxCode, taxRateBps, active, effectiveFrom, effectiveTo } = is
    .record({
      merchantProfileId: is.equal(merchantId),
      taxRateBps: is.integer(0, 10_000),
      effectiveFrom: instant,
      effectiveTo: is.nullable(instant),
      id: entityId,
      goodsName: visibleText(512),
      taxCode: visibleText(128),
      active: is.boolean,
    })
    .require(record, workspaceFault);
  // The server's flag alone isn't enough: the item must also be in force, from effectiveFrom
  // inclusive to effectiveTo exclusive. The dates aren't returned, so callers can't recheck them
  // later.
  const isInForce = Date.parse(effectiveFrom) <= now && endsAfter(effectiveTo, now);
  return { id, name: goodsName, taxCode, taxRateBps, active: active && isInForce };
}
export type ManagedTaxItem = ReturnType<typeof readTaxItem>;

/**
 * taxItemIds holds the ids of this reply's tax items, inactive ones included. A mapping to any
 * other id is refused, which lets the page look up names without a fallback.
 */
function readMapping(record: JsonRecord, merchantId: string, taxItemIds: ReadonlySet<string>) {
  const { id, businessType, taxItemId, status } = is
    .record({
      merchantProfileId: is.equal(merchantId),
      status: is.oneOf(['pending_review', 'approved', 'suspended']),
      taxItemId: entityId.where((named) => taxItemIds.has(named)),
      id: entityId,
      businessType: visibleText(128),
    })
    .require(record, workspaceFault);
  return { id, businessType, taxItemId, status };
}
export type ManagedTaxMapping = ReturnType<typeof readMapping>;

/** The dates of an authorisation that isn't in use, or has already run out, may be anything. */
const isAuthorizationLive = (capability: JsonRecord | null, now: number) =>
  capability?.status === 'ENABLED' &&
  capability.authorizationMode === 'TENCENT_AUTOMATIC' &&
  [capability.securityExpiresAt, capability.resourceExpiresAt].every((end) =>
    endsAfter(is.nullable(instant).require(end, workspaceFault), now),
  );

/**
 * The comparison is strict: manual must be false itself, so 0 doesn't qualify, and missing must be
 * an empty list. A path that fails is passed over and raises no error.
 */
const isAutomaticPath = ({ id, manual, missing }: JsonRecord) =>
  isOneOf(['C', 'E'], id) && manual === false && Array.isArray(missing) && missing.length === 0;

const anyList = is.list(is.unknown);
/**
 * Checks only the outer form. The capability may be null for a merchant without authorisation, but
 * leaving it out is refused.
 */
const frame = is.record({
  merchant: isRecord,
  policy: isRecord,
  capability: is.nullable(isRecord),
  paths: anyList,
  taxItems: anyList,
  mappings: anyList,
  invoices: anyList,
});
const authorizedKinds = is.record({ ordinaryAuthorized: is.boolean, specialAuthorized: is.boolean });
const policyShape = is.record({
  processingMode,
  ordinaryEnabled: is.boolean,
  specialEnabled: is.boolean,
  nonWechatEnabled: is.boolean,
  version: count,
});

/**
 * The two inherited flags come from the capability and are both false when it is null.
 */
export interface ManagedInvoiceWorkspace extends Checked<typeof authorizedKinds> {
  merchantId: string;
  merchantName: string;
  active: boolean;
  capabilityLabel: string;
  providerReady: boolean;
  policy: Checked<typeof policyShape>;
  taxItems: ManagedTaxItem[];
  mappings: ManagedTaxMapping[];
  invoices: ManagedInvoice[];
}

/** All of a merchant's automatic invoicing. Every part of the reply must name the same merchant. */
export function readManagedInvoiceWorkspace(reply: unknown, now = serverNow()): ManagedInvoiceWorkspace {
  const { merchant, policy, capability, ...lists } = frame.require(reply, workspaceFault);
  const merchantId = entityId.require(merchant.id, workspaceFault);
  const merchantProfileId = is.equal(merchantId);
  // policyShape, used further down, has no owner field, so the policy's merchant is checked here.
  is.record({ merchantProfileId, processingMode }).require(policy, workspaceFault);
  const authorization = is
    .nullable(is.record({ merchantProfileId, status: is.keyOf(managedCapabilityLabels) }))
    .require(capability, workspaceFault);
  const isAuthorized = isAuthorizationLive(capability, now);
  const hasPath = records.require(lists.paths, workspaceFault).some(isAutomaticPath);
  const taxItems = readDistinct(lists.taxItems, (item) => readTaxItem(item, merchantId, now));
  // The tax items have to be read before the mappings, which are checked against these ids.
  const taxItemIds = new Set(taxItems.map(({ id }) => id));

  return {
    merchantId,
    taxItems,
    mappings: readDistinct(lists.mappings, (mapping) => readMapping(mapping, merchantId, taxItemIds)),
    invoices: readDistinct(lists.invoices, (invoice) => readManagedInvoice(invoice, merchantId)),
    merchantName: visibleText(512).require(merchant.legalName, workspaceFault),
    active: merchant.status === 'active' && merchant.riskStatus === 'clear',
    capabilityLabel: authorization ? managedCapabilityLabels[authorization.status] : '尚未取得开票授权',
    providerReady: isAuthorized && hasPath,
    ...(capability
      ? authorizedKinds.require(capability, workspaceFault)
      : { ordinaryAuthorized: false, specialAuthorized: false }),
    policy: policyShape.require(policy, workspaceFault),
  };
}

/**
 * The page uses this to enable its controls, and the client repeats it on a newly loaded workspace
 * before posting, so an outdated true on the page isn't enough to send an approval.
 */
export function canApproveManagedInvoice(
  workspace: ManagedInvoiceWorkspace,
  invoice: ManagedInvoice,
): boolean {
  const { policy } = workspace;
  // Authorisation and policy must both allow the invoice's kind. An authorised special invoice
  // passes with specialEnabled true even if ordinaryEnabled is false, as the ordinary pair isn't
  // consulted for it.
  const isKindOpen =
    invoice.kind === 'special'
      ? workspace.specialAuthorized && policy.specialEnabled
      : workspace.ordinaryAuthorized && policy.ordinaryEnabled;
  return (
    workspace.active &&
    workspace.providerReady &&
    invoice.merchantId === workspace.merchantId &&
    invoice.invoiceType === 'consumer_sale' &&
    invoice.issuerType === 'community_merchant' &&
    invoice.issuanceMethod !== 'manual' &&
    awaitsApproval(invoice) &&
    isKindOpen &&
    (invoice.scene !== 'non_wechat' || policy.nonWechatEnabled)
  );
}
