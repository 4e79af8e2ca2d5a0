/*
 * Reads a merchant's invoicing authorisation and runs its synchronisation so that an uncertain
 * result never leads to a second request. Both paths take a snapshot between two checks of the
 * access context. A synchronisation then stores a record, sends, stores the answer and inspects
 * again, and it counts as confirmed only if the fresh snapshot equals that answer. After sending,
 * any failure leaves the record in the journal; later calls to sync refuse while it is there, and
 * inspect is what settles it.
 */
import { isAttemptId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isSameJson } from '../../../core/journal/fingerprints';
import { isRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import type { Send } from '../../../core/request/scopedRequest';
import { accessContextPath } from '../../../core/session/memberAccess';
import { grantedAccess, holdsActively } from '../../../core/session/requireRight';
import { isFilledText } from '../../../core/text';
import { createMerchantRequests } from '../../createMerchantRequests';
import { merchantScope } from '../../merchantScope';
import { invoiceWritesEnabled, invoicingPath, type InvoicingPorts } from '../invoicingPorts';
import {
  type ManagedInvoiceWorkspace,
  readManagedInvoiceWorkspace,
} from '../managed/managedInvoiceWorkspace';
import { NO_INVOICING_RIGHT, rightChanged, UNVERSIONED_RIGHT } from '../setupRefusals';
import { createCapabilityJournal, type InvoiceCapabilityPendingRecord } from './capabilityJournal';
import { type InvoiceCapability, readInvoiceCapability, unreadableCapability } from './invoiceCapability';

export interface InvoiceCapabilitySnapshot {
  workspace: ManagedInvoiceWorkspace;
  capability: InvoiceCapability | null;
  /**
   * Version of the access context the snapshot was read under. sync compares it with a fresh one
   * to notice a change of rights since the user looked.
   */
  contextVersion: string;
}

export interface InvoiceCapabilityInspection {
  snapshot: InvoiceCapabilitySnapshot;
  /**
   * A stored synchronisation is still unsettled, so another would be refused. Never true together
   * with confirmed.
   */
  pending: boolean;
  /** This inspection has settled a synchronisation. */
  confirmed: boolean;
}

const refused = (sentence: string) => new NonpaymentInputError(sentence);

/**
 * Statuses not listed, such as 500, and failures without a status fall through to the last
 * sentence, which treats the outcome as unknown and warns against repeating.
 */
function sentenceFor(failure: unknown): string {
  const { status } = fieldsOf(failure);
  if (status === 401) return '登录已过期，请重新登录后查询原同步结果';
  if (status === 403) return NO_INVOICING_RIGHT;
  if (status === 404) return '开票授权接口或经营主体尚不可用，请联系管理员';
  if (status === 409) return '经营主体或开票授权状态已变化，请重新查询';
  return '开票授权请求未能确认，请查询原同步结果，不要重复同步';
}

/** Reads a merchant's authorisation for invoices, and has the server compare it with WeChat's. */
export function createManagedInvoiceCapabilityClient(ports: InvoicingPorts) {
  const scope = merchantScope(ports);
  const base = invoicingPath(scope.communityId);
  const journal = createCapabilityJournal(scope, ports.storage);
  const denied = refusal(NO_INVOICING_RIGHT);
  const requests = createMerchantRequests(ports, {
    stale: refusal('账号或社群已变化，请重新进入开票授权状态'),
    denied,
  });
  const { check } = requests;

  const send: Send = (path, options) =>
    requests.send(path, options).catch((failure: unknown) => {
      // Comes first so that a request which failed after the account or community changed, or was
      // aborted, is reported as that and not as a server failure.
      check(options?.signal);
      throw refused(sentenceFor(failure));
    });

  // The session and the write switch can both change while a request is under way, so this is
  // called again at each stage and its result is never kept.
  function requireWritable(signal?: AbortSignal): void {
    check(signal);
    if (!invoiceWritesEnabled(ports)) throw refused('暂时只能查看授权状态，主动同步尚未开放');
  }

  /** Answers the version of the access context. */
  async function authorize(signal?: AbortSignal): Promise<string> {
    const context = await send(accessContextPath(scope.communityId), { signal });
    if (!isRecord(context) || !isRecord(context.currentCommunity)) throw unreadableCapability();
    const access = grantedAccess(context, scope, holdsActively('finance.manage'));
    if (!access) throw denied();
    // Without a version there is nothing to compare later, so a change of rights could go
    // unnoticed; access is refused instead.
    if (!isFilledText(access.contextVersion)) throw refused(UNVERSIONED_RIGHT);
    return access.contextVersion;
  }

  async function takeSnapshot(signal?: AbortSignal): Promise<InvoiceCapabilitySnapshot> {
    const contextVersion = await authorize(signal);
    const reply = await send(base, { signal });
    if (!isRecord(reply)) throw unreadableCapability();
    const workspace = readManagedInvoiceWorkspace(reply, ports.now?.());
    const capability = readInvoiceCapability(reply.capability, workspace.merchantId);
    // The rights are read before and after the workspace. If the version moved in between, the
    // reply may belong to either state, so the snapshot is discarded.
    if ((await authorize(signal)) !== contextVersion) throw rightChanged();
    return { workspace, capability, contextVersion };
  }

  async function inspect(signal?: AbortSignal): Promise<InvoiceCapabilityInspection> {
    const snapshot = await takeSnapshot(signal);
    const record = await journal.read();
    check(signal);
    if (!record) return { snapshot, pending: false, confirmed: false };
    // The record belongs to the community's earlier merchant. It is neither cleared nor matched,
    // since the new merchant's data can't show how it ended.
    if (record.merchantId !== snapshot.workspace.merchantId) {
      throw refused('经营主体已变更，原同步记录已保留，不能同步新主体');
    }
    // Without a stored answer there is nothing to compare, so a request whose reply was lost stays
    // pending however the workspace looks.
    const confirmed = record.acknowledged !== null && isSameJson(record.acknowledged, snapshot.capability);
    if (confirmed) await journal.clear(record);
    check(signal);
    return { snapshot, pending: !confirmed, confirmed };
  }

  /** Writes the synchronisation down. If it can't go out after all, the record goes too. */
  async function prepare({ workspace, contextVersion }: InvoiceCapabilitySnapshot, signal?: AbortSignal) {
    const requestId = ports.uuid();
    if (!isAttemptId(requestId)) throw refused('同步记录无法建立，未发送同步');
    const { origin, accountId, communityId } = scope;
    // Stored with no answer, which is the state a crash or a lost reply leaves behind.
    const record: InvoiceCapabilityPendingRecord = {
      version: 1,
      origin,
      accountId,
      communityId,
      merchantId: workspace.merchantId,
      requestId,
      acknowledged: null,
    };
    try {
      await journal.write(record);
      // The record is what prevents a repeat, so nothing is sent until it has been read back
      // unchanged.
      if (!(await journal.holds(record))) throw refused('同步记录未能保存，未发送同步');
      requireWritable(signal);
      if ((await authorize(signal)) !== contextVersion) throw refused('开票管理权限已变化，未发送同步');
      // Asking for the access version takes a round trip, during which the session or the switch
      // may have changed, so both are checked once more right before sending.
      requireWritable(signal);
    } catch (failure) {
      await journal.clear(record);
      throw failure;
    }
    return record;
  }

  async function sync(
    seen: InvoiceCapabilitySnapshot,
    signal?: AbortSignal,
  ): Promise<InvoiceCapabilityInspection> {
    requireWritable(signal);
    const lock = { space: 'invoice capability', key: journal.key };
    // The lock covers everything from the journal check to the last inspection; otherwise two
    // calls could both find the journal empty and both send.
    return exclusive(lock, refusal('已有同步正在处理，请先查询原结果'), async () => {
      if (await journal.read()) throw refused('原同步结果尚未确认，只能查询，不能重复同步');
      const fresh = await takeSnapshot(signal);
      // The user agreed on the basis of the snapshot seen. A different access version or merchant
      // makes that agreement void, and this is decided before any record exists.
      if (
        fresh.contextVersion !== seen.contextVersion ||
        fresh.workspace.merchantId !== seen.workspace.merchantId
      ) {
        throw refused('经营主体或权限已变化，请重新查询后核对');
      }
      if (!fresh.workspace.active) throw refused('当前经营主体未就绪或受限，不能同步授权');

      const record = await prepare(fresh, signal);
      // From here on the server may have acted, so no failure below removes the record.
      const reply = await send(`${base}/capability/sync`, { method: 'POST', signal });
      const acknowledged = readInvoiceCapability(reply, record.merchantId);
      // Covers a null reply and one without a sync time; neither shows that the server did the
      // work.
      if (!acknowledged?.lastSyncedAt) throw refused('同步结果不完整，只能查询原结果');
      // Stored before the inspection, so after a crash here a later inspect can still compare the
      // answer and settle it.
      await journal.write({ ...record, acknowledged });
      const inspection = await inspect(signal);
      if (!inspection.confirmed) throw refused('同步结果尚未核对一致，只能查询原结果');
      return inspection;
    });
  }

  return { inspect, sync };
}

export type ManagedInvoiceCapabilityClient = ReturnType<typeof createManagedInvoiceCapabilityClient>;
