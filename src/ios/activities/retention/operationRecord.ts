/*
 * Converts between an index entry and the text in its slot. `operationRecord` builds the record
 * from the entry, and `provenBody` goes the other way, giving out a body only if the text matches
 * the entry. Both rest on the fingerprint, which is taken when a request is prepared and worked
 * out again on each proof.
 */
import { textDigest } from '../../../core/journal/fingerprints';
import { isRecord } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  ensure,
  type FreeActivityOwner,
  type FreeActivityRetentionEntry,
  freeActivityUtf8Bytes,
  type OwnedActivity,
  retentionFault,
} from './retentionRecords';

const registrationBody = is.record({
  freeOnly: is.equal(true),
  attendeeName: is.string,
  attendeePhone: is.string,
  formAnswers: isRecord,
  ticketTypeId: is.string,
});

/**
 * The digest covers the meaning of the body, not its spelling: the name ' 林舟 ' counts as '林舟', and
 * answers {b:1,a:2} as {a:2,b:1}. The phone number is taken as it is. The order of the fields
 * below is part of the hashed text, so moving one changes every fingerprint.
 */
export async function freeActivityFingerprint(activity: OwnedActivity, text: string): Promise<string> {
  const body = registrationBody.require(JSON.parse(text), retentionFault);
  const questions = Object.keys(body.formAnswers).sort();
  return textDigest(
    JSON.stringify({
      version: 1,
      actorUserId: activity.accountId.toLowerCase(),
      activityId: activity.entityId.toLowerCase(),
      ticketTypeId: body.ticketTypeId.toLowerCase(),
      attendeeName: body.attendeeName.trim(),
      attendeePhone: body.attendeePhone,
      formAnswers: Object.fromEntries(questions.map((key) => [key, body.formAnswers[key]])),
      freeOnly: true,
    }),
  );
}

/** What a slot holds for an entry: the full form with a body, the read-only form without. */
export function operationRecord(
  { api, accountId }: FreeActivityOwner,
  entry: Omit<FreeActivityRetentionEntry, 'bytes'>,
  body?: string,
) {
  // `bytes` is left out of the record, since it is the record's own size.
  const { entityId, ticketId, recordId, requestKey, fingerprint, state } = entry;
  const originalRequest = {
    version: 3,
    requestKey,
    fingerprint,
    readOnly: body === undefined,
    ...(body !== undefined && { body }),
    ...(state === 'scrub_pending' && { cleanupPending: true }),
  } as const;
  const kind = 'activity';
  return {
    version: 3,
    pending: { operationId: requestKey, kind, api, accountId, entityId, ticketId, recordId, originalRequest },
  } as const;
}
export type FreeActivityOperationRecord = ReturnType<typeof operationRecord>;

/** The body in a slot's text, once that is shown to be the request which the entry stands for. */
export async function provenBody(activity: OwnedActivity, entry: FreeActivityRetentionEntry, text: string) {
  // `recordId` isn't compared: attaching writes it to the index alone, so the slot may still say
  // null.
  const fullForm = is.record({
    version: is.equal(3),
    pending: is.record({
      operationId: is.equal(entry.requestKey),
      kind: is.equal('activity'),
      api: is.equal(activity.api),
      accountId: is.equal(activity.accountId),
      entityId: is.equal(activity.entityId),
      ticketId: is.equal(entry.ticketId),
      originalRequest: is.record({
        version: is.equal(3),
        requestKey: is.equal(entry.requestKey),
        fingerprint: is.equal(entry.fingerprint),
        readOnly: is.equal(false),
        body: is.string,
      }),
    }),
  });
  const { body } = fullForm.require(JSON.parse(text), retentionFault).pending.originalRequest;
  // `bytes` was measured on the full record, so even one added space is too much.
  ensure(freeActivityUtf8Bytes(text) <= entry.bytes);
  // Catches changes that keep the length, such as two swapped characters in the name.
  ensure((await freeActivityFingerprint(activity, body)) === entry.fingerprint);
  return body;
}
