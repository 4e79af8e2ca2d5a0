/*
 * Checks a picked file before it becomes an attachment and returns the four facts that the upload
 * needs. The same check runs again on a kept file, with its stored facts standing in for the
 * picker's claims. Failing input rejects with a sentence for the user.
 */
import { ensure } from '../../../core/ensure';
import { isKeyOf, isSafeInteger } from '../../../core/json';
import { agreesWith } from '../../../courses/media/pickCourseFile';
import { files } from '../../../platform/files';
import type { PickedDocument } from '../../../platform/ports';
import {
  extensionOf,
  type LocalFile,
  paidAttachmentTypes,
} from '../../../publishing/attachments/attachmentFileRules';
import { MAX_ATTACHMENT_BYTES, MAX_ATTACHMENTS } from '../../../social/paid/paidAttachments';

export const MAX_POST_ATTACHMENTS = MAX_ATTACHMENTS;
export const MAX_DOCUMENT_BYTES = MAX_ATTACHMENT_BYTES;

const { pdf, docx, xlsx, pptx, zip, txt } = paidAttachmentTypes;
export const documentMimeTypes = { pdf, docx, xlsx, pptx, zip, txt };

export const isFileName = (name: string): boolean =>
  name !== '' && name.length <= 180 && !/[/\\]/.test(name) && !name.includes('\0');

/** Type and size come from the name and the disk. What the picker claims only has to agree with them. */
export async function inspectDocument({
  uri,
  name,
  mimeType: claimed,
  size,
}: PickedDocument): Promise<LocalFile> {
  const extension = extensionOf(name);
  ensure(
    isKeyOf(documentMimeTypes, extension) && isFileName(name),
    '请选择 PDF、DOCX、XLSX、PPTX、ZIP 或 TXT 文档，文件名不超过 180 字',
  );
  const mimeType = documentMimeTypes[extension];
  ensure(agreesWith(mimeType, claimed?.toLowerCase()), '文档类型与扩展名不一致，请重新选择原始文件');
  ensure(uri.startsWith('file://'), '无法读取文档，请先下载到本机再选择');
  // Asked only after the scheme check, so a remote address never reaches the file system call.
  const { exists, isDirectory, size: byteSize } = await files.info(uri);
  ensure(
    exists && !isDirectory && isSafeInteger(byteSize, 1, MAX_DOCUMENT_BYTES),
    '文档必须是本机可读文件，大小为 1 字节至 50 MiB',
  );
  // A picker that gives no size passes, as the measured size is then compared with itself. A claim
  // of 2048 against 4096 on disk is refused.
  ensure((size ?? byteSize) === byteSize, '文档大小已变化，请重新选择文件');
  return { uri, fileName: name, mimeType, byteSize };
}

/**
 * Stored type and size go in as claims, so a file that changed its length since it was kept
 * rejects here.
 */
export const inspectAgain = ({ uri, fileName, mimeType, byteSize }: LocalFile) =>
  inspectDocument({ uri, name: fileName, mimeType, size: byteSize });
