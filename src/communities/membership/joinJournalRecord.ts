/*
 * Turns stored text into the joining attempts of one account, server and community, and refuses
 * what doesn't fit. Each attempt is checked field by field, then for whether its kind, phase and
 * receipt agree; after that the envelope compares the active attempt with the finished ones. A
 * value that fails throws the error of `unverifiableJoin` instead of passing for an empty
 * envelope, since a caller that saw no record could send a second request.
 */
import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { freeEntryId } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import type { JoinRecordOwner } from './joinStorageKey';

export const unverifiableJoin = () =>
  new FreeEntryIntentError('本机原入群记录无法核对，已保留；请勿重复提交');

/** Whether the server surely didn't take the request: it answered, and not to come back later. */
export const isDefiniteRejection = (status: unknown): status is number =>
  isSafeInteger(status, 400, 499) && ![408, 409, 425, 429].includes(status);

/**
 * An id must already be in the spelling that `freeEntryId` gives, so comparing ids as plain text
 * is enough to find duplicates.
 */
const isRecordId = (value: unknown) => freeEntryId(value) === value;

const OUTCOMES = {
  join: ['joined', 'already_member'],
  application: ['submitted', 'already_pending'],
} as const;

const acceptance = is.exact({
  outcome: is.oneOf([...OUTCOMES.join, ...OUTCOMES.application]),
  applicationId: is.nullable(is.string),
});
export type JoinReceipt = Checked<typeof acceptance>;

const recordOfOwner = ({ accountId, apiUrl, communityId }: JoinRecordOwner) =>
  is
    .exact({
      kind: is.keyOf(OUTCOMES),
      agreementAccepted: is.boolean,
      /** The agreement as it was at the time. */
      agreement: is.text(0, 10_000),
      /** The note of an application. */
      message: is.text(0, 500).where((note) => note === note.trim()),
      version: is.equal(1),
      accountId: is.equal(accountId),
      apiUrl: is.equal(apiUrl),
      communityId: is.equal(communityId),
      operationId: is.string.where(isRecordId),
      createdAt: is.matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/).where(isDateTime),
      phase: is.oneOf(['unknown', 'acknowledged', 'rejected']),
      receipt: is.nullable(is.either(acceptance, is.exact({ status: isDefiniteRejection }))),
    })
    .where(({ kind, message }) => kind === 'application' || message === '')
    .where(({ kind, phase, receipt }) => {
      // Having no receipt and being "unknown" go together: a settled phase needs its evidence, and
      // an unknown one can't have any.
      if (receipt === null) return phase === 'unknown';
      // A 403 fits "rejected". A 409 has already failed `isDefiniteRejection`, because the request
      // may still have taken effect.
      if ('status' in receipt) return phase === 'rejected';
      // For example, "joined" needs the kind "join" and a null `applicationId`, while "submitted"
      // needs the kind "application" and a valid id.
      return (
        phase === 'acknowledged' &&
        OUTCOMES[kind].some((outcome) => outcome === receipt.outcome) &&
        (kind === 'join' ? receipt.applicationId === null : isRecordId(receipt.applicationId))
      );
    });

/** One attempt to join. It's "unknown" from before its request until the server's answer is written down. */
export type JoinJournalRecord = Checked<typeof recordOfOwner>;
export type JoinAttempt = Pick<JoinJournalRecord, 'kind' | 'agreementAccepted' | 'agreement' | 'message'>;

const envelopeOfOwner = (owner: JoinRecordOwner) =>
  is
    .exact({
      version: is.equal(2),
      active: is.nullable(recordOfOwner(owner)),
      /** The finished attempts, the oldest first. */
      history: is.list(recordOfOwner(owner).where(({ phase }) => phase !== 'unknown')),
    })
    .where(({ active, history }) => {
      // The latest attempt stays active even when it's finished, so a history without an active
      // attempt means that something was lost.
      if (!active) return history.length === 0;
      return areDistinct([active, ...history].map(({ operationId }) => operationId));
    });
export type JoinEnvelope = Checked<typeof envelopeOfOwner>;

export const checkJoinEnvelope = (value: unknown, owner: JoinRecordOwner): JoinEnvelope =>
  envelopeOfOwner(owner).require(value, unverifiableJoin);

export function readJoinEnvelope(text: string, owner: JoinRecordOwner): JoinEnvelope {
  const value: unknown = JSON.parse(text);
  // Earlier versions of the app stored their one attempt alone.
  const isAlone = isRecord(value) && value.version === 1;
  // A lone attempt becomes the active one with an empty history, and then passes the same checks
  // as any other envelope.
  return checkJoinEnvelope(isAlone ? { version: 2, active: value, history: [] } : value, owner);
}
