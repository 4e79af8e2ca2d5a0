import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { whilePicking } from '../../core/currentness/whilePicking';
import { hasEdits, unsavedEdits } from '../../core/edits';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { discardCopy } from '../../core/pickedCopies';
import type { User } from '../../navigation/user';
import type { Http, ImagePicker, PickedImage } from '../../platform/ports';
import { avatarAddress } from '../avatarAddress';
import { ownTexts } from '../ownTexts';
import { type AvatarDraft, createAndroidProfileAvatarClient } from './createAndroidProfileAvatarClient';
import { createAndroidProfileMutationClient } from './createAndroidProfileMutationClient';
import { type ProfileScope, requireCurrentProfile } from './profileScope';
import type { ProfileTexts } from './revision/createAndroidProfileRevisionClient';
import type { ProfileRevision } from './revision/createProfileRevision';
import { prepareVersionedAvatar } from './revision/prepareVersionedAvatar';

export interface ProfileFormOptions extends ProfileScope {
  fetch: Http['fetch'];
  imagePicker: ImagePicker;
  /** The session's user when the form opens. */
  user: User;
  onUserUpdated: (user: User) => void;
  /** While it's active, it keeps the input and saves it. */
  revision: () => ProfileRevision;
}

export interface ProfileFormState {
  /** What the server has. The session's user follows a save only when the shell has been drawn again. */
  saved: User;
  nickname: string;
  bio: string;
  /** The address of the picture on show; empty for none. */
  image: string;
  draft: AvatarDraft | null;
  busy: boolean;
  message: string;
  reading: boolean;
  readError: string;
}

type PublicProfile = Pick<User, 'nickname' | 'bio' | 'avatarUrl'>;

const SHOWN_FIELDS = [
  'nickname',
  'bio',
  'avatarUrl',
  'publicId',
  'phoneMasked',
  'phoneVerified',
  'passwordConfigured',
] as const;

const DRAFT_SENTENCES: Partial<Record<AvatarDraft['status'], string>> = {
  uploading: '正在安全上传头像…',
  scanning: '头像已上传，正在安全检测…',
  ready: '头像已通过安全检测，请保存公开资料。',
};

function inputOf(profile: PublicProfile) {
  const { nickname, bio, avatarUrl } = ownTexts(profile);
  return { nickname, bio, image: avatarAddress(avatarUrl) };
}
const imageOf = (profile: PublicProfile) => inputOf(profile).image;

export function hasOtherTexts({ nickname, bio }: ProfileFormState, user: User): boolean {
  const saved = inputOf(user);
  return nickname !== saved.nickname || bio !== saved.bio;
}

