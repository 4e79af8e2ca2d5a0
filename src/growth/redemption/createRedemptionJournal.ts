/*
 * Keeps the state of one redemption operation in storage, so that it outlives the screen that
 * started it. A record is prepared, then dispatched, and may become unknown until a receipt
 * settles it. The public methods take turns on the storage key, which keeps a read and the write
 * that depends on it together. A change must present the record as it's stored, and raises the
 * revision by one.
 */
import { isLowerCaseUuid } from '../../core/ids';
import { queued } from '../../core/journal/exclusive';
import { isSameJson } from '../../core/journal/fingerprints';
import { hexCodePoints } from '../../core/journal/keySpellings';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { LOOK_FIRST, unverifiable } from './redemptionFailures';
import { type RedemptionIntent, validateRedemptionIntent } from './redemptionIntent';
import {
  digestForm,
  isBlocking,
  isUnsettled,
  parseStoredRedemption,
  type RedemptionJournalRecord,
  requestKeyForm,
  type StoredRedemption,
  withReceipt,
} from './redemptionRecord';

export type RedemptionStorage = Pick<TextStorage, 'read' | 'write'>;

const slot = is.record({
  apiUrl: isFilledText,
  accountId: isLowerCaseUuid,
  communityId: isLowerCaseUuid,
  action: is.oneOf(['create', 'disable']),
});
export type RedemptionSlot = Checked<typeof slot>;

/** One record for each server, account, community and action. Nothing is ever removed from it. */
export function createRedemptionJournal(storage: RedemptionStorage, options: RedemptionSlot) {
  const { apiUrl, accountId, communityId, action } = slot.require(options, unverifiable);
  const key = `ztv_rdm_v1.${hexCodePoints(apiUrl)}.${accountId}.${communityId}.${action}`;
  // Operations run in a turn use the plain `read` and `write` below, not the public `read`, which
  // takes a turn of its own.
  const inTurn = <T>(operation: () => Promise<T>) => queued({ storage, space: 'redemption', key }, operation);

  async function read(): Promise<StoredRedemption | null> {
    const text = await storage.read(key).catch(() => {
      throw new Error('暂时无法读取上次处理记录，请稍后再试');
    });
    // Null means that nothing was stored yet. A record that can't be read throws instead, so it
    // isn't mistaken for an empty slot.
    if (text === null) return null;
    const record = parseStoredRedemption(text);
    // A version 1 record isn't compared by account and community, so for it the storage key alone
    // makes that link. Its action is still compared.
    const isOwn =
      record.version === 1 || (record.actorUserId === accountId && record.communityId === communityId);
    if (!isOwn || record.intent.action !== action) throw unverifiable();
    return record;
  }

  // `under` differs from the slot's own key when `prepare` puts an earlier record aside.
  async function write(record: RedemptionJournalRecord, under = key): Promise<RedemptionJournalRecord> {
    await storage.write(under, JSON.stringify(record)).catch(() => {
      throw new Error('上次处理记录未能保存，请先查看结果，不要重复提交');
    });
    return record;
  }

  /** Changes the record that the caller has seen, if it's still the stored one. Null refuses the change. */
  const revise = (
    seen: RedemptionJournalRecord,
    change: (stored: RedemptionJournalRecord) => RedemptionJournalRecord | null,
  ) =>
    inTurn(async () => {
      const stored = await read();
      // A caller that holds revision 3 while revision 4 is stored is refused, as its decision
      // rests on old state. Version 1 records can't be changed at all.
      const next = stored?.version === 2 && isSameJson(stored, seen) ? change(stored) : null;
      if (!next) throw unverifiable();
      // The caller has to go on with the returned record, because the one it passed in no longer
      // matches storage.
      return write({ ...next, revision: next.revision + 1 });
    });

  return {
    read: () => inTurn(read),

    prepare: (
      intent: RedemptionIntent,
      requestKey: string,
      expectedRevision: number | null,
      requestFingerprint: string,
    ) =>
      inTurn(async () => {
        const earlier = await read();
        // An expected revision of null matches an empty slot alone. If another operation was
        // prepared since the caller looked, the numbers differ and nothing is overwritten.
        if ((earlier?.revision ?? null) !== expectedRevision || isBlocking(earlier))
          throw new Error(LOOK_FIRST);
        // A new operation needs a new key, since the key is what the server is later asked about.
        if (requestKey === earlier?.operationId || intent.action !== action) throw unverifiable();
        // The revision continues from the earlier record: after 7 comes 8, and an empty slot
        // starts at 1.
        const record: RedemptionJournalRecord = {
          version: 2,
          revision: (earlier?.revision ?? 0) + 1,
          operationId: requestKeyForm.require(requestKey, unverifiable),
          intent: validateRedemptionIntent(intent),
          actorUserId: accountId,
          communityId,
          requestFingerprint: digestForm.require(requestFingerprint, unverifiable),
          phase: 'prepared',
        };
        // A record with a receipt is copied under its operation id before the slot is reused. If
        // that copy fails, the error ends the turn and the earlier record stays in the slot.
        if (earlier?.version === 2 && earlier.receipt) await write(earlier, `${key}.${earlier.operationId}`);
        return write(record);
      }),

    // The map gives the phase that must come before: dispatched follows prepared, and unknown
    // follows dispatched. Marking a record as dispatched twice is therefore refused.
    transition: (record: RedemptionJournalRecord, phase: 'dispatched' | 'unknown') =>
      revise(record, (stored) =>
        stored.phase === { dispatched: 'prepared', unknown: 'dispatched' }[phase]
          ? { ...stored, phase }
          : null,
      ),

    // Notes an open answer without moving the phase, so the operation can be looked up again. A
    // settled record is refused.
    recordLookup: (record: RedemptionJournalRecord, lastLookup: 'pending' | 'not_found') =>
      revise(record, (stored) => (isUnsettled(stored) ? { ...stored, lastLookup } : null)),

    accept: (record: RedemptionJournalRecord, receipt: unknown) =>
      revise(record, (stored) => (isUnsettled(stored) ? withReceipt(stored, receipt) : null)),
  };
}
