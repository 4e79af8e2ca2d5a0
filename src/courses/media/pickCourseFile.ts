import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { documentPicker } from '../../platform/documentPicker';
import {
  type CourseFileInfo,
  type CourseFileKind,
  courseFileMimeType,
  courseFileMimeTypes,
  verifyCourseFile,
} from './courseFileRules';
import { inspectFile } from './inspectFile';

/** Lets the member choose one file of the kind. It answers null when none was chosen. */
export async function pickCourseFile(kind: CourseFileKind): Promise<CourseFileInfo | null> {
  const pick = await documentPicker.pick({
    types: courseFileMimeTypes(kind),
    multiple: false,
    copyToCache: true,
  });
  const picked = pick.canceled ? undefined : pick.files[0];
  if (!picked) return null;

  const fileName = picked.name.trim();
  const mimeType = courseFileMimeType(kind, fileName);
  if (!mimeType || !picked.uri.startsWith('file://') || !agreesWith(mimeType, picked.mimeType)) {
    throw new NonpaymentInputError('文件类型或本地文件路径无效，请重新选择原文件');
  }
  const found = await inspectFile(picked.uri);
  if (!found || (picked.size !== undefined && picked.size !== found.byteSize)) {
    throw new NonpaymentInputError('本地文件不可读取或已变化，请重新选择');
  }
  const file = { uri: picked.uri, fileName, mimeType, ...found };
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
