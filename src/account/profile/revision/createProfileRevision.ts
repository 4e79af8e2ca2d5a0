/*
 * Turns the stored record into view state for a screen. `open` makes the client and loads the
 * record; after that, each action passes through the client, and the record it answers replaces
 * the one in the state. `run` lets one operation through at a time by the busy flag, while `edit`
 * goes around it. A count of edits decides whether a returning draft may still be put into the
 * input fields.
 */
import { createViewState } from '../../../core/createViewState';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import type { User } from '../../../navigation/user';
import type {
  ProfileRevisionClient,
  ProfileTexts,
  ReviewChoice,
  RevisionOutcome,
} from './createAndroidProfileRevisionClient';
import type {
  PendingProfileSave,
  ProfileFields,
  ProfileRevisionRecord,
  ProfileSnapshot,
} from './profileRevisionRecord';

export interface RevisionListeners {
  onDraft: (draft: ProfileFields) => void;
  onConfirmed: (user: User) => void;
}

interface RevisionOptions extends RevisionListeners {
  /** Null while versioned editing is switched off. */
  openClient: (() => ProfileRevisionClient) | null;
  isCurrent: () => boolean;
}

export interface RevisionState {
  /** Null until the stored record has been opened. */
  record: ProfileRevisionRecord | null;
  busy: boolean;
  error: string;
}

export interface RevisionActions {
  edit: (patch: ProfileTexts) => void;
  /** Null when nothing had changed. */
  save: (nickname: string, bio: string) => Promise<User | null>;
  saveVerifiedAvatar: (avatarUrl: string) => Promise<User | null>;
  review: () => Promise<void>;
  reload: () => Promise<void>;
  acceptReviewed: (choice: ReviewChoice, reviewed: ProfileSnapshot) => Promise<void>;
}

/** The screen's view of the record. */
export type ProfileRevision = RevisionActions &
  Pick<RevisionState, 'record' | 'busy'> & {
    active: boolean;
    ready: boolean;
    blocked: boolean;
    message: string;
  };

const PENDING_SENTENCES = {
  conflict: '资料已在其他设备修改。你的输入已保存在本机，请先查看服务器资料再决定如何处理。',
  invalid: '资料版本暂不可用。你的输入已保留，请查看服务器资料后重新确认。',
  unknown: '上次保存结果尚未确认，草稿已保留。请先核对保存结果，不要重复提交。',
};
export const pendingMessage = ({ reason }: PendingProfileSave): string => PENDING_SENTENCES[reason];

/** Follows the stored record for one stay of the screen, with one operation at a time and typing beside it. */
export function createProfileRevision({ openClient, isCurrent, onDraft, onConfirmed }: RevisionOptions) {
  const { getSnapshot, subscribe, change } = createViewState<RevisionState>({
    record: null,
    busy: false,
    error: '',
  });
  // Stays undefined before `open`, and also when versioned editing is off or the client can't be
  // made. Edits are then ignored and operations refused.
  let client: ProfileRevisionClient | undefined;
  let edits = 0;

  function fail(failure: unknown, label: string): void {
    if (isCurrent()) change({ error: mobileErrorMessage(failure, label) });
  }

  /** The fields take the draft unless the member has typed since `editsBefore` was counted. */
  function apply(record: ProfileRevisionRecord, editsBefore = edits): void {
    if (!isCurrent()) return;
    change({ record, error: '' });
    // If a save starts at count 3 and the member types once, the count is 4 on return. The record
    // is still shown, but the fields keep the newer text.
    if (editsBefore === edits) onDraft(record.draft);
  }

  async function run<T>(operation: (client: ProfileRevisionClient) => Promise<T>): Promise<T> {
    // Thrown outside the `try`, so a refused call neither sets an error nor clears the busy flag
    // of the operation that is running.
    if (!client || !isCurrent() || getSnapshot().busy) {
      throw new NonpaymentInputError('正在核对个人资料，请稍后再试');
    }
    change({ busy: true });
    try {
      return await operation(client);
    } catch (failure) {
      fail(failure, '个人资料操作未完成，草稿已保留');
      // The message is for the screen; the caller gets the failure as well and can stop its own
      // steps.
      throw failure;
    } finally {
      change({ busy: false });
    }
  }

  const runSave = (save: (client: ProfileRevisionClient) => Promise<RevisionOutcome>) =>
    run(async (opened) => {
      // Counted before the save starts, so that typing during the request can be noticed
      // afterwards.
      const editsBefore = edits;
      const { record, user } = await save(opened);
      apply(record, editsBefore);
      // The client resolves even when a save wasn't proven. The record is applied first, so the
      // screen has the pending save, and then the throw makes the action fail with the sentence
      // for its reason.
      if (record.pending) throw new NonpaymentInputError(pendingMessage(record.pending));
      return user;
    });

  const actions: RevisionActions = {
    edit(patch) {
      if (!client || !isCurrent() || !getSnapshot().record) return;
      // Each edit remembers its own number. After two quick edits the first answer carries 1 while
      // the count is 2, so its older draft doesn't go back into the fields.
      const own = (edits += 1);
      client.edit(patch).then(
        (record) => apply(record, own),
        (failure: unknown) => fail(failure, '草稿未能保存在本机，请勿关闭页面'),
      );
    },
    // The texts are written to the stored draft first, because the client's save takes its values
    // from there.
    save: (nickname, bio) => runSave((opened) => opened.edit({ nickname, bio }).then(opened.save)),
    saveVerifiedAvatar: (avatarUrl) => runSave((opened) => opened.saveVerifiedAvatar(avatarUrl)),
    review: () =>
      run(async (opened) => {
        const editsBefore = edits;
        const { record, user } = await opened.review();
        apply(record, editsBefore);
        // `user` is null when the server's profile didn't prove the save, and the listener then
        // hears nothing.
        if (user && isCurrent()) onConfirmed(user);
      }),
    reload: () => run(async (opened) => apply(await opened.open())),
    acceptReviewed: (choice, reviewed) =>
      run(async (opened) => apply(await opened.acceptReviewed(choice, reviewed))),
  };

  function open(): () => void {
    try {
      client = openClient?.();
    } catch (failure) {
      fail(failure, '资料服务暂不可用，草稿已保留');
    }
    // Doesn't go through `run`, so busy stays false during the first load; the null record is what
    // marks the wait.
    client?.open().then(apply, (failure: unknown) => fail(failure, '个人资料暂时无法读取，草稿已保留'));
    // The lease ends whatever still runs.
    return () => {};
  }

  return { getSnapshot, subscribe, open, actions };
}
