/*
 * Opens the document picker for one kind of course file, and turns a picked document into the
 * description that an upload starts from. Name, type and address are checked first, and only a
 * document that passes is looked up in the file system. Each refusal made here is a
 * CourseFileSelectionError with a sentence for the member.
 */
import { whilePicking } from '../../core/currentness/whilePicking';
import { isSafeInteger } from '../../core/json';
import { textOf } from '../../core/text';
import {
  COURSE_FILE_MAX_BYTES,
  type CourseFileKind,
  courseFileMimeType,
  courseFileMimeTypes,
  isPlainFileName,
} from '../../courses/media/courseFileRules';
import { agreesWith } from '../../courses/media/pickCourseFile';
import { documentPicker } from '../../platform/documentPicker';
import { files } from '../../platform/files';
import type { PickedDocument } from '../../platform/ports';
import { CourseFileSelectionError } from './uploadErrors';

/** What the server is told of a file. */
export interface FileDescription {
  fileName: string;
  mimeType: string;
  byteSize: number;
}

export interface InspectedCourseFile extends FileDescription {
  uri: string;
}

export const courseFileGuidance: Record<CourseFileKind, string> = {
  cover: '支持 JPG、PNG、WebP；最大 10 MiB',
  audio: '支持 MP3、M4A、WAV；文件须小于 2 GiB',
  file: '支持 PDF、ZIP、DOCX、XLSX、PPTX；最大 200 MiB',
  video: '支持 MP4、MOV、M4V、WebM、MKV；文件须小于 2 GiB',
};

/**
 * Wording for the refusal only. The check itself uses COURSE_FILE_MAX_BYTES, so a changed limit
 * has to be changed here and in the guidance too.
 */
const LIMITS: Record<CourseFileKind, string> = {
  cover: '10 MiB',
  file: '200 MiB',
  audio: '2 GiB',
  video: '2 GiB',
};

export const coursePickerTypes = (kind: CourseFileKind): string[] => courseFileMimeTypes(kind);

export const pickCourseFiles = (kind: CourseFileKind, multiple = false) =>
  whilePicking(() => documentPicker.pick({ types: coursePickerTypes(kind), multiple, copyToCache: true }));

/** Checks a picked file. Its type follows from its extension, and its size is the file system's. */
export async function inspectCourseFile(
  picked: PickedDocument,
  kind: CourseFileKind,
): Promise<InspectedCourseFile> {
  const { uri, name: fileName, size } = picked;
  // A blank name has no known extension, so the type refuses it too.
  const mimeType = courseFileMimeType(kind, textOf(fileName));
  if (!mimeType || !isPlainFileName(fileName) || !textOf(uri).startsWith('file://')) {
    throw new CourseFileSelectionError('文件格式或文件名不支持，请先将原文件下载到本机');
  }
  // The picker's type needn't be the same text: application/x-zip-compressed passes for a .zip and
  // application/octet-stream for an .mp3, but a .pdf that is reported as a zip is refused.
  if (!agreesWith(mimeType, picked.mimeType)) {
    throw new CourseFileSelectionError('文件类型与扩展名不一致，请选择原文件');
  }
  const info = await files.info(uri).catch(() => {
    throw new CourseFileSelectionError('无法读取所选文件，请先下载到本机后重试');
  });
  // An empty file is refused, and one of exactly the limit passes: 10485760 bytes for a cover, but
  // not 10485761. If the picker named a size, it must equal the one on disk.
  const fits = isSafeInteger(info.size, 1, COURSE_FILE_MAX_BYTES[kind]) && (size ?? info.size) === info.size;
  if (!info.exists || info.isDirectory || !fits) {
    throw new CourseFileSelectionError(`文件不可读取、已变化或超过本端上限（${LIMITS[kind]}）`);
  }
  return { uri, fileName, mimeType, byteSize: info.size };
}
