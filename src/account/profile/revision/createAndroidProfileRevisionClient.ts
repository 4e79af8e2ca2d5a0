/*
 * Keeps one account's profile input in a stored record and carries it through opening, editing,
 * saving, review and a choice after a refusal. Opening, saving and reviewing take an exclusive
 * lock, while each change of the record is a short read-and-write step queued on the same lock, so
 * typing can still be stored while a request is out. A save first stores what it is about to send,
 * then sends it, then stores the outcome. The record must have been opened before anything else
 * can change it.
 */
import { isStorageId } from '../../../core/ids';
import { exclusive, queued } from '../../../core/journal/exclusive';
import { isSameJson } from '../../../core/journal/fingerprints';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import { isOneOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { shutFlag } from '../../../core/release/shutFlag';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import { fieldsOf } from '../../../core/request/apiError';
import { ONCE_AND_FRESH } from '../../../core/request/scopedRequest';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import type { User } from '../../../navigation/user';
import { readOwnProfile } from '../ownProfile';
import { invalidAvatarUrl, verifyProfileAvatarUrl } from '../profileRules';
import type { ProfileScope } from '../profileScope';
import {
  type PendingProfileSave,
  type ProfileFields,
  type ProfileRevisionRecord,
  type ProfileSnapshot,
  readProfileFields,
  readProfileRevisionRecord,
  readProfileSnapshot,
} from './profileRevisionRecord';
import { acknowledge, afterFailedSave, beginSave, requireNoOutstandingSave, showsSave } from './profileSaves';

export const androidProfileRevisionEnabled = shutFlag('androidProfileRevisionEnabled');

export interface ProfileRevisionOptions extends ProfileScope {
  apiUrl: string;
  storage: TextStorage;
  enabled?: boolean;
}

export type ProfileTexts = Partial<Pick<ProfileFields, 'nickname' | 'bio'>>;
export type ReviewChoice = 'server' | 'keep-draft';

export interface RevisionOutcome {
  record: ProfileRevisionRecord;
  /** The server's profile, when it proves a save. */
  user: User | null;
}

const busy = () => new NonpaymentInputError('正在核对或保存资料，请勿重复操作');
/**
 * A refusal raised while the record is read keeps its own message; other causes get the general
 * one.
 */
const damaged = (cause?: unknown) =>
  cause instanceof NonpaymentInputError
    ? cause
    : new NonpaymentInputError('本机资料记录暂时无法读取，原记录已保留');

/**
 * Keeps the member's input on the phone and saves it against the revision that it started from. A save that isn't
 * proven blocks the next one until the server's profile has been read back.
 */
export function createAndroidProfileRevisionClient(options: ProfileRevisionOptions) {
  // The flag is read once, when the client is made; a later change of it doesn't reach this
  // client.
  const { accountId, token, storage, isCurrent, enabled = androidProfileRevisionEnabled() } = options;
  if (!isStorageId(accountId)) throw new NonpaymentInputError('账号信息已变化，请重新进入');
  const owner = { apiOrigin: publishApiOrigin(options.apiUrl), accountId };
  // Origin and account are both in the key, so the same account on another server has a separate
  // record.
  const key = `profile-revision.v1.${hexUnits(owner.apiOrigin, 2)}.${accountId}`;
  const lock = { storage, space: 'profile revision', key };
  // The record has no check of its own: what became of a save is stored for a caller who is gone, too.
  const shape = is.readBy((value) => readProfileRevisionRecord(value, owner));
  const stored = createTypedRecord({ storage, key, shape, damaged, unsaved: null });

  function check(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请返回原账号核对资料');
  }

  function checkAvailable(): void {
    check();
    if (!enabled) throw new NonpaymentInputError('资料版本保护尚未开放，当前入口不会发送新版保存请求');
  }

  // The second check withholds the result from a caller whose account or page has changed
  // meanwhile. What the operation stored stays stored.
  async function alone<T>(operation: () => Promise<T>): Promise<T> {
    checkAvailable();
    const result = await exclusive(lock, busy, operation);
    check();
    return result;
  }

  // Doesn't ask whether the caller is still there, so that the outcome of a sent save can be
  // written after the page has gone. Use updateWhileCurrent for the member's own changes.
  const update = (next: (record: ProfileRevisionRecord) => ProfileRevisionRecord) =>
    queued(lock, async () => {
      const record = await stored.read();
      if (!record) throw new NonpaymentInputError('请先打开并核对个人资料，再进行编辑');
      return stored.write(next(record));
    });

  // The check runs inside the queued step, after any wait, because the account may have changed
  // between the call and its turn.
  const updateWhileCurrent: typeof update = (next) =>
    update((record) => {
      check();
      return next(record);
    });

  async function ask(sending: ApiRequestOptions): Promise<unknown> {
    try {
      // ONCE_AND_FRESH is spread last, so it wins over the same options in `sending`.
      return await options.request('/auth/me', { ...sending, ...ONCE_AND_FRESH }, token);
    } catch (failure) {
      if (isCurrent() && fieldsOf(failure).status === 401) options.onSessionExpired?.();
      throw failure;
    }
  }

  // Checked again after the reply, so a profile that arrives too late is neither stored nor shown.
  async function readServer() {
    check();
    const reply = await ask({ method: 'GET' });
    const profile = readProfileSnapshot(reply, accountId);
    check();
    return { reply, profile };
  }

  // Sends just the changed fields plus the revision they start from, such as a nickname and
  // expectedProfileRevision. There is no check for a caller who has left: the reply still decides
  // what the record says.
  async function sendSave(pending: PendingProfileSave) {
    const body = JSON.stringify({ ...pending.change, expectedProfileRevision: pending.revision });
    const reply = await ask({ method: 'PATCH', body });
    const profile = readProfileSnapshot(reply, accountId);
    // A reply that doesn't show the change is handled like a failed request, so the save stays
    // outstanding.
    if (!showsSave(profile, pending)) throw new NonpaymentInputError('保存响应尚未确认，原草稿已保留');
    return { profile, user: readOwnProfile(reply, accountId) };
  }

  /** A failed request isn't passed on: the record tells of it. */
  const save = (fields: readonly (keyof ProfileFields)[]) =>
    alone(async (): Promise<RevisionOutcome> => {
      // The pending save is stored with the reason 'unknown' before the request goes out. If the
      // app stops midway, the record still blocks a second save until a review.
      const begun = await updateWhileCurrent((record) => beginSave(record, fields));
      const { pending } = begun;
      if (!pending) return { record: begun, user: null };
      // Nothing has been sent at this point, so the pending save can be dropped without any doubt
      // about its effect.
      if (!isCurrent()) {
        return {
          record: await update((record) => ({ ...record, pending: null, stage: 'editing' })),
          user: null,
        };
      }
      // Both handlers go into one `then`, so an error while storing a proven save isn't taken for
      // a failed request. The save then rejects, and the stored record still holds its pending
      // change.
      return sendSave(pending).then(
        async ({ profile, user }) => ({
          record: await update((record) => acknowledge(record, pending, profile)),
          user,
        }),
        async (failure: unknown) => ({
          record: await update((record) => afterFailedSave(record, pending, failure)),
          user: null,
        }),
      );
    });

  return {
    enabled,
    key,

    open: () =>
      alone(async (): Promise<ProfileRevisionRecord> => {
        // An existing record is answered without asking the server, which keeps an unsent draft
        // and an outstanding save as they were.
        const earlier = await queued(lock, stored.read);
        if (earlier) return earlier;
        const { profile: baseline } = await readServer();
        // A fresh record's draft equals its baseline, so saving it at once would send nothing. The
        // storage is read again before the write, and a record that has appeared during the
        // request is kept.
        const fresh = { baseline, draft: readProfileFields(baseline), pending: null, reviewed: null };
        return queued(
          lock,
          async () =>
            (await stored.read()) ?? stored.write({ version: 1, ...owner, ...fresh, stage: 'editing' }),
        );
      }),

    /** May come while a save runs. */
    async edit(patch: ProfileTexts): Promise<ProfileRevisionRecord> {
      checkAvailable();
      if (!Object.keys(patch).every((field) => isOneOf(['nickname', 'bio'], field))) {
        throw new NonpaymentInputError('此入口只能编辑昵称和个人简介');
      }
      // With a save pending the stage must stay, because the reader refuses a pending save under
      // 'editing'. Only the draft moves on; the save keeps the input it began with.
      return updateWhileCurrent((record) => ({
        ...record,
        draft: { ...record.draft, ...patch },
        stage: record.pending ? record.stage : 'editing',
      }));
    },

    save: () => save(['nickname', 'bio']),

    async saveVerifiedAvatar(avatarUrl: string): Promise<RevisionOutcome> {
      checkAvailable();
      // An address that contains the session token is refused. An empty token, which every string
      // contains, has already been stopped by checkAvailable.
      if (verifyProfileAvatarUrl(avatarUrl).includes(token)) throw invalidAvatarUrl();
      // Refuses before the draft changes, so an outstanding save leaves the draft's avatar as it
      // was.
      await updateWhileCurrent((record) => {
        requireNoOutstandingSave(record);
        return { ...record, draft: { ...record.draft, avatarUrl } };
      });
      // Just the avatar is compared and sent; texts that differ from the baseline wait in the
      // draft for their own save.
      return save(['avatarUrl']);
    },

    review: () =>
      alone(async (): Promise<RevisionOutcome> => {
        const { reply, profile } = await readServer();
        // If the server shows every field of the pending change, the save is proven and ends.
        // Otherwise the pending save stays and the profile is kept for the member to choose from.
        const record = await update((before) =>
          before.pending && showsSave(profile, before.pending)
            ? acknowledge(before, before.pending, profile)
            : { ...before, reviewed: profile },
        );
        return { record, user: record.stage === 'confirmed' ? readOwnProfile(reply, accountId) : null };
      }),

    /** Starts anew from the profile that the member was shown after a refusal. Nothing is sent. */
    async acceptReviewed(choice: ReviewChoice, seen: ProfileSnapshot): Promise<ProfileRevisionRecord> {
      checkAvailable();
      if (!isOneOf(['server', 'keep-draft'], choice))
        throw new NonpaymentInputError('请选择明确的资料处理方式');
      // `seen` must equal the stored profile, so a choice made on one profile can't be applied to
      // a newer one. A save with the reason 'unknown' may still have taken effect and can't be
      // settled here.
      return updateWhileCurrent((record) => {
        const { reviewed, pending } = record;
        if (!reviewed || !isSameJson(reviewed, seen) || !pending || pending.reason === 'unknown') {
          throw new NonpaymentInputError('原保存结果尚未确认，不能覆盖或重新提交，请继续核对');
        }
        // If the draft says "Anna" and the server "Anne", 'server' makes the draft "Anne".
        // 'keep-draft' leaves "Anna", and the next save sends it against the revision of "Anne".
        const draft = choice === 'server' ? readProfileFields(reviewed) : record.draft;
        return { ...record, baseline: reviewed, draft, pending: null, reviewed: null, stage: 'editing' };
      });
    },
  };
}

export type ProfileRevisionClient = ReturnType<typeof createAndroidProfileRevisionClient>;
