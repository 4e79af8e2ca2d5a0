import { createTypedRecord } from '../../../../core/journal/journalRecord';
import { refusal } from '../../../../core/messages/inputErrors';
import type { TextStorage } from '../../../../core/session/sessionStorage';
import { type Checked, is } from '../../../../core/shape';
import { ACTIVITY_MODES, FIELD_TYPE_LABELS } from '../activityDraft';
import { activityEditPayload } from '../activityEditPayload';
import { isNormalTime } from '../draftValues';

export interface EditOwner {
  accountId: string;
  origin: string;
  communityId: string;
  activityId: string;
}

const submittedField = is.record({
  key: is.string,
  label: is.string,
  type: is.keyOf(FIELD_TYPE_LABELS),
  required: is.boolean,
  placeholder: is.string,
  options: is.list(is.string),
});

const submittedDraft = is
  .record({
    title: is.string,
    description: is.string,
    posterUrl: is.string,
    mode: is.oneOf(ACTIVITY_MODES),
    location: is.string,
    startsAt: is.string,
    endsAt: is.string,
    registrationEndsAt: is.string,
    waitlistEnabled: is.boolean,
    registrationFields: is.list(submittedField),
    tickets: is.list(
      is.record({ id: is.optional(is.string), name: is.string, price: is.string, capacity: is.string }),
    ),
  })
  .where((draft) => Boolean(activityEditPayload(draft)));

const journalOf = (owner: EditOwner) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(owner.accountId),
    origin: is.equal(owner.origin),
    communityId: is.equal(owner.communityId),
    activityId: is.equal(owner.activityId),
    expectedUpdatedAt: isNormalTime,
    action: is.oneOf(['save', 'publish']),
    draft: submittedDraft,
    phase: is.oneOf(['unknown', 'acknowledged', 'rejected']),
  });

/** A save or a publication that was sent, and whose effect no read has shown yet. */
export type ActivityEditJournal = Checked<typeof journalOf>;

export function openEditJournal(storage: TextStorage, key: string, owner: EditOwner, check: () => void) {
  const damaged = refusal('上次活动保存记录无法核对，请保留记录并联系管理员');
  return createTypedRecord({ storage, key, shape: journalOf(owner), check, damaged, unsaved: null });
}
