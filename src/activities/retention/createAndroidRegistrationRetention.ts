/*
 * Stands between the app and the recovery module: it checks what goes in, sends it as JSON text
 * and checks what comes back. A free registration passes through `reserve`, `commit` and `redact`,
 * which expect the phases "reserved", "body_present" and "readonly". A deletion passes through
 * `reserveDeletion`, `confirmDeletion` and then `resume`. What doesn't fit throws
 * `retentionFault()`. The records lie in the module; the only state held here is the cleanup step
 * that is running.
 */
import { isDateTime } from '../../core/dateTime';
import { isDigest, isLowerCaseUuid } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { is } from '../../core/shape';
import { moduleCalls, type RecoveryModulePorts } from './moduleCalls';
import { type RegistrationOwner, type RegistrationScope, registrationScope } from './registrationScope';
import {
  deletionRequestId,
  deletionState,
  readModuleText,
  type RegistrationDeletionState,
  type RegistrationResumeReport,
  registrationRetentionOwner,
  type RegistrationRetentionSnapshot,
  registrationRetentionUtf8Bytes as utf8Bytes,
  resumeReport,
  retainedOriginal,
  type RetainedRegistrationOriginal,
  retentionFault,
  snapshotOf,
} from './retentionRecords';

export type RegistrationRetention = ReturnType<typeof createAndroidRegistrationRetention>;

/**
 * These are the names of the module's own fields and methods, so renaming one there needs the same
 * change here.
 */
const NEEDS = {
  versions: ['originalRequestStorageVersion', 'registrationRetentionStorageVersion'],
  operations: [
    'readRegistrationRetention',
    'reserveRegistrationOriginal',
    'commitReservedRegistrationOriginal',
    'redactCompletedRegistration',
    'readRegistrationDeletion',
    'reserveRegistrationDeletion',
    'confirmRegistrationDeletion',
    'resumeRegistrationRetention',
  ],
} as const;

function insist(holds: boolean): void {
  if (!holds) throw retentionFault();
}

const checkedScope = (scope: RegistrationScope) => registrationScope.require(scope, retentionFault);
const scopeText = (scope: RegistrationScope) => JSON.stringify(checkedScope(scope));
const ownerText = (owner: RegistrationOwner) => JSON.stringify(registrationRetentionOwner(owner));

/**
 * The phase alone isn't enough, since another request of the same scope could have reached it; the
 * whole original must match.
 */
const holds = (
  snapshot: RegistrationRetentionSnapshot,
  phase: RegistrationRetentionSnapshot['phase'],
  original: RetainedRegistrationOriginal,
) => snapshot.phase === phase && isSameJson(snapshot.original, original);

/**
 * Follows the request of a free registration until its body can go, and an account's deletion until the account's
 * requests are gone. Each change counts only when the module reports it back; nothing is retried or undone.
 */
