import { isDateTime } from '../../../core/dateTime';
import { isAttemptId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isOneOf, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { serverNow } from '../../../core/serverClock';
import { createMerchantRequests } from '../../createMerchantRequests';
import { merchantScope } from '../../merchantScope';
import { invoiceWritesEnabled, invoicingPath, type InvoicingPorts } from '../invoicingPorts';
import {
  type ManagedInvoiceWorkspace,
  readManagedInvoiceWorkspace,
} from '../managed/managedInvoiceWorkspace';
import { NO_INVOICING_RIGHT, provesNotApplied, rightChanged } from '../setupRefusals';
import {
  DELIVERY_FIELDS,
  EDITABLE_FIELDS,
  holdsChanges,
  type InvoicePolicy,
  type InvoicePolicyChanges,
  knowsDelivery,
  type PlatformSettlementPolicy,
  type ProcessingMode,
  readChanges,
  readInvoicePolicy,
  readPlatformPolicy,
  samePolicy,
} from './invoicePolicy';
import { createPolicyJournal, type InvoicePolicyPendingRecord, policyRecordKey } from './policyJournal';

export interface InvoicePolicySnapshot {
  workspace: ManagedInvoiceWorkspace;
  policy: InvoicePolicy;
  contextVersion: string | null;
  /** The mode and the scope need the merchant's manager; the ways of delivery don't. */
  canEdit: boolean;
  automaticReady: boolean;
  platformPolicy: PlatformSettlementPolicy | null;
}

export interface InvoicePolicyInspection {
  snapshot: InvoicePolicySnapshot;
  pending: InvoicePolicyPendingRecord | null;
  /** This inspection has settled an earlier save. */
  confirmed: boolean;
}

const refused = (sentence: string) => new NonpaymentInputError(sentence);
const undecided = refusal('政策结果尚未确认，未决记录已保留；请查询原政策，不要重复提交');

/** What can be said against a change without asking the server. */
function requireSendable(
  { policy }: InvoicePolicySnapshot,
  changes: InvoicePolicyChanges,
  confirmed: boolean,
) {
  if (changes.siteDeliveryEnabled === false) throw refused('与网页版一致，当前入口不支持关闭站内交付');
  if (!confirmed || holdsChanges(policy, changes)) throw refused('请先修改开票方式并确认本次变更');
  if (EDITABLE_FIELDS.some((field) => field in changes && policy[field] === undefined)) {
    throw refused('相关政策字段尚未由服务端支持，暂不能提交');
  }
  if (DELIVERY_FIELDS.some((field) => field in changes) && !knowsDelivery(policy)) {
    throw refused('交付政策尚未完整支持，暂不能提交');
  }
}

function requireAllowed(
  seen: InvoicePolicySnapshot,
  fresh: InvoicePolicySnapshot,
  changes: InvoicePolicyChanges,
) {
  const isDeliveryOnly = Object.keys(changes).every((field) => isOneOf(DELIVERY_FIELDS, field));
  if (!isDeliveryOnly && !(seen.canEdit && fresh.canEdit)) {
    throw refused('修改开票政策需要当前社群的财务及商户管理权限');
  }
  const isUnchanged = fresh.contextVersion === seen.contextVersion && samePolicy(fresh.policy, seen.policy);
  if (!isUnchanged || fresh.policy.version >= Number.MAX_SAFE_INTEGER) {
    throw refused('开票政策或权限版本已变化，请保留选择并重新核对');
  }
  const canBeAutomatic = fresh.automaticReady && (changes.ordinaryEnabled ?? fresh.policy.ordinaryEnabled);
  if (changes.processingMode === 'AUTO_AFTER_APPLICATION' && !canBeAutomatic) {
    throw refused('商户开票授权或普通发票条件尚未确认，不能启用自动开票');
  }
}

/** Reads a merchant's invoice policy and saves changes of it. A save has no key, so it's never sent again. */
export function createManagedInvoicePolicyClient(ports: InvoicingPorts) {
  const scope = merchantScope(ports);
  const base = invoicingPath(scope.communityId);
  const { isCurrent, check, send, requireAccess } = createMerchantRequests(ports, {
    stale: refusal('账号或社群已变化，请返回原开票政策核对'),
    denied: refusal(NO_INVOICING_RIGHT),
  });
  const journal = (signal?: AbortSignal) => createPolicyJournal(scope, ports.storage, () => check(signal));

  function requireWritable(signal?: AbortSignal): void {
    check(signal);
    if (!invoiceWritesEnabled(ports)) throw refused('本版本只查询开票政策，实际变更尚未开放');
  }

  async function authorize(signal?: AbortSignal) {
    const { contextVersion, capabilities } = await requireAccess(signal);
    return { contextVersion, canEdit: capabilities.includes('merchant.manage') };
  }

  async function takeSnapshot(signal?: AbortSignal): Promise<InvoicePolicySnapshot> {
    const before = await authorize(signal);
    const whole = await send(base, { signal });
    const now = ports.now?.() ?? serverNow();
    const workspace = readManagedInvoiceWorkspace(whole, now);
    const reply = await send(`${base}/policy`, { signal });
    const policy = readInvoicePolicy(reply, workspace.merchantId);
    if (!samePolicy(policy, readInvoicePolicy(recordOf(whole).policy, workspace.merchantId))) {
      throw refused('开票政策在读取期间已变化，请重新查询');
    }
    const access = await authorize(signal);
    if (access.contextVersion !== before.contextVersion || access.canEdit !== before.canEdit)
      throw rightChanged();

    const syncedAt = recordOf(recordOf(whole).capability).lastSuccessfulSyncAt;
    const wasSynced = isDateTime(syncedAt) && Date.parse(syncedAt) <= now;
    const automaticReady =
      workspace.active && workspace.providerReady && workspace.ordinaryAuthorized && wasSynced;
    return { workspace, policy, ...access, automaticReady, platformPolicy: readPlatformPolicy(reply) };
  }

  async function inspect(signal?: AbortSignal): Promise<InvoicePolicyInspection> {
    const record = await journal(signal).read();
    const snapshot = await takeSnapshot(signal);
    const { policy } = snapshot;
    if (record && record.merchantId !== policy.merchantId) {
      throw refused('原政策结果所属商户已变化，未决记录已保留，请联系支持人员');
    }
    // Without a receipt, a policy that happens to look right may be someone else's work.
    if (!record?.acknowledged) return { snapshot, pending: record, confirmed: false };
    const receipt = record.version === 1 ? { ...policy, ...record.acknowledged } : record.acknowledged;
    // Behind a later version the policy never looks like the receipt again, and the receipt alone proves the save.
    const isBorneOut = policy.version > receipt.version || samePolicy(receipt, policy);
    if (!isBorneOut) return { snapshot, pending: record, confirmed: false };
    await journal(signal).remove(record);
    return { snapshot, pending: null, confirmed: true };
  }

  async function sendOnce(policy: InvoicePolicy, changes: InvoicePolicyChanges, signal?: AbortSignal) {
    const requestId = ports.uuid();
    if (!isAttemptId(requestId)) throw refused('本次政策操作标识无法确认');
    const { origin, accountId, communityId } = scope;
    const { merchantId, version: expectedVersion } = policy;
    const expected = { ...policy, ...changes, version: expectedVersion + 1 };
    const record = await journal(signal).write({
      version: 2,
      origin,
      accountId,
      communityId,
      merchantId,
      expectedVersion,
      mode: expected.processingMode,
      requestId,
      acknowledged: null,
      changes,
    });

    let stage: 'prepared' | 'sent' | 'acknowledged' = 'prepared';
    try {
      requireWritable(signal);
      stage = 'sent';
      const body = JSON.stringify({ ...changes, expectedVersion });
      const reply = await send(`${base}/policy`, { method: 'PUT', body, signal });
      const acknowledged = readInvoicePolicy(reply, merchantId);
      if (!samePolicy(acknowledged, expected)) throw undecided();
      stage = 'acknowledged';
      await journal(signal).write({ ...record, acknowledged });
      const inspection = await inspect(signal);
      if (inspection.pending) throw undecided();
      return inspection;
    } catch (failure) {
      const isNotApplied = stage === 'prepared' || (stage === 'sent' && provesNotApplied(failure));
      if (!isCurrent(signal) || !isNotApplied) throw undecided();
      await journal(signal).remove(record);
      throw refused('本次政策变更未完成，请重新读取当前政策后再准备');
    }
  }

  async function save(
    seen: InvoicePolicySnapshot,
    wanted: InvoicePolicyChanges | ProcessingMode,
    confirmed: boolean,
    signal?: AbortSignal,
  ): Promise<InvoicePolicyInspection> {
    requireWritable(signal);
    const changes = readChanges(typeof wanted === 'string' ? { processingMode: wanted } : wanted);
    requireSendable(seen, changes, confirmed);
    const lock = { space: 'invoice policy', key: policyRecordKey(scope) };
    return exclusive(lock, refusal('政策操作正在处理，请勿重复提交'), async () => {
      if (await journal(signal).read()) throw refused('原政策结果仍待核对，只能查询，不会再次提交');
      const fresh = await takeSnapshot(signal);
      requireAllowed(seen, fresh, changes);
      return sendOnce(fresh.policy, changes, signal);
    });
  }

  return { inspect, pending: (signal?: AbortSignal) => journal(signal).read(), save };
}

export type ManagedInvoicePolicyClient = ReturnType<typeof createManagedInvoicePolicyClient>;
