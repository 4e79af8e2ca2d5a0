import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import type { UploadLease } from '../../courses/media/transferCourseFile';
import { areSafeHeaders, grantedHeaders, grantExpiry, isUnexpired } from './uploadGrant';

/** The grant for a private file, which must be good for an upload that begins now. */
export function readPrivateGrant(
  upload: unknown,
  objectKey: string,
  token: string,
  now: number,
): UploadLease {
  const headers = grantedHeaders(upload, objectKey);
  if (!headers || !areSafeHeaders(headers, token)) {
    throw new NonpaymentInputError('附件上传信息不一致，请保留原记录');
  }
  const url = addressOf(upload, token);
  const expiresAt = grantExpiry(upload);
  if (expiresAt === undefined || !isUnexpired(expiresAt, now)) {
    throw new NonpaymentInputError('本次上传已过期，请保留原附件记录');
  }
  return { url, headers };
}

function addressOf(upload: unknown, token: string): string {
  try {
    return validatedLessonDownloadUrl(recordOf(upload).uploadUrl, token);
  } catch {
    throw new NonpaymentInputError('附件上传地址暂不可用，请保留原附件记录');
  }
}
