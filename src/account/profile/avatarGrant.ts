import { isTextRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { verifyCourseUploadUrl } from '../../core/uploadUrl';
import type { Http } from '../../platform/ports';

const avatarGrant = is.record({
  reference: isFilledText,
  upload: is.record({
    method: is.equal('PUT'),
    objectKey: is.string,
    uploadUrl: is.optional(is.nullable(is.string)),
    headers: is.readBy((headers) => (isTextRecord(headers) ? headers : null)),
  }),
});
export type AvatarGrant = Checked<typeof avatarGrant>;

const mismatch = () => new NonpaymentInputError('头像上传授权不匹配，请重新选择图片');

/** A grant for a picture in the account's own folder. */
export function readAvatarGrant(reply: unknown, accountId: string): AvatarGrant {
  const grant = avatarGrant.require(reply, mismatch);
  const [, owner] = /^avatars\/([^/]+)\/[0-9a-f]{16}\.(?:jpg|png|webp)$/.exec(grant.upload.objectKey) ?? [];
  if (owner !== accountId) throw mismatch();
  return grant;
}

/** Sends the bytes where the grant says, never with the session. False when the storage refused them. */
export async function storeAvatar(
  { fetch, token }: { fetch: Http['fetch']; token: string },
  { uploadUrl, headers }: AvatarGrant['upload'],
  bytes: Uint8Array,
): Promise<boolean> {
  if (!uploadUrl) return true;
  verifyCourseUploadUrl(uploadUrl);
  if (!headers) throw mismatch();
  const carriesSession =
    [token, encodeURIComponent(token)].some((spelling) => uploadUrl.includes(spelling)) ||
    Object.entries(headers).some(
      ([name, value]) => /^(authorization|cookie|proxy-authorization)$/i.test(name) || value.includes(token),
    );
  if (carriesSession) throw new NonpaymentInputError('拒绝将账号令牌传给文件存储');
  return (await fetch(uploadUrl, { method: 'PUT', headers, body: bytes })).ok;
}
