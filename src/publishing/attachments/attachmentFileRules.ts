import { isKeyOf, isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { CourseFileInfo } from '../../courses/media/courseFileRules';
import { isAttachmentName, MAX_ATTACHMENT_BYTES } from '../../social/paid/paidAttachments';

/** A file on the phone, with the MD5 of its bytes. */
export type InspectedFile = CourseFileInfo;

/** A file on the phone, as a form holds it. */
export type LocalFile = Omit<InspectedFile, 'fingerprint'>;

/** What the phone and the server both know of a file. */
export type FileFacts = Omit<LocalFile, 'uri'>;

export const paidAttachmentTypes = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  pdf: 'application/pdf',
  zip: 'application/zip',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  txt: 'text/plain',
} as const;

/** A name without a dot is its own extension. */
export const extensionOf = (fileName: string): string =>
  fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();

export function attachmentMimeType(fileName: string): string | undefined {
  const extension = extensionOf(fileName);
  return isKeyOf(paidAttachmentTypes, extension) ? paidAttachmentTypes[extension] : undefined;
}

export const isSameFile = (left: FileFacts, right: FileFacts): boolean =>
  left.fileName === right.fileName && left.mimeType === right.mimeType && left.byteSize === right.byteSize;

/** Whether a post may carry the file, wherever it lies. */
export function isAttachable(file: FileFacts & { fingerprint?: string }): boolean {
  const { fileName, mimeType, byteSize, fingerprint = '' } = file;
  return (
    attachmentMimeType(fileName) === mimeType &&
    isAttachmentName(fileName) &&
    isSafeInteger(byteSize, 1, MAX_ATTACHMENT_BYTES) &&
    /^[\da-f]{32}$/i.test(fingerprint)
  );
}

export const isOnPhone = (uri: string): boolean => uri.startsWith('file:///');

/** The rules for every file of a post, public or private. */
export function validatePaidAttachmentFile(file: LocalFile & { fingerprint?: string }): void {
  if (!isOnPhone(file.uri) || !isAttachable(file)) {
    throw new NonpaymentInputError('请选择50MB以内的图片、PDF、Office、ZIP或TXT文件');
  }
}
