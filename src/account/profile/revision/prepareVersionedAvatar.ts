/*
 * Turns a picked image into the checked address of an uploaded avatar, in two stages. The first
 * reads the file and checks type and size before anything is posted. The function it returns
 * announces the upload, stores the bytes with the grant it received, and completes it by
 * reference.
 */
import { recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { postJson, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import type { Http, PickedImage } from '../../../platform/ports';
import { readAvatarFile, verifyAvatarSize, verifyAvatarType } from '../avatarFile';
import { readAvatarGrant, storeAvatar } from '../avatarGrant';
import { verifyProfileAvatarUrl } from '../profileRules';
import { type ProfileScope, requireCurrentProfile } from '../profileScope';

/**
 * Checks a picture and answers its upload, which ends in the avatar's reference. This way knows no running scan:
 * one that isn't over at once is a failure.
 */
export async function prepareVersionedAvatar(
  scope: ProfileScope & { fetch: Http['fetch'] },
  picture: PickedImage,
): Promise<() => Promise<string>> {
  const send = scopedNonpaymentRequest(scope);
  const check = () => requireCurrentProfile(scope.isCurrent);

  // A picture without a type is taken as JPEG, and that type is also what the server is told.
  const mimeType = verifyAvatarType(picture.mimeType || 'image/jpeg');
  const { bytes } = await readAvatarFile(scope.fetch, picture.uri, check);
  const byteSize = verifyAvatarSize(picture.fileSize ?? bytes.length);

  return async () => {
    const announced = { fileName: picture.fileName || `avatar-${serverNow()}.jpg`, mimeType, byteSize };
    const { reference, upload } = readAvatarGrant(
      await postJson(send, '/me/avatar/uploads', announced),
      scope.accountId,
    );
    const isStored = await storeAvatar(scope, upload, bytes);
    // Comes before the result is looked at, so a member who has left gets the account message and
    // not the one about the network.
    check();
    if (!isStored) throw new NonpaymentInputError('头像直传失败，请检查网络后重试');
    return verifyProfileAvatarUrl(
      recordOf(await postJson(send, '/me/avatar/uploads/complete', { reference })).avatarUrl,
    );
  };
}
