/*
 * Takes a redemption operation from preview to a settled result. A preview validates the intent
 * and stores a prepared record; a confirmation validates again, marks the record as dispatched and
 * then posts it. If the result stays unclear, the client looks the operation up by its key and
 * doesn't post it again. The journal holds the lasting state, while the current preview, a
 * generation counter and a confirming flag live in memory.
 */
import { createAndroidSecureUuid } from '../../core/secureIds';
import { createRedemptionCatalogue } from './createRedemptionCatalogue';
import { createRedemptionJournal, type RedemptionStorage } from './createRedemptionJournal';
import { createRedemptionLink, type RedemptionLinkOptions } from './createRedemptionLink';
import { serverRecord } from './redemptionChoices';
import { LEGACY_RECORD, LOOK_FIRST, unverifiable } from './redemptionFailures';
import {
  redemptionFingerprint,
  type RedemptionIntent,
  redemptionProtocolIntent,
  validateRedemptionIntent,
} from './redemptionIntent';
import { openLookupOf } from './redemptionReceipt';
import {
  isBlocking,
  isUnsettled,
  type RedemptionJournalRecord,
  type StoredRedemption,
} from './redemptionRecord';

export interface RedemptionClientOptions extends RedemptionLinkOptions {
  storage: RedemptionStorage;
}

export interface RedemptionPreview {
  operation: RedemptionJournalRecord;
  summary: string[];
}

export type RedemptionWriteClient = ReturnType<typeof createRedemptionWriteClient>;

const stalePreview = () => new Error('确认已失效，请重新预览');

