import { isIsoDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { isSameJsonText, parseJsonRecord } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { explanationOf, rebuiltBody } from './organizerBody';
import { impactOf, type OrganizerActivity, type OrganizerSnapshot } from './organizerSnapshot';

const MAX_LENGTH = 12_000;

const postponement = is.exact({
  startsAt: is.string,
  endsAt: is.string,
  registrationEndsAt: is.string,
  location: is.string,
  message: is.string,
});

const journal = is
  .exact({
    version: is.equal(1),
    action: is.oneOf(['postpone', 'cancel']),
    body: is.either(is.exact({ reason: is.string }), postponement),
    beforeUpdatedAt: isIsoDateTime,
    previousChangeId: is.nullable(isUuidText),
    acknowledgedUpdatedAt: is.nullable(isIsoDateTime),
  })
  .where(({ action, body }) => isSameJsonText(rebuiltBody(action, body), body));

export type ActivityOrganizerJournal = Checked<typeof journal>;

function readJournal(text: string): ActivityOrganizerJournal {
  const damaged = refusal('原活动操作记录无法核对，请保留记录并联系管理员');
  if (text.length > MAX_LENGTH) throw damaged();
  try {
    return journal.require(parseJsonRecord(text), damaged);
  } catch {
    // The body's rules have sentences of their own, which are meant for a form.
    throw damaged();
  }
}

/** The one postponement or cancellation of an activity whose result isn't proved yet. */
export function createOrganizerJournal(storage: TextStorage, key: string, check: () => void) {
  const unsaved = refusal('原操作未安全保存，未提交活动变更');
  const record = createJournalRecord({ storage, key, check, unsaved });
  return {
    async read(): Promise<ActivityOrganizerJournal | null> {
      const text = await record.read();
      return text ? readJournal(text) : null;
    },
    write: (attempt: ActivityOrganizerJournal) => record.write(JSON.stringify(attempt)),
    remove: record.remove,
  };
}

export function targetMatches(activity: OrganizerActivity, { body }: ActivityOrganizerJournal): boolean {
  if ('reason' in body) return activity.status === 'cancelled';
  const fields = ['startsAt', 'endsAt', 'registrationEndsAt', 'location'] as const;
  return activity.status === 'postponed' && fields.every((field) => activity[field] === body[field]);
}

/** The request has no key, so only the version that its own reply named tells it from someone else's change. */
export function isProved(snapshot: OrganizerSnapshot, attempt: ActivityOrganizerJournal): boolean {
  const { activity, changes } = snapshot;
  const isCancellation = attempt.action === 'cancel';
  const isRecorded = changes.some(
    ({ id, type, message, createdAt }) =>
      id !== attempt.previousChangeId &&
      type === (isCancellation ? 'cancelled' : 'postponed') &&
      message === explanationOf(attempt.body) &&
      Date.parse(createdAt) >= Date.parse(activity.updatedAt),
  );
  return (
    attempt.acknowledgedUpdatedAt === activity.updatedAt &&
    targetMatches(activity, attempt) &&
    isRecorded &&
    (!isCancellation || impactOf(snapshot).cancellationCount === 0)
  );
}
