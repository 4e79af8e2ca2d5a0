import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import { verifyProfileTexts } from '../profileRules';
import {
  type PendingProfileSave,
  PROFILE_FIELDS,
  type ProfileFields,
  type ProfileRevisionRecord,
  type ProfileSnapshot,
} from './profileRevisionRecord';

export function requireNoOutstandingSave({ pending }: ProfileRevisionRecord): void {
  if (pending) throw new NonpaymentInputError('原保存结果尚未确认，请先核对，不要重复保存');
}

/** The record with a save of those fields that differ from the baseline; as it was when none does. */
export function beginSave(
  record: ProfileRevisionRecord,
  fields: readonly (keyof ProfileFields)[],
): ProfileRevisionRecord {
  requireNoOutstandingSave(record);
  const { baseline, draft } = record;
  const wanted = { ...draft, nickname: draft.nickname.trim(), bio: draft.bio.trim() };
  const changed = fields.filter((field) => wanted[field] !== baseline[field]);
  if (changed.length === 0) return record;
  const change = only(wanted, changed);
  verifyProfileTexts(change);
  const pending = { revision: baseline.profileRevision, change, input: draft, reason: 'unknown' } as const;
  return { ...record, pending, reviewed: null, stage: 'pending' };
}

export const showsSave = (profile: ProfileFields, { change }: PendingProfileSave): boolean =>
  PROFILE_FIELDS.every((field) => !(field in change) || change[field] === profile[field]);

/** Ends a proven save. What the member has typed since, or had typed and not sent, stays in the draft. */
export function acknowledge(
  record: ProfileRevisionRecord,
  { change, input }: PendingProfileSave,
  baseline: ProfileSnapshot,
): ProfileRevisionRecord {
  const followed = PROFILE_FIELDS.filter(
    (field) =>
      record.draft[field] === input[field] && (field in change || input[field] === record.baseline[field]),
  );
  const draft = { ...record.draft, ...only(baseline, followed) };
  return { ...record, baseline, draft, pending: null, reviewed: null, stage: 'confirmed' };
}

/** The record after a save that was sent and not proven. Only two refusals say that it had no effect. */
export function afterFailedSave(
  record: ProfileRevisionRecord,
  pending: PendingProfileSave,
  failure: unknown,
): ProfileRevisionRecord {
  const reason = reasonOf(failure);
  return { ...record, pending: { ...pending, reason }, stage: reason === 'unknown' ? 'pending' : 'conflict' };
}

function reasonOf(failure: unknown): PendingProfileSave['reason'] {
  const { status, code } = fieldsOf(failure);
  if (status === 409 && code === 'PROFILE_VERSION_CONFLICT') return 'conflict';
  return status === 400 && code === 'PROFILE_REVISION_INVALID' ? 'invalid' : 'unknown';
}

const only = (profile: ProfileFields, fields: readonly (keyof ProfileFields)[]): Partial<ProfileFields> =>
  Object.fromEntries(fields.map((field) => [field, profile[field]]));
