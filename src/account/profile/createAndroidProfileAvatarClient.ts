import { oneAtATime } from '../../core/journal/exclusive';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { fieldsOf, isBeingScanned } from '../../core/request/apiError';
import { postJson, scopedFreshRequest } from '../../core/request/scopedRequest';
import type { Http, PickedImage } from '../../platform/ports';
import { AVATAR_ENDINGS, readAvatarFile, verifyAvatarSize, verifyAvatarType } from './avatarFile';
import { readAvatarGrant, storeAvatar } from './avatarGrant';
import { verifyProfileOwner } from './ownProfile';
import { invalidAvatarUrl, verifyProfileAvatarUrl } from './profileRules';
import { type ProfileScope, requireCurrentProfile } from './profileScope';

/** The preview of a new avatar. "pending" is a scan that is still running. */
export interface AvatarDraft {
  uri: string;
  status: 'uploading' | 'scanning' | 'ready' | 'pending' | 'failed';
  /** What may be written to the profile, once the draft is ready. */
  avatarUrl: string | null;
}

export interface AvatarClientOptions extends ProfileScope {
  fetch: Http['fetch'];
  onDraft: (draft: AvatarDraft) => void;
}

interface StoredUpload {
  uri: string;
  reference: string;
  objectKey: string;
}

const busy = () => new NonpaymentInputError('正在处理头像，请勿重复操作');

/** Uploads a picture and has it scanned. It never writes the profile. */
export function createAndroidProfileAvatarClient(options: AvatarClientOptions) {
  const { accountId, isCurrent } = options;
  const send = scopedFreshRequest(options);
  const check = () => requireCurrentProfile(isCurrent);
  const alone = oneAtATime({ storage: {}, space: 'avatar', key: accountId }, check, busy);
  /** Kept so that a running scan can be asked about without a second upload. */
  let pending: StoredUpload | null = null;

  function report(uri: string, status: AvatarDraft['status'], avatarUrl: string | null = null): void {
    check();
    options.onDraft({ uri, status, avatarUrl });
  }

  async function upload({ uri, mimeType: pickedType }: Pick<PickedImage, 'uri' | 'mimeType'>): Promise<void> {
    if (!/^(file:\/\/\/|content:\/\/)/.test(uri)) throw new NonpaymentInputError('请选择本机相册中的图片');
    if (pickedType) verifyAvatarType(pickedType);
    const { bytes, type = pickedType } = await readAvatarFile(options.fetch, uri, check);
    const byteSize = verifyAvatarSize(bytes.length);
    const mimeType = verifyAvatarType(type);

    pending = null;
    report(uri, 'uploading');
    try {
      verifyProfileOwner(await send('/auth/me'), accountId);
      const announced = { fileName: `avatar.${AVATAR_ENDINGS[mimeType]}`, mimeType, byteSize };
      const grant = readAvatarGrant(await postJson(send, '/me/avatar/uploads', announced), accountId);
      const isStored = await storeAvatar(options, grant.upload, bytes);
      check();
      if (!isStored) throw new NonpaymentInputError('头像直传失败，预览已保留，请重新选择图片');
      pending = { uri, reference: grant.reference, objectKey: grant.upload.objectKey };
    } catch (failure) {
      if (isCurrent()) report(uri, 'failed');
      throw failure;
    }
  }

  async function complete(): Promise<void> {
    if (!pending) throw new NonpaymentInputError('请重新选择头像');
    const { uri, reference, objectKey } = pending;
    report(uri, 'scanning');
    try {
      const answer = recordOf(await postJson(send, '/me/avatar/uploads/complete', { reference }));
      if (answer.objectKey !== objectKey) throw invalidAvatarUrl();
      report(uri, 'ready', verifyProfileAvatarUrl(answer.avatarUrl));
      pending = null;
    } catch (failure) {
      check();
      if (isBeingScanned(failure)) {
        report(uri, 'pending');
        throw new NonpaymentInputError('头像已上传，安全检测仍在进行，请稍后重新检测；不会重复上传。');
      }
      pending = null;
      report(uri, 'failed');
      throw new NonpaymentInputError(
        fieldsOf(failure).status === 422
          ? '头像未通过安全检测，请重新选择图片。'
          : '头像核验未完成，预览已保留，请重新选择图片。',
      );
    }
  }

  return {
    select: (picture: Pick<PickedImage, 'uri' | 'mimeType'>) => alone(() => upload(picture).then(complete)),
    recheck: () => alone(complete),
    discard(): void {
      pending = null;
    },
  };
}