export function createAndroidRegistrationRetention({ getNative, digest }: RecoveryModulePorts) {
  const { available, call } = moduleCalls(getNative, NEEDS, retentionFault);
  // Set while a cleanup step runs, null between steps.
  let resuming: Promise<RegistrationResumeReport> | null = null;

  // `digest` may be missing. The answer is then undefined and fails the check, so `reserve` stops
  // before it calls the module.
  async function fingerprint(text: string): Promise<string> {
    const answer = await digest?.(text);
    if (!isDigest(answer)) throw retentionFault();
    return answer;
  }

  const read = async (scope: RegistrationScope): Promise<RegistrationRetentionSnapshot> =>
    readModuleText(
      snapshotOf(checkedScope(scope)),
      await call('readRegistrationRetention', scopeText(scope)),
    );

  const readDeletion = async (owner: RegistrationOwner): Promise<RegistrationDeletionState> =>
    readModuleText(deletionState, await call('readRegistrationDeletion', ownerText(owner)));

  return {
    available,
    fingerprint,
    read,

    async reserve(
      given: RegistrationScope,
      { requestKey, ticketId, body }: { requestKey: string; ticketId: string; body: string },
      originalText: string,
    ): Promise<RetainedRegistrationOriginal> {
      const scope = checkedScope(given);
      // Both limits on the body are needed, since they count different things. 40,000 Latin
      // letters are few enough bytes but too many characters; 32,768 Chinese characters of three
      // bytes each pass the first limit but make 98,304 bytes.
      const originalBytes = utf8Bytes(originalText);
      insist(body.length <= 32_768 && utf8Bytes(body) <= 65_536);
      insist(originalBytes <= 65_536 && utf8Bytes(scope.apiBaseUrl) <= 512);
      // The amount is fixed at 0, as only free registrations are retained. Neither text goes to
      // the module yet: it gets the digest of the body and the size of the original text.
      const original = retainedOriginal.require(
        { scope, requestKey, ticketId, amountMinor: 0, fingerprint: await fingerprint(body), originalBytes },
        retentionFault,
      );
      const reply = await call('reserveRegistrationOriginal', JSON.stringify(original));
      // The answer must show this very original as reserved, or the caller gets none to commit.
      insist(holds(readModuleText(snapshotOf(scope), reply), 'reserved', original));
      return original;
    },

    // Needs the original that `reserve` returned, in the same run of the app, because the module
    // keeps reservations in memory.
    async commit(original: RetainedRegistrationOriginal, originalText: string): Promise<void> {
      insist(utf8Bytes(originalText) === original.originalBytes);
      const given = [scopeText(original.scope), JSON.stringify(original), originalText];
      insist((await call('commitReservedRegistrationOriginal', ...given)) === true);
      // A true reply isn't taken as proof; the record is read back and must hold the same original
      // with its body.
      insist(holds(await read(original.scope), 'body_present', original));
    },

    /** The server has made this registration of the request, so its body is no longer needed. */
    async redact(
      original: RetainedRegistrationOriginal,
      registration: { id: string; ticketTypeId: string; amountMinor: number; status: string },
      completedAt: string,
    ): Promise<void> {
      const { scope, requestKey, ticketId } = original;
      insist(isLowerCaseUuid(registration.id) && isDateTime(completedAt));
      // The receipt below takes its ticket and amount from the request, so a registration that
      // differs in either must stop here.
      insist(registration.ticketTypeId === ticketId && registration.amountMinor === 0);
      const receipt = JSON.stringify({
        requestKey,
        registrationId: registration.id,
        ticketId,
        amountMinor: 0,
        registrationStatus: registration.status,
        completedAt,
        source: 'request-and-registration',
      });
      // The fingerprint goes along so that the module can tell whether the stored record is of the
      // same body.
      const reply = await call(
        'redactCompletedRegistration',
        scopeText(scope),
        original.fingerprint,
        receipt,
      );
      const snapshot = readModuleText(snapshotOf(scope), reply);
      // `holds` doesn't look at the registration's id, hence the second condition.
      insist(holds(snapshot, 'readonly', original) && snapshot.registrationId === registration.id);
    },

    readDeletion,

    /** Writes down that the deletion of the account is about to be asked for. */
    async reserveDeletion(owner: RegistrationOwner, attemptId: string): Promise<RegistrationDeletionState> {
      insist(isLowerCaseUuid(attemptId));
      const reply = await call('reserveRegistrationDeletion', ownerText(owner), attemptId);
      // "confirmed" is a valid reply as well: asking again with the same attempt after its
      // confirmation reports that phase and doesn't set it back.
      readModuleText(is.record({ phase: is.oneOf(['requested', 'confirmed']) }), reply);
      // The reply carries only the phase, so the attempt it belongs to has to be read separately.
      const state = await readDeletion(owner);
      insist(state.localAttemptId === attemptId);
      return state;
    },

    /** The server has deleted the account; `resume` then removes what the phone holds of its registrations. */
    async confirmDeletion(
      owner: RegistrationOwner,
      attemptId: string,
      { requestId, status, completedAt }: { requestId: string; status: string; completedAt?: string | null },
    ): Promise<void> {
      // `completedAt` may be absent by its type, but a deletion without a time is refused.
      insist(isLowerCaseUuid(attemptId) && status === 'completed' && isDateTime(completedAt));
      deletionRequestId.require(requestId, retentionFault);
      const before = await readDeletion(owner);
      // Until the confirmation there is no request id, so the given one is compared with itself
      // and passes. Once "A" is written down, "A" passes again and "B" is refused.
      insist(before.localAttemptId === attemptId && (before.requestId ?? requestId) === requestId);
      const confirmation = JSON.stringify({ requestId, status, completedAt });
      const reply = await call('confirmRegistrationDeletion', ownerText(owner), attemptId, confirmation);
      readModuleText(
        is.record({ phase: is.equal('confirmed'), deletionRequestId: is.equal(requestId) }),
        reply,
      );
      // The reply doesn't name the attempt, so the state is read back and compared whole.
      insist(
        isSameJson(await readDeletion(owner), { phase: 'confirmed', localAttemptId: attemptId, requestId }),
      );
    },

    /** One step of the cleanup. Whoever asks while it runs gets the same one. */
    resume(): Promise<RegistrationResumeReport> {
      // Cleared after a failure too, so the next call starts a new step and doesn't get the old
      // rejection. Callers that shared the failed step all see it fail.
      resuming ??= call('resumeRegistrationRetention', '{"kind":"unresolved"}')
        .then((reply) => readModuleText(resumeReport, reply))
        .finally(() => (resuming = null));
      return resuming;
    },
  };
}
