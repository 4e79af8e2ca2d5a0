/*
 * Sends one request to join under a key that is stored beforehand, and can find out its result
 * without sending it again. `prepare` stores the command and its key, `submit` marks the record as
 * attempted and posts it, and `lookup` asks about a record so marked. Both of these finish in
 * `complete`, which saves the receipt and then reads the present standing. All three run under
 * `exclusiveFreeEntry` with the storage key and begin by making sure that no unkeyed request is
 * unsettled.
 */
import { freeEntryId } from '../../../core/ids';
import { exclusiveFreeEntry } from '../../../core/journal/exclusive';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { isSameJsonText } from '../../../core/json';
import { FreeEntryIntentError } from '../../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import type { CommunityJoinJournal, JoinJournalOptions } from '../communityJoinJournal';
import { type CurrentApplication, readCurrentApplication, readCurrentStatus } from './currentStanding';
import {
  androidKeyedCommunityJoinEnabled,
  keyedCommunityJoinStorageKey,
  unverifiableKeyedJoin,
} from './keyedCommunityJoin';
import {
  type JoinCommand,
  type KeyedJoinRecord,
  keyedRecordOf,
  normalCommand,
  readKeyedLookup,
  readKeyedReceipt,
  type UnsettledJoin,
} from './keyedJoinRecord';

export interface KeyedJoinOptions extends JoinJournalOptions, NonpaymentScope {
  legacyJournal: Pick<CommunityJoinJournal, 'read' | 'history'>;
  enabled?: boolean;
}

/**
 * Unverified access has `member: null` and not false, so that "not known" can't be taken for "not
 * a member".
 */
type CurrentAccess =
  | { verified: true; member: boolean; application: CurrentApplication }
  | { verified: false; member: null; application: null };

export type KeyedJoinResult = { record: KeyedJoinRecord } & (
  | UnsettledJoin
  | { status: 'completed'; currentAccess: CurrentAccess }
);

export type KeyedJoinClient = ReturnType<typeof createKeyedCommunityJoinClient>;

