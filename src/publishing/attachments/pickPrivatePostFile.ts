import { whilePicking } from '../../core/currentness/whilePicking';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { inspectFile } from '../../core/inspectFile';
import { agreesWith } from '../../courses/media/pickCourseFile';
import { acceptCopy } from '../../core/pickedCopies';
import { documentPicker } from '../../platform/documentPicker';
import type { PickedDocument } from '../../platform/ports';
import {
  attachmentMimeType,
  type InspectedFile,
  isOnPhone,
  paidAttachmentTypes,
  validatePaidAttachmentFile,
} from './attachmentFileRules';

/** Lets the member choose one file for a post, private or public. It answers null when none was chosen. */
export async function pickPrivatePostFile(): Promise<InspectedFile | null> {
  const types = [...new Set(Object.values(paidAttachmentTypes))];
  const pick = await whilePicking(() => documentPicker.pick({ types, multiple: false, copyToCache: true }));
  const picked = pick.canceled ? undefined : pick.files[0];
  if (!picked) return null;

  return acceptCopy(picked, () => inspectPicked(picked));
}

async function inspectPicked(picked: PickedDocument): Promise<InspectedFile> {
  const { uri, name: fileName, size } = picked;
  const mimeType = attachmentMimeType(fileName);
  if (!mimeType || !isOnPhone(uri) || !agreesWith(mimeType, picked.mimeType)) {
    throw new NonpaymentInputError('文件类型不匹配，请重新选择原文件');
  }
  const found = await inspectFile(uri);
  if (!found || (size !== undefined && size !== found.byteSize)) {
    throw new NonpaymentInputError('文件不可读取或已变化，请重新选择');
  }
  const file = { uri, fileName, mimeType, ...found };
  validatePaidAttachmentFile(file);
  return file;
}