/** Previews an operation and sends it once. An unknown outcome is only ever asked about, by the same key. */
export function createRedemptionWriteClient(options: RedemptionClientOptions) {
  const { accountId, communityId, action } = options;
  const journal = createRedemptionJournal(options.storage, options);
  const link = createRedemptionLink(options);
  const { check } = link;
  const { validate, ...choices } = createRedemptionCatalogue(link);
  let shown: RedemptionPreview | null = null;
  let generation = 0;
  let isConfirming = false;

  // Also ends a preview that is still loading, as its generation no longer matches.
  function invalidate(): void {
    shown = null;
    generation += 1;
  }

  function checkedOperation(record: StoredRedemption): RedemptionJournalRecord {
    if (record.version !== 2) throw new Error(LEGACY_RECORD);
    const isOwn =
      record.actorUserId === accountId &&
      record.communityId === communityId &&
      record.intent.action === action;
    // The fingerprint is worked out again from the stored intent, so an intent that was altered in
    // storage no longer fits its record.
    if (!isOwn || record.requestFingerprint !== redemptionFingerprint(accountId, communityId, record.intent))
      throw unverifiable();
    return record;
  }

  // A version 1 record is handed back as it is, so that it can still be shown. `checkedOperation`
  // refuses it as soon as an operation is to continue from it.
  async function restore(): Promise<StoredRedemption | null> {
    const record = await link.guarded(journal.read);
    return record?.version === 2 ? checkedOperation(record) : record;
  }

  async function preview(given: RedemptionIntent): Promise<RedemptionPreview> {
    invalidate();
    // If preview A takes generation 1 and B then takes 2, A fails at its next `checkLatest` and
    // can't replace what B shows.
    const own = generation;
    function checkLatest(): void {
      check();
      if (own !== generation) throw new Error('内容已变化，请重新预览');
    }

    const intent = validateRedemptionIntent(given);
    if (intent.action !== action) throw new Error('请返回当前社群重新进入，原记录会保留，请勿重复提交');
    const earlier = await restore();
    if (isBlocking(earlier)) throw new Error(LOOK_FIRST);
    const summary = await validate(intent);
    checkLatest();
    const fingerprint = redemptionFingerprint(accountId, communityId, intent);
    // Passes on the revision seen before validation. If another record was stored during that
    // wait, the journal refuses this one.
    const operation = await journal.prepare(
      intent,
      createAndroidSecureUuid(),
      earlier?.revision ?? null,
      fingerprint,
    );
    // The prepared record is already stored at this point and stays so if the check fails. It just
    // isn't offered for confirmation.
    checkLatest();
    return (shown = { operation, summary });
  }

  // Asks about an operation without sending it again. A settled record returns at once, with no
  // request.
  async function recover(record: RedemptionJournalRecord): Promise<RedemptionJournalRecord> {
    if (!isUnsettled(record)) return record;
    await link.authorize();
    const answer = serverRecord(await link.get(`${link.base}/operations/${record.operationId}`));
    const unclear = () => new Error('处理结果暂时无法确认，请稍后再查，不要重复提交');
    const isOpen = answer.status === 'pending' || answer.status === 'not_found';
    // An open answer must match the lookup shape for this record and is noted as the last lookup.
    // An answer with another status goes to the journal as a receipt.
    const next = isOpen
      ? await journal.recordLookup(record, openLookupOf(record).require(answer, unclear).status)
      : await journal.accept(record, answer);
    check();
    return next;
  }

  /** Checks everything again and marks the record as sent, before it is. */
  async function dispatch(operation: RedemptionJournalRecord): Promise<RedemptionJournalRecord> {
    link.requireWrites();
    // A snapshot as text, taken before the wait. Later both the caller's object and the stored
    // record must equal it, which catches a change in memory as well as one in storage.
    const previewed = JSON.stringify(operation);
    if (checkedOperation(operation).phase !== 'prepared') throw stalePreview();
    await validate(operation.intent);
    check();
    if (JSON.stringify(operation) !== previewed || JSON.stringify(await journal.read()) !== previewed) {
      throw new Error('预览已变化，请重新核对');
    }
    check();
    link.requireWrites();
    // Stored before the request leaves. If the app stops in between, the record says dispatched,
    // and the phase check above keeps it from being sent a second time.
    return journal.transition(operation, 'dispatched');
  }

  async function send(record: RedemptionJournalRecord): Promise<RedemptionJournalRecord> {
    const intent = redemptionProtocolIntent(record.intent);
    const requestKey = record.operationId;
    try {
      const answer =
        intent.action === 'create_batch'
          ? await link.post('/batch-operations', { ...intent.input, requestKey })
          : await link.post(`/codes/${intent.codeId}/disable-operations`, { requestKey });
      // The receipt is stored before the context is checked, so it's kept even if the account was
      // switched meanwhile.
      const settled = await journal.accept(record, answer);
      check();
      return settled;
    } catch (failure) {
      // Works while the stored record is still the dispatched one. If the receipt was already
      // accepted and the check after it failed, this change is refused and the original failure is
      // thrown.
      const unknown = await journal.transition(record, 'unknown').catch(() => null);
      // Makes one lookup, and skips it when the context no longer holds. The record it finds may
      // still be pending.
      const found = unknown && link.holds() ? await recover(unknown).catch(() => null) : null;
      if (!found) throw failure;
      return found;
    }
  }

  async function confirm(confirmed: RedemptionPreview): Promise<RedemptionJournalRecord> {
    check();
    // Compares by identity, so a copy with equal contents isn't accepted: it must be the very
    // object that the latest preview returned.
    if (isConfirming || confirmed !== shown) throw stalePreview();
    // Cleared before the first wait, so a second tap finds no preview to confirm. After a failure,
    // a new preview is needed as well.
    shown = null;
    isConfirming = true;
    try {
      return await send(await dispatch(confirmed.operation));
    } finally {
      isConfirming = false;
    }
  }

  // Picks up an operation from an earlier visit. It reads the journal and asks the server, but
  // doesn't post the operation.
  async function observeOriginal(): Promise<RedemptionJournalRecord> {
    const record = await restore();
    if (!record) throw new Error('暂时没有需要查询的处理记录');
    return recover(checkedOperation(record));
  }

  return {
    ...choices,
    invalidate,
    writeAvailable: link.writeAvailable,
    restore,
    preview,
    confirm,
    observeOriginal,
  };
}
