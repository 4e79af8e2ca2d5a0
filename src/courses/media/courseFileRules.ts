import { isKeyOf, isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';

export type CourseFileKind = 'cover' | 'video' | 'audio' | 'file';

/** A file on the phone that is about to be uploaded. */
export interface CourseFileInfo {
  uri: string;
  fileName: string;
  mimeType: string;
  byteSize: number;
  /** A digest of the file's bytes in hexadecimal digits. The picker gives the MD5. */
  fingerprint: string;
}

const MIME_TYPES: Record<CourseFileKind, Record<string, string>> = {
  cover: { jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', webp: 'image/webp' },
  video: {
    mp4: 'video/mp4',
    mov: 'video/quicktime',
    m4v: 'video/x-m4v',
    webm: 'video/webm',
    mkv: 'video/x-matroska',
  },
  audio: { mp3: 'audio/mpeg', m4a: 'audio/mp4', wav: 'audio/wav' },
  file: {
    pdf: 'application/pdf',
    zip: 'application/zip',
    docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  },
};

const MIB = 1024 * 1024;
export const COURSE_FILE_MAX_BYTES: Record<CourseFileKind, number> = {
  cover: 10 * MIB,
  file: 200 * MIB,
  audio: 2048 * MIB - 1,
  video: 2048 * MIB - 1,
};
const MAX_NAME_LENGTH = 180;

export const courseFileMimeTypes = (kind: CourseFileKind): string[] => Object.values(MIME_TYPES[kind]);

/** The type that goes with the name's extension. A name without a dot is its own extension. */
export function courseFileMimeType(kind: CourseFileKind, fileName: string): string | undefined {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return isKeyOf(MIME_TYPES[kind], extension) ? MIME_TYPES[kind][extension] : undefined;
}

/** The first extension that goes with the type. */
export const courseFileExtension = (kind: CourseFileKind, mimeType: string): string | undefined =>
  Object.entries(MIME_TYPES[kind]).find(([, type]) => type === mimeType)?.[0];

/** A name that isn't too long, and has no path and no control character in it. */
export const isPlainFileName = (fileName: string): boolean =>
  fileName.length <= MAX_NAME_LENGTH &&
  fileName.split('').every((unit) => unit >= ' ' && unit !== '/' && unit !== '\\');

export function verifyCourseFile(file: CourseFileInfo, kind: CourseFileKind): void {
  const { uri, fileName, mimeType, byteSize, fingerprint } = file;
  // A blank name has no known extension, so the type refuses it too.
  const expectedType = courseFileMimeType(kind, fileName);
  const isAllowed =
    expectedType !== undefined &&
    expectedType === mimeType &&
    isPlainFileName(fileName) &&
    (uri.startsWith('file:///') || uri.startsWith('content://')) &&
    isSafeInteger(byteSize, 1, COURSE_FILE_MAX_BYTES[kind]) &&
    /^([\da-f]{32}){1,2}$/i.test(fingerprint);
  if (!isAllowed) throw new NonpaymentInputError('文件格式、大小或本地校验不符合课程上传要求');
}
