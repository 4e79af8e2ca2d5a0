/*
 * Defines the stored record of a profile edit and reads it, and the server's profile, out of
 * unknown JSON. The readers throw on content that doesn't fit instead of repairing it. The
 * record's reader settles the owner first, then reads the baseline, and passes that on to the
 * reader of the pending save, since both must name the same revision.
 */
import { isRecord, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { verifyProfileOwner } from '../ownProfile';

/**
 * Proving and acknowledging a save both go through this list. A new field belongs here as well as
 * in the shapes below and in the outline of a pending save.
 */
export const PROFILE_FIELDS = ['nickname', 'bio', 'avatarUrl'] as const;
const STAGES = ['editing', 'pending', 'conflict', 'confirmed'] as const;
const REASONS = ['unknown', 'conflict', 'invalid'] as const;

// Wider than what a save takes, because the input is kept as it was typed.
const nickname = is.text(0, 256);
const bio = is.text(0, 2000);
const avatarUrl = is.nullable(is.text(0, 2000));
const profileFields = is.record({ nickname, bio, avatarUrl });
const profileChange = is.record({
  nickname: is.optional(nickname),
  bio: is.optional(bio),
  avatarUrl: is.optional(avatarUrl),
});

export type ProfileFields = Checked<typeof profileFields>;

export interface ProfileSnapshot extends ProfileFields {
  id: string;
  profileRevision: string;
}

export interface PendingProfileSave {
  revision: string;
  /**
   * Holds just the fields that were sent, with the texts trimmed.
   */
  change: Partial<ProfileFields>;
  /** The draft as it was when the save began. */
  input: ProfileFields;
  /**
   * Starts as 'unknown' and becomes 'conflict' or 'invalid' only through a refusal that rules out
   * an effect.
   */
  reason: (typeof REASONS)[number];
}

export interface ProfileRevisionRecord {
  version: 1;
  apiOrigin: string;
  accountId: string;
  /** The server's profile that the input starts from. */
  baseline: ProfileSnapshot;
  draft: ProfileFields;
  pending: PendingProfileSave | null;
  /** The server's profile as it was read back after a save that didn't show there. */
  reviewed: ProfileSnapshot | null;
  stage: (typeof STAGES)[number];
}

const wrongContent = refusal('资料内容无法确认，原记录已保留');

function requireRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('资料记录格式无法确认，原记录已保留');
  return value;
}

export const readProfileFields = (value: unknown): ProfileFields =>
  profileFields.require(requireRecord(value), wrongContent);

/**
 * A profile without a proper revision is refused as a whole, because a save couldn't name what it
 * starts from.
 */
const readRevision = (value: unknown): string =>
  is
    .matching(/^[0-9a-f]{64}$/)
    .require(value, refusal('资料版本尚未就绪，请稍后重新打开；当前草稿不会覆盖服务器资料'));

export function readProfileSnapshot(reply: unknown, accountId: string): ProfileSnapshot {
  const user = requireRecord(reply);
  verifyProfileOwner(user, accountId);
  // A missing or null bio becomes an empty text and a missing avatar becomes null, so later
  // comparisons don't see a change between absent and empty.
  const fields = readProfileFields({ ...user, bio: user.bio ?? '', avatarUrl: user.avatarUrl ?? null });
  return { ...fields, id: accountId, profileRevision: readRevision(user.profileRevision) };
}

function readPendingSave(value: unknown, baseline: ProfileSnapshot): PendingProfileSave {
  // The outline accepts whatever these parts hold; they are read one by one below, each with its
  // own refusal.
  const anything = is.optional(is.unknown);
  const outline = is.record({
    change: is
      .exact({ nickname: anything, bio: anything, avatarUrl: anything })
      .where((fields) => Object.keys(fields).length > 0),
    reason: is.oneOf(REASONS),
    revision: anything,
    input: anything,
  });
  const save = outline.require(value, refusal('原保存记录无法确认，请保留记录并联系管理员'));
  const change = profileChange.require(save.change, wrongContent);
  const revision = readRevision(save.revision);
  // A save begins with the baseline's revision, and the baseline is replaced only when the pending
  // save is cleared. Different revisions therefore mean a record that doesn't hold together.
  if (revision !== baseline.profileRevision) throw new NonpaymentInputError('原保存版本不匹配，原记录已保留');
  return { revision, change, input: readProfileFields(save.input), reason: save.reason };
}

export function readProfileRevisionRecord(
  value: unknown,
  { apiOrigin, accountId }: Pick<ProfileRevisionRecord, 'apiOrigin' | 'accountId'>,
): ProfileRevisionRecord {
  const stored = requireRecord(value);
  const { stage, ...owner } = is
    .record({
      version: is.equal(1),
      apiOrigin: is.equal(apiOrigin),
      accountId: is.equal(accountId),
      stage: is.oneOf(STAGES),
    })
    .require(stored, refusal('资料记录范围不匹配，原记录已保留'));
  const baseline = readProfileSnapshot(stored.baseline, accountId);
  const draft = readProfileFields(stored.draft);
  // Only a stored null means none. A missing value goes to the reader and is refused.
  const reviewed = stored.reviewed === null ? null : readProfileSnapshot(stored.reviewed, accountId);
  const pending = stored.pending === null ? null : readPendingSave(stored.pending, baseline);
  // A pending save and the stages 'pending' and 'conflict' go together: 'confirmed' with a save,
  // or 'pending' without one, is refused.
  if ((stage === 'pending' || stage === 'conflict') !== (pending !== null)) {
    throw new NonpaymentInputError('原保存状态无法确认，原记录已保留');
  }
  return { ...owner, baseline, draft, pending, reviewed, stage };
}
