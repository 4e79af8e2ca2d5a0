/*
 * Takes one photo from the picker to its image address. The photo is inspected by the rules for
 * covers, gets an attachment and a grant, is sent in one PUT and is then completed. `checkWrite`
 * runs before the grant is asked for and again before completion, so a right that is lost during
 * the transfer stops the rest. An abort that is noticed between these steps gives null, while one
 * during the PUT throws.
 */
import { apiRequest } from '../../core/api';
import { whilePicking } from '../../core/currentness/whilePicking';
import { ensure } from '../../core/ensure';
import { refusal } from '../../core/messages/inputErrors';
import { spendCopy } from '../../core/pickedCopies';
import type { Send } from '../../core/request/scopedRequest';
import { serverNow } from '../../core/serverClock';
import { is } from '../../core/shape';
import { imagePicker } from '../../platform/imagePicker';
import type { PickedImage } from '../../platform/ports';
import { completeScanned, initAttachment } from '../../publishing/attachments/uploadGrant';
import type { ActivityContext } from '../activities/managedActivity';
import { inspectCourseFile } from './inspectCourseFile';
import { putCourseFile } from './putCourseFile';
import { putGrant } from './putGrant';

export function readUploadGrant(reply: unknown) {
  const { attachment, upload } = putGrant.require(reply, refusal('图片上传授权不可用'));
  // An end equal to the current time is already too late. A grant that names no end passes, since
  // putGrant reads that as Infinity.
  ensure(upload.expiresAt > serverNow(), '图片上传授权已过期');
  return { id: attachment.id, url: upload.uploadUrl, headers: upload.headers };
}

/**
 * The id ties the reply to the attachment whose bytes were just sent, and 'preview' is the
 * visibility that its grant was asked for with.
 */
export const readImageUrl = (reply: unknown, id: string): string =>
  is
    .record({
      id: is.equal(id),
      kind: is.equal('image'),
      visibility: is.equal('preview'),
      status: is.equal('ready'),
      publicUrl: is.matching(/^https:\/\//),
    })
    .require(reply, refusal('图片仍在校验或结果不匹配，未写入表单')).publicUrl;

/**
 * The inspection takes the type from the extension, so a photo without a name needs one: image/png
 * gives photo.png, image/webp gives photo.webp, and the rest, also a photo without a type,
 * photo.jpg.
 */
function fileOf({ uri, fileName, mimeType, fileSize }: PickedImage) {
  const extension = /^image\/(png|webp)$/.exec(mimeType ?? '')?.[1] ?? 'jpg';
  return { uri, name: fileName || `photo.${extension}`, mimeType: mimeType || 'image/jpeg', size: fileSize };
}

/** Lets the organiser pick a photo and answers its public address; null when that was cancelled or stopped. */
export async function uploadCommunityImage(
  { communityId, token }: Pick<ActivityContext, 'communityId' | 'token'>,
  signal: AbortSignal,
  checkWrite: () => Promise<unknown>,
): Promise<string | null> {
  // These two settings come after the caller's options, so no step can bring back retries or
  // replace the signal.
  const send: Send = (path, options) => apiRequest(path, { ...options, retryCount: 0, signal }, token);

  const picked = await whilePicking(async () => {
    ensure(await imagePicker.requestPermission(), '请在系统设置中允许访问所选照片');
    // The signal may have been aborted while the permission was asked for; the picker isn't opened
    // then.
    return signal.aborted ? null : imagePicker.pick({ multiple: false, quality: 0.9 });
  });
  const photo = picked?.[0];
  if (!photo) return null;
  return spendCopy(photo, async () => {
    if (signal.aborted) return null;
    const file = await inspectCourseFile(fileOf(photo), 'cover');

    await checkWrite();
    if (signal.aborted) return null;
    const grant = readUploadGrant(await initAttachment(send, communityId, file, 'preview'));
    await putCourseFile(file, grant.url, grant.headers, signal, () => {});

    await checkWrite();
    if (signal.aborted) return null;
    return readImageUrl(await completeScanned(send, grant.id), grant.id);
  });
}