/** Joins or applies under a key of its own, once, and can ask the server later what became of that key. */
export function createKeyedCommunityJoinClient(options: KeyedJoinOptions) {
  const { apiUrl, storage, legacyJournal, isCurrent, newId } = options;
  const { enabled = androidKeyedCommunityJoinEnabled() } = options;
  const communityId = freeEntryId(options.communityId);
  const owner = { accountId: freeEntryId(options.accountId), apiUrl, communityId };
  const key = keyedCommunityJoinStorageKey(owner);
  const send = scopedNonpaymentRequest(options);
  const pathOf = ({ requestKey }: KeyedJoinRecord) =>
    `/communities/${communityId}/join-operations/${requestKey}`;
  // Whether this client has seen or written a record. Once it has, an empty store means that the
  // record was lost, and `read` throws instead of returning null.
  let hasRecord = false;

  // Called again after waiting, because the account or page may change, or the signal abort, while
  // a request or a read is under way.
  function gate(signal?: AbortSignal): void {
    if (!enabled) throw new FreeEntryIntentError('新入群恢复协议尚未开放，当前不会发起请求');
    if (!isCurrent() || signal?.aborted) throw new FreeEntryIntentError('账号或页面已变化，原请求已保留');
  }

  // Made anew for each call, so that its check uses that call's own signal.
  const storedUntil = (signal?: AbortSignal) =>
    createTypedRecord({
      storage,
      key,
      shape: keyedRecordOf(owner),
      check: () => gate(signal),
      damaged: unverifiableKeyedJoin,
      unsaved: unverifiableKeyedJoin,
    });

  async function read(signal?: AbortSignal): Promise<KeyedJoinRecord | null> {
    const record = await storedUntil(signal).read();
    if (!record && hasRecord) throw unverifiableKeyedJoin();
    hasRecord = record !== null;
    return record;
  }

  /** Replaces only the record that the caller has last seen. */
  async function persist(record: KeyedJoinRecord, expected: KeyedJoinRecord | null, signal?: AbortSignal) {
    // With `expected` null the store must still be empty, which is how `prepare` avoids
    // overwriting a record.
    if (!isSameJsonText(await read(signal), expected)) throw unverifiableKeyedJoin();
    const written = await storedUntil(signal).write(record);
    hasRecord = true;
    return written;
  }

  /** An unkeyed request whose outcome is unknown may still take effect, so no keyed one may follow it. */
  async function legacyBarrier(signal?: AbortSignal) {
    gate(signal);
    const [active, history] = await Promise.all([legacyJournal.read(), legacyJournal.history()]);
    gate(signal);
    const records = active ? [...history, active] : history;
    // A record of another owner blocks as much as an unknown one. The account id is compared as it
    // was passed in, the community id in the form that `freeEntryId` gave.
    const areSettled = records.every(
      (old) =>
        old.phase !== 'unknown' &&
        old.accountId === options.accountId &&
        old.apiUrl === apiUrl &&
        old.communityId === communityId,
    );
    if (!areSettled) throw new FreeEntryIntentError('旧未知入群请求不能升级为新协议，原记录已保留');
    return records;
  }

  // The record that `submit` and `lookup` work on. Having none is an error, since `prepare` must
  // come first.
  async function original(signal?: AbortSignal): Promise<KeyedJoinRecord> {
    await legacyBarrier(signal);
    const record = await read(signal);
    if (!record) throw unverifiableKeyedJoin();
    return record;
  }

  /** A receipt tells what happened then. What holds now is read apart, and may stay unknown. */
  async function refreshCurrent({ command }: KeyedJoinRecord, signal?: AbortSignal): Promise<CurrentAccess> {
    async function get(path: string) {
      gate(signal);
      const reply = await send(path, { cache: 'no-store', signal });
      gate(signal);
      return reply;
    }
    try {
      // The listed ids go through `freeEntryId` as `communityId` did, so both sides are compared
      // in one spelling.
      const member = await readCurrentStatus(get, owner, freeEntryId);
      const application = command.action === 'join' ? null : await readCurrentApplication(get, communityId);
      return { verified: true, member, application };
    } catch {
      // A changed page or an abort still throws here. Any other failure only leaves the standing
      // unverified, as the receipt is already saved.
      gate(signal);
      return { verified: false, member: null, application: null };
    }
  }

  async function complete(record: KeyedJoinRecord, before: KeyedJoinRecord, signal?: AbortSignal) {
    // Saved before the present standing is asked for, so that a failure or crash during those
    // requests can't lose the receipt.
    const saved = await persist(record, before, signal);
    return {
      status: 'completed',
      record: saved,
      currentAccess: await refreshCurrent(saved, signal),
    } as const;
  }

  return {
    enabled,
    storageKey: key,
    read: () => read(),

    prepare: (command: JoinCommand) =>
      exclusiveFreeEntry(key, async () => {
        const earlier = await legacyBarrier();
        // A finished record blocks as well; nothing in this client removes one.
        if (await read()) throw new FreeEntryIntentError('已有原入群请求，请先核对；不会自动更换请求标识');
        const request = { command: normalCommand(command), requestKey: freeEntryId(newId()) };
        // A new key that equals an old attempt's id is refused, so that one id can't stand for two
        // requests.
        if (earlier.some(({ operationId }) => operationId === request.requestKey))
          throw unverifiableKeyedJoin();
        const record: KeyedJoinRecord = {
          version: 3,
          protocol: 'join-operations-v1',
          ...owner,
          requestKey: request.requestKey,
          command: request.command,
          dispatchAttempted: false,
          receipt: null,
          completedAt: null,
        };
        return persist(record, null);
      }),

    submit: (signal?: AbortSignal): Promise<KeyedJoinResult> =>
      exclusiveFreeEntry(key, async () => {
        const prepared = await original(signal);
        if (prepared.dispatchAttempted) {
          throw new FreeEntryIntentError('原请求已经尝试发送，请查询原结果；不会自动重放');
        }
        // The mark must be stored before the request goes out. A crash before this line leaves a
        // request that can still be sent, and a crash after it one that can only be looked up.
        // Posting first could lose the mark and send twice.
        const record = await persist({ ...prepared, dispatchAttempted: true }, prepared, signal);
        const reply = await send(pathOf(record), {
          method: 'POST',
          body: JSON.stringify(record.command),
          signal,
        });
        // If the request fails or the gate throws, the record stays attempted without a receipt,
        // and `lookup` is the way to go on.
        gate(signal);
        // `completedAt` stays null here; a later lookup fills it in.
        return complete({ ...record, receipt: readKeyedReceipt(reply, record) }, record, signal);
      }),

    lookup: (signal?: AbortSignal): Promise<KeyedJoinResult> =>
      exclusiveFreeEntry(key, async () => {
        const record = await original(signal);
        if (!record.dispatchAttempted) {
          throw new FreeEntryIntentError('该本机标识尚未尝试新协议请求，不能冒充已登记请求');
        }
        const reply = await send(pathOf(record), { cache: 'no-store', signal });
        gate(signal);
        const found = readKeyedLookup(reply, record);
        // An unsettled answer is passed on without writing anything, so the lookup can be
        // repeated.
        if (found.status !== 'completed') return { ...found, record };
        return complete(
          { ...record, receipt: found.receipt, completedAt: found.completedAt },
          record,
          signal,
        );
      }),
  };
}
