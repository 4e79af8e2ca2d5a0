/*
 * Describes the stored record of one quick form and reads it back as a typed record or throws. The
 * rules are made for one slot, so a record written under another address, account, community or
 * kind is refused. Besides the shape of single fields they check fields against each other, down
 * to rebuilding the payload of a pending creation from its fields.
 */
import { isDateTime } from '../../../core/dateTime';
import { isLookupKey, isUuidText } from '../../../core/ids';
import { isSameJson } from '../../../core/journal/fingerprints';
import { isRecord } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import type { MainCreationScope } from './mainCreationReplies';
import { isStatusOf } from './mainCreationStatus';
import { mainPublishFields, type MainPublishKind, unreadableDraft } from './mainPublishFields';
import { mainPublishPayload } from './mainPublishPayload';

type Slot = MainCreationScope & { api: string };

/** Older records have neither key nor payload, and can only be settled through their receipt's id. */
const pendingCreation = (kind: MainPublishKind) =>
  is
    .record({
      fields: mainPublishFields,
      receiptId: is.nullable(isUuidText),
      stage: is.oneOf(['create', 'plaza']),
      startedAt: isDateTime,
      conflict: is.optional(is.boolean),
      creationRequestKey: is.optional(isLookupKey),
      payload: is.optional(isRecord),
    })
    .where(({ stage, receiptId }) => stage === 'create' || receiptId !== null)
    .where(({ fields, creationRequestKey, payload }) =>
      creationRequestKey
        ? isSameJson(payload, { ...mainPublishPayload(kind, fields, false), creationRequestKey })
        : !payload,
    );

/**
 * The closing rules span several fields. A pending creation must carry the same fields as the
 * record around it, so the form can't drift from what was sent. A record handed to a full editor
 * must have fields, and neither a pending creation nor a published fingerprint.
 */
const mainPublishRecord = ({ api, accountId, communityId, kind }: Slot) =>
  is
    .record({
      version: is.equal(1),
      api: is.equal(api),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      kind: is.equal(kind),
      revision: is.integer(1),
      savedAt: isDateTime,
      fields: is.nullable(mainPublishFields),
      pending: is.nullable(pendingCreation(kind)),
      publishedFingerprint: is.nullable(is.string),
      lastPublishedId: is.nullable(isUuidText),
      lastSubjectStatus: is.readBy((status = null) => {
        // The default turns undefined into null, so both pass; any other value must be a status of
        // this kind.
        if (status === null || isStatusOf(kind, status)) return status;
        throw unreadableDraft();
      }),
      /** The quick input went to a full editor. What the record held before is kept here. */
      fullEditor: is.optional(is.record({ previousFields: is.nullable(mainPublishFields) })),
    })
    .where(({ pending, fields }) => !pending || isSameJson(pending.fields, fields))
    .where(
      (record) => !record.fullEditor || (!!record.fields && !record.pending && !record.publishedFingerprint),
    );
export type MainPublishRecord = Checked<typeof mainPublishRecord>;

/**
 * Gives a whole record or throws the draft error. An activity whose start has passed still reads,
 * because the payload is rebuilt without the check for a future date.
 */
export function readMainPublishRecord(stored: unknown, slot: Slot): MainPublishRecord {
  try {
    return mainPublishRecord(slot).require(stored, unreadableDraft);
  } catch {
    // Pending fields that make no body throw the form's own sentences.
    throw unreadableDraft();
  }
}
