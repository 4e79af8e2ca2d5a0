/*
 * Stores the original requests and the account deletions, and takes and gives most of them as JSON
 * text. A tracked original is first reserved in memory, then stored with its text, and at last
 * kept without it. An original stored through `commitOriginalIfUnchanged` is "untracked" and stays
 * out of those steps. Deletions go from "absent" to "requested" to "confirmed", after which the
 * cleanup can remove the owner's originals. Each operation takes its turn through `atomic`, so a
 * check still holds when the write after it runs.
 */
import { isLowerCaseUuid } from '../../../core/ids';
import { isSameJson } from '../../../core/journal/fingerprints';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { inDeviceTurn } from '../../../platform/deviceTurns';
import { untilRestart } from '../../../platform/untilRestart';
import { originalKey, ownerKey, registrationOwner, registrationScope } from '../registrationScope';
import {
  CLEANUP_STEP,
  deletionRequestId,
  readModuleText,
  type RegistrationRetentionSnapshot,
  registrationRetentionUtf8Bytes,
  retainedOriginal,
  type RetainedRegistrationOriginal,
  retentionFault,
} from '../retentionRecords';
import { RECOVERY_MODULE } from './names';
import { createRecoveryStore, type StoredOriginal } from './recoveryStore';

/**
 * The caller's receipt has more fields than these. The key and ticket are compared with the stored
 * original, and the registration's id is kept.
 */
const redactionReceipt = is.record({
  requestKey: is.string,
  registrationId: isLowerCaseUuid,
  ticketId: is.string,
});
const deletionConfirmation = is.record({ requestId: deletionRequestId, status: is.equal('completed') });

const keyIn = (scopeText: string) => originalKey(readModuleText(registrationScope, scopeText));
const ownerIn = (ownerText: string) => ownerKey(readModuleText(registrationOwner, ownerText));
/**
 * Null stands for two cases: nothing is stored, or the record is "readonly" and its text is gone.
 */
const textIn = (stored: StoredOriginal | null) => (stored && 'text' in stored ? stored.text : null);

/**
 * `JSON.stringify` leaves out an undefined `original`, so nothing stored gives
 * {"phase":"absent","registrationId":null,"deletionRequestId":null}.
 */
const snapshotText = (
  phase: RegistrationRetentionSnapshot['phase'],
  original?: RetainedRegistrationOriginal,
  registrationId: string | null = null,
) => JSON.stringify({ phase, original, registrationId, deletionRequestId: null });

/** No operation comes between the read and the write of another. */
const atomic =
  <Given extends unknown[], T>(operation: (...given: Given) => Promise<T>) =>
  (...given: Given): Promise<T> =>
    inDeviceTurn(RECOVERY_MODULE, () => operation(...given));

