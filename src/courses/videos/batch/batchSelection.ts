import { areDistinct } from '../../../core/areDistinct';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { discardCopy } from '../../../core/pickedCopies';
import { documentPicker } from '../../../platform/documentPicker';
import { type ManagedCourse, onlySavedLesson } from '../../authoring/managedCourse';
import { type CourseFileInfo, courseFileMimeTypes, verifyCourseFile } from '../../media/courseFileRules';
import { inspectPickedFile } from '../../media/pickCourseFile';
import { MAX_BATCH_FILES } from '../tasks/videoBatch';
import { takesVideo } from '../videoLessons';
import type { VideoBatchFile } from './batchRecord';

/** A chosen file, and the lesson that it's meant for once it has one. */
export interface VideoBatchRow {
  file: CourseFileInfo;
  lessonId: string | null;
}

type Rows = readonly VideoBatchRow[];

const wrongCount = refusal('每批请选择1至200个视频文件');
const wrongTarget = refusal('请选择未被占用、已保存且未发布的视频课时');

export const fileIdentity = ({ uri, fingerprint }: CourseFileInfo): string => `${uri}:${fingerprint}`;

export const batchFileOf = (
  { fileName, mimeType, byteSize }: CourseFileInfo,
  lessonId: string,
): VideoBatchFile => ({
  lessonId,
  fileName,
  mimeType,
  byteSize,
});

const UNUSABLE = {
  mistyped: '文件格式无法核对，请重新选择视频',
  changed: '文件无法读取或已变化，请重新选择',
};

/** It answers no files when the member cancels. */
export async function pickVideoBatchFiles(): Promise<CourseFileInfo[]> {
  const pick = await documentPicker.pick({
    types: courseFileMimeTypes('video'),
    multiple: true,
    copyToCache: true,
  });
  if (pick.canceled) return [];
  try {
    if (pick.files.length === 0 || pick.files.length > MAX_BATCH_FILES) throw wrongCount();
    const files = [];
    for (const picked of pick.files) files.push(await inspectPickedFile(picked, 'video', UNUSABLE));
    return files;
  } finally {
    // Only what identifies a video is kept here. It's picked again when it's sent.
    for (const { uri } of pick.files) void discardCopy(uri);
  }
}

export function appendVideoBatchFiles(rows: Rows, picked: readonly CourseFileInfo[]): VideoBatchRow[] {
  if (picked.length === 0 || rows.length + picked.length > MAX_BATCH_FILES) throw wrongCount();
  for (const file of picked) verifyCourseFile(file, 'video');
  const all = [...rows, ...picked.map((file) => ({ file, lessonId: null }))];
  if (!areDistinct(all.map(({ file }) => fileIdentity(file)))) {
    throw new NonpaymentInputError('同一文件已在本批次中，请勿重复添加');
  }
  return all;
}

export function isOpenTarget(baseline: ManagedCourse, lessonId: string): boolean {
  const lesson = onlySavedLesson(baseline, lessonId);
  return lesson !== null && takesVideo(lesson);
}

export function assignVideoBatchTarget(rows: Rows, index: number, lessonId: string, baseline: ManagedCourse) {
  if (!rows[index]) throw new NonpaymentInputError('文件选择已变化');
  const isTaken = rows.some((row, at) => at !== index && row.lessonId === lessonId);
  if (isTaken || !isOpenTarget(baseline, lessonId)) throw wrongTarget();
  return rows.map((row, at): VideoBatchRow => (at === index ? { ...row, lessonId } : row));
}

export function selectedVideoBatchFiles(rows: Rows, baseline: ManagedCourse): VideoBatchFile[] {
  if (rows.length === 0 || rows.length > MAX_BATCH_FILES) throw new NonpaymentInputError('请先选择视频文件');
  const taken = new Set<string>();
  return rows.map(({ file, lessonId }) => {
    if (!lessonId || taken.has(lessonId))
      throw new NonpaymentInputError('请为每个文件分配不同的已保存视频课时');
    if (!isOpenTarget(baseline, lessonId)) throw wrongTarget();
    verifyCourseFile(file, 'video');
    taken.add(lessonId);
    return batchFileOf(file, lessonId);
  });
}
