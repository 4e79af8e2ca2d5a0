import { inspectFile } from '../../core/inspectFile';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { acceptCopy } from '../../core/pickedCopies';
import { documentPicker } from '../../platform/documentPicker';
import { type PickedDocument } from '../../platform/ports';
import {
  type CourseFileInfo,
  type CourseFileKind,
  courseFileMimeType,
  courseFileMimeTypes,
  verifyCourseFile,
} from './courseFileRules';

/** Lets the member choose one file of the kind. It answers null when none was chosen. */
export async function pickCourseFile(kind: CourseFileKind): Promise<CourseFileInfo | null> {
  const pick = await documentPicker.pick({
    types: courseFileMimeTypes(kind),
    multiple: false,
    copyToCache: true,
  });
  const picked = pick.canceled ? undefined : pick.files[0];
  if (!picked) return null;

  return acceptCopy(picked, () =>
    inspectPickedFile(picked, kind, {
      mistyped: '文件类型或本地文件路径无效，请重新选择原文件',
      changed: '本地文件不可读取或已变化，请重新选择',
    }),
  );
}

/** Type and size come from the name and the disk. What the picker reports only has to agree with them. */
export async function inspectPickedFile(
  { uri, name, size, mimeType: reported }: PickedDocument,
  kind: CourseFileKind,
  sentences: { mistyped: string; changed: string },
): Promise<CourseFileInfo> {
  const fileName = name.trim();
  const mimeType = courseFileMimeType(kind, fileName);
  if (!mimeType || !uri.startsWith('file://') || !agreesWith(mimeType, reported)) {
    throw new NonpaymentInputError(sentences.mistyped);
  }
  const found = await inspectFile(uri);
  if (!found || found.byteSize !== (size ?? found.byteSize))
    throw new NonpaymentInputError(sentences.changed);
  const file = { uri, fileName, mimeType, ...found };
  verifyCourseFile(file, kind);
  return file;
}

/** A document's provider may know no type, or an older name for it. Only another type is a conflict. */
export function agreesWith(mimeType: string, reported: string | undefined): boolean {
  return (
    !reported ||
    reported === mimeType ||
    reported === 'application/octet-stream' ||
    (reported === 'application/x-zip-compressed' && mimeType === 'application/zip')
  );
}
