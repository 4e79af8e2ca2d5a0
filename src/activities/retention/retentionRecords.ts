/*
 * Holds the shapes of all that passes between the app and the recovery module, and the one error
 * that any mismatch ends in. Texts from the module are measured, parsed and then checked against a
 * shape, so a reply that contradicts itself is refused as a whole. The module's store uses the
 * same shapes for its own records, so a change here also decides which stored records still count
 * as readable.
 */
import { isDigest, isLowerCaseUuid } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { parseJsonRecord } from '../../core/json';
import { type Checked, is, type Shape } from '../../core/shape';
import { hasLoneSurrogate, utf8Length } from '../../core/text';
import {
  type RegistrationOwner,
  registrationOwner,
  registrationRequestKey,
  type RegistrationScope,
  scopeFields,
} from './registrationScope';

export const retentionFault = () => new Error('本机报名资料尚未核对，原记录已保留；不会自动重新提交');

export const registrationRetentionOwner = (value: unknown): RegistrationOwner =>
  registrationOwner.require(value, retentionFault);

/** The size of a text in UTF-8. Half a surrogate pair has none. */
export function registrationRetentionUtf8Bytes(text: string): number {
  if (hasLoneSurrogate(text)) throw retentionFault();
  return utf8Length(text);
}

/** A record on its way to or from the module, which takes and answers JSON texts. */
export function readModuleText<T>(shape: Shape<T>, text: unknown): T {
  // The size is checked before parsing, and in bytes, so 16,384 is reached sooner by text outside
  // ASCII.
  if (typeof text !== 'string' || registrationRetentionUtf8Bytes(text) > 16_384) throw retentionFault();
  return shape.require(parseJsonRecord(text), retentionFault);
}

export const deletionRequestId = is.matching(/^[A-Za-z0-9][A-Za-z0-9_.:-]{0,127}$/);

/**
 * The request's text isn't among the fields, only its fingerprint and size, so this can outlive
 * the text. The amount must be 0.
 */
export const retainedOriginal = is.exact({
  scope: is.exact(scopeFields),
  requestKey: registrationRequestKey,
  ticketId: isLowerCaseUuid,
  amountMinor: is.equal(0),
  fingerprint: isDigest,
  originalBytes: is.integer(1, 262_144),
});
/** What is kept of a free registration's request also when its body, with the attendee's name, is gone. */
export type RetainedRegistrationOriginal = Checked<typeof retainedOriginal>;

/**
 * The shape is made for one scope, so an original of another activity is refused even when it's
 * well formed. Absent and blocked registrations have neither an original nor an id, and every
 * other phase needs its original.
 */
export const snapshotOf = (scope: RegistrationScope) =>
  is
    .exact({
      phase: is.oneOf([
        'absent',
        'legacy_or_blocked',
        'reserved',
        'body_pending',
        'body_present',
        'scrub_pending',
        'readonly',
      ]),
      original: is.optional(retainedOriginal.where((original) => isSameJson(original.scope, scope))),
      registrationId: is.nullable(isLowerCaseUuid),
      deletionRequestId: is.equal(null),
    })
    .where(({ phase, original, registrationId }) =>
      phase === 'absent' || phase === 'legacy_or_blocked' ? !original && registrationId === null : !!original,
    );
export type RegistrationRetentionSnapshot = Checked<typeof snapshotOf>;

/**
 * A request's id may still be unknown while a deletion is requested, but not once it's confirmed.
 * Only the confirmed phase lets the cleanup remove anything.
 */
export const deletionState = is.either(
  is.exact({ phase: is.equal('absent'), localAttemptId: is.equal(null), requestId: is.equal(null) }),
  is.exact({
    phase: is.equal('requested'),
    localAttemptId: isLowerCaseUuid,
    requestId: is.nullable(deletionRequestId),
  }),
  is.exact({ phase: is.equal('confirmed'), localAttemptId: isLowerCaseUuid, requestId: deletionRequestId }),
);
export type RegistrationDeletionState = Checked<typeof deletionState>;

/** How many registrations one step of the cleanup may remove. */
export const CLEANUP_STEP = 16;

export const resumeReport = is.exact({
  processed: is.integer(0, CLEANUP_STEP),
  pending: is.boolean,
  coverage: is.equal('tracked-registration-only'),
});
export type RegistrationResumeReport = Checked<typeof resumeReport>;