/** The form of the public profile. It does one thing at a time, and goes on while the app is in the background. */
export function createProfileForm(options: ProfileFormOptions) {
  const { isCurrent, imagePicker, onUserUpdated, revision } = options;
  let { user } = options;
  /** The texts that the member has changed. Nothing from outside may replace them, and no other text is saved. */
  let typed: ProfileTexts = {};
  const { getSnapshot, subscribe, change } = createViewState<ProfileFormState>({
    saved: user,
    ...inputOf(user),
    draft: null,
    busy: false,
    message: '',
    reading: false,
    readError: '',
  });
  const reads = createLatestRequest();
  const profile = createAndroidProfileMutationClient(options);
  const avatar = createAndroidProfileAvatarClient({
    ...options,
    onDraft(draft) {
      change({ draft, image: draft.uri, message: DRAFT_SENTENCES[draft.status] ?? getSnapshot().message });
    },
  });
  const ensureCurrent = () => requireCurrentProfile(isCurrent);
  const isEdited = () => hasEdits(typed) || getSnapshot().draft !== null;

  async function refreshProfile(): Promise<void> {
    if (revision().active || !isCurrent() || getSnapshot().busy) return;
    const signal = reads.begin();
    const before = user;
    const counts = () => isCurrent() && !signal.aborted && user === before;
    change({ reading: true, readError: '' });
    try {
      const fresh = await profile.read();
      if (!counts() || isEdited()) return;
      change(inputOf(fresh));
      if (SHOWN_FIELDS.some((field) => fresh[field] !== user[field])) onUserUpdated(fresh);
    } catch (failure) {
      if (counts()) change({ readError: mobileErrorMessage(failure, '个人资料读取失败') });
    } finally {
      if (!signal.aborted) change({ reading: false });
    }
  }

  function stopProfileRead(): void {
    reads.abort();
    change({ reading: false });
  }

  /** Shows the sentence that the action answers, or that of its failure. */
  async function act(action: () => Promise<string | void>, sentenceFor = nonpaymentError): Promise<void> {
    if (getSnapshot().busy) return;
    change({ busy: true });
    const message = await action().catch(sentenceFor);
    change({ busy: false, ...(message && isCurrent() && { message }) });
  }

  async function chooseAvatar(): Promise<string | void> {
    stopProfileRead();
    const isAllowed = await whilePicking(() => imagePicker.requestPermission());
    ensureCurrent();
    if (!isAllowed) return '需要相册权限才能选择头像；Zentrova只会读取你主动选择的图片。';
    const picked = await whilePicking(() =>
      imagePicker.pick({ multiple: false, quality: 0.85, cropAspect: [1, 1] }),
    );
    ensureCurrent();
    const picture = picked?.[0];
    if (!picture) return;
    try {
      return await (revision().active ? saveVersionedAvatar(picture) : avatar.select(picture));
    } finally {
      // A draft's picture stays on show.
      if (getSnapshot().draft?.uri !== picture.uri) void discardCopy(picture.uri);
    }
  }

  async function saveVersionedAvatar(picture: PickedImage): Promise<string> {
    const upload = await prepareVersionedAvatar(options, picture);
    change({ image: picture.uri, message: DRAFT_SENTENCES.uploading });
    try {
      const avatarUrl = await upload();
      const saved = await revision().saveVerifiedAvatar(avatarUrl);
      ensureCurrent();
      if (!saved) return '头像没有变化，无需重复保存。';
      onUserUpdated(saved);
      change({ image: imageOf(saved) });
      return '头像已更新，并同步到所有用户端。';
    } catch (failure) {
      change({ image: imageOf(user) });
      throw failure;
    }
  }

  async function save(): Promise<string> {
    const { nickname, bio, draft } = getSnapshot();
    if (draft && draft.status !== 'ready') return '请先完成头像安全检测，或取消头像修改后保存。';
    stopProfileRead();
    change({ message: '' });
    const isVersioned = revision().active;
    const saved = isVersioned
      ? await revision().save(nickname, bio)
      : await profile.save(typed.nickname, typed.bio, draft?.avatarUrl ?? undefined);
    ensureCurrent();
    if (!saved) return '资料没有变化，无需重复保存。';
    if (!isVersioned) {
      typed = {};
      change({ saved, ...inputOf(saved), draft: null });
    }
    onUserUpdated(saved);
    return isVersioned
      ? '提交的个人资料已保存，尚未提交的编辑会继续保留。'
      : '个人资料已保存，并同步到所有用户端。';
  }

  function dropAvatarDraft(): void {
    stopProfileRead();
    avatar.discard();
    change({ draft: null, image: imageOf(user) });
  }

  return {
    getSnapshot,
    subscribe,
    open(): () => void {
      void refreshProfile();
      return reads.abort;
    },
    refreshProfile: () => void refreshProfile(),
    chooseAvatar: () => void act(chooseAvatar),
    recheckAvatar: () => void act(avatar.recheck),
    saveProfile: () => void act(save, (failure) => mobileErrorMessage(failure, '个人资料保存失败')),

    type(texts: ProfileTexts): void {
      if (!revision().active && getSnapshot().busy) return;
      stopProfileRead();
      typed = unsavedEdits({ ...typed, ...texts }, inputOf(getSnapshot().saved));
      change(texts);
      revision().edit(texts);
    },

    /** The session has another user object. */
    followUser(next: User): void {
      user = next;
      typed = unsavedEdits(typed, inputOf(user));
      change({ saved: user });
      if (revision().active) return;
      const { draft } = getSnapshot();
      change({ ...inputOf(user), ...typed, ...(draft && { image: draft.uri }) });
    },

    showStoredInput: (input: PublicProfile): void => change(inputOf(input)),

    discardAvatar(): void {
      if (getSnapshot().busy) return;
      dropAvatarDraft();
      change({ message: '' });
    },

    discardAll(): void {
      dropAvatarDraft();
      change(inputOf(user));
      typed = {};
    },
  };
}
