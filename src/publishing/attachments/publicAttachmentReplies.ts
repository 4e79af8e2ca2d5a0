import { ensure } from '../../core/ensure';
import { paidPostUuid } from '../../core/ids';
import { recordOf } from '../../core/json';
import { is } from '../../core/shape';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import type { FileFacts } from './attachmentFileRules';
import { areSafeHeaders, grantedHeaders, grantExpiry, type UploadGrant } from './uploadGrant';

const unconfirmed = () => new Error('附件尚未确认，本次内容未提交，请保留原文件');

function readAttachment(reply: unknown, file: FileFacts, status: 'pending' | 'ready') {
  const { id, publicUrl } = recordOf(reply);
  const attachment = { id: paidPostUuid(id), publicUrl };
  is.record({
    visibility: is.equal('preview'),
    fileName: is.equal(file.fileName),
    mimeType: is.equal(file.mimeType),
    byteSize: is.equal(file.byteSize),
    kind: is.equal(file.mimeType.startsWith('image/') ? 'image' : 'file'),
    status: is.equal(status),
  }).require(reply, unconfirmed);
  return attachment;
}

/** The id of the attachment that the server has just made for the file. */
export function readPendingAttachment(reply: unknown, file: FileFacts): string {
  const { id, publicUrl } = readAttachment(reply, file, 'pending');
  ensure(publicUrl === null, '附件尚未准备好，本次内容未提交');
  return id;
}

/** The address under which readers get the completed attachment. */
export function readReadyAttachment(reply: unknown, file: FileFacts, id: string, token: string): string {
  const attachment = readAttachment(reply, file, 'ready');
  if (attachment.id !== id) throw unconfirmed();
  return validatedLessonDownloadUrl(attachment.publicUrl, token);
}

export function readPublicGrant(upload: unknown, objectKey: string, token: string): UploadGrant {
  const headers = grantedHeaders(upload, objectKey);
  ensure(headers, '附件上传授权不一致，请先核对原附件');
  ensure(areSafeHeaders(headers, token), '附件上传授权不安全，未上传文件');
  const expiresAt = grantExpiry(upload);
  ensure(expiresAt !== undefined, '附件上传授权时间无法确认');
  return { url: validatedLessonDownloadUrl(recordOf(upload).uploadUrl, token), headers, expiresAt };
}