/** `ZtvRegistrationRecovery`. Its texts hold names and phone numbers, so `storage` must be the encrypted one. */
export function createRegistrationRecoveryModule(storage: TextStorage) {
  const store = createRecoveryStore(storage);
  /**
   * A reservation ends with this run of the app. Nothing is sent before its body is stored, so one that a kill
   * leaves behind would bar the activity for a request that never left.
   */
  const reservations = untilRestart(new Map<string, RetainedRegistrationOriginal>());

  return {
    originalRequestStorageVersion: 1,
    registrationRetentionStorageVersion: 1,

    readOriginal: atomic(async (key: string) => textIn(await store.read(key))),

    commitOriginalIfUnchanged: atomic(async (key: string, expected: string | null, next: string) => {
      const stored = await store.read(key);
      // A taken key is never written again; true only confirms a repeat. With "A" stored,
      // expecting "A" and giving "A" is true, while null and "A", or "A" and "B", are false. A
      // redacted record has no text, so it's false for any `next`.
      if (stored) return textIn(stored) === expected && expected === next;
      // A reservation holds the key as well, or an untracked text could take the place of the one
      // announced.
      if (expected !== null || reservations.has(key)) return false;
      await store.write(key, { phase: 'untracked', text: next });
      return true;
    }),

    readRegistrationRetention: atomic(async (scopeText: string) => {
      const key = keyIn(scopeText);
      const stored = await store.read(key);
      if (stored?.phase === 'readonly')
        return snapshotText('readonly', stored.original, stored.registrationId);
      if (stored?.phase === 'body_present') return snapshotText('body_present', stored.original);
      // Reservations count only where nothing is stored. An untracked original therefore reads as
      // "absent" here, though its key is taken.
      const reserved = stored ? undefined : reservations.get(key);
      return snapshotText(reserved ? 'reserved' : 'absent', reserved);
    }),

    reserveRegistrationOriginal: atomic(async (originalText: string) => {
      const original = readModuleText(retainedOriginal, originalText);
      const key = originalKey(original.scope);
      // Without a reservation the original is compared with itself, so the key counts as free.
      // Reserving the same original twice succeeds; a different one is refused.
      const isTaken = !isSameJson(reservations.get(key) ?? original, original);
      if (isTaken || (await store.read(key))) throw retentionFault();
      reservations.set(key, original);
      return snapshotText('reserved', original);
    }),

    commitReservedRegistrationOriginal: atomic(
      async (scopeText: string, originalText: string, text: string) => {
        const key = keyIn(scopeText);
        const original = readModuleText(retainedOriginal, originalText);
        // After a restart there is no reservation to match, so the original has to be reserved
        // again before it can be committed.
        const isAnnounced =
          isSameJson(reservations.get(key), original) &&
          registrationRetentionUtf8Bytes(text) === original.originalBytes;
        if (!isAnnounced || (await store.read(key))) throw retentionFault();
        await store.write(key, { phase: 'body_present', original, text });
        // Comes after the write: if that throws, the reservation is still there and keeps other
        // requests off the key.
        reservations.delete(key);
        return true;
      },
    ),

    redactCompletedRegistration: atomic(
      async (scopeText: string, fingerprint: string, receiptText: string) => {
        const key = keyIn(scopeText);
        const { requestKey, ticketId, registrationId } = readModuleText(redactionReceipt, receiptText);
        const stored = await store.read(key);
        // An untracked record has no original to compare the receipt with.
        if (!stored || stored.phase === 'untracked') throw retentionFault();
        const { original } = stored;
        // The copy takes these three values from the caller, so it equals the stored original only
        // if all three match.
        if (!isSameJson(original, { ...original, fingerprint, requestKey, ticketId })) throw retentionFault();
        // The new record has no `text`, and writing it over the old one is what removes the body.
        // A second receipt for the same registration writes nothing and gets the same answer; one
        // for another registration is refused.
        if (stored.phase !== 'readonly')
          await store.write(key, { phase: 'readonly', original, registrationId });
        else if (stored.registrationId !== registrationId) throw retentionFault();
        return snapshotText('readonly', original, registrationId);
      },
    ),

    readRegistrationDeletion: atomic(async (ownerText: string) =>
      JSON.stringify(await store.readDeletion(ownerIn(ownerText))),
    ),

    reserveRegistrationDeletion: atomic(async (ownerText: string, localAttemptId: string) => {
      const owner = ownerIn(ownerText);
      const state = await store.readDeletion(owner);
      // The same attempt gets its present phase, even "confirmed", and nothing is written.
      if (state.localAttemptId === localAttemptId) return JSON.stringify({ phase: state.phase });
      // One attempt per owner: once a deletion is written down, a different attempt can't replace
      // it.
      if (state.phase !== 'absent') throw retentionFault();
      await store.writeDeletion(owner, { phase: 'requested', localAttemptId, requestId: null });
      return JSON.stringify({ phase: 'requested' });
    }),

    confirmRegistrationDeletion: atomic(async (ownerText: string, localAttemptId: string, text: string) => {
      const owner = ownerIn(ownerText);
      const { requestId } = readModuleText(deletionConfirmation, text);
      const state = await store.readDeletion(owner);
      // The attempt must be the one reserved. A stored request id must match too; while it's null,
      // the given id is accepted and becomes the stored one.
      if (state.localAttemptId !== localAttemptId || (state.requestId ?? requestId) !== requestId) {
        throw retentionFault();
      }
      // Repeating a confirmation writes the same values again, so it does no harm.
      await store.writeDeletion(owner, { phase: 'confirmed', localAttemptId, requestId });
      return JSON.stringify({ phase: 'confirmed', deletionRequestId: requestId });
    }),

    resumeRegistrationRetention: atomic(async () => {
      // The whole step takes one turn, so no commit can come between finding an original and
      // removing it.
      const step = await store.removeOriginalsOfDeletedOwners(CLEANUP_STEP);
      return JSON.stringify({ ...step, coverage: 'tracked-registration-only' });
    }),
  };
}
