/*
 * Keeps an author's preparation on the device, one record per course and place. The same
 * validation runs on reading and on saving, so a record must match the present course version and
 * name one of its chapters. Revision checks and the size limit are left to courseRecord.
 */
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { type CoursePlace, type CourseRecord, courseRecord } from '../courseRecord';
import { type LibraryAsset, readLibraryAsset } from './libraryAsset';
import { isPreparedCount, type PreparedVideoFile, validatePreparedVideoFiles } from './preparedVideoFiles';

export interface MediaPreparation {
  courseVersion: string;
  chapterId: string;
  files: PreparedVideoFile[];
  selectedAsset: LibraryAsset | null;
}

export type MediaPreparationRecord = CourseRecord<{ value: MediaPreparation }>;

/** As much of a course as a preparation must agree with. */
export interface PreparedCourse {
  editVersion: string;
  chapters: readonly { id: string }[];
}

/**
 * Throws rather than repairing. With version 'a' stored and 'b' current, even an otherwise intact
 * record is refused.
 */
export function validateMediaPreparation(value: unknown, course: PreparedCourse): MediaPreparation {
  const { courseVersion, chapterId, files, selectedAsset } = recordOf(value);
  const chapter = course.chapters.find(({ id }) => id === chapterId);
  ensure(
    courseVersion === course.editVersion && isPreparedCount(files) && chapter,
    '课程目录已变化，请重新核对原批量草稿',
  );
  // Builds a new object from the four known fields, so anything else in the stored value is
  // dropped.
  const checked = {
    courseVersion: course.editVersion,
    chapterId: chapter.id,
    files: validatePreparedVideoFiles(files),
    selectedAsset: selectedAsset === null ? null : readLibraryAsset(selectedAsset),
  };
  // Reading an asset accepts any known status, so readiness needs its own check. No selection at
  // all is fine.
  if (checked.selectedAsset && checked.selectedAsset.status !== 'ready') {
    throw new Error('所选素材尚未就绪，请重新选择');
  }
  return checked;
}

/** What an author has prepared for one course. Once the course has another version, it stays but can't be read. */
export function mediaPreparationStorage(place: CoursePlace, course: PreparedCourse) {
  const checked = (value: unknown) => ({ value: validateMediaPreparation(value, course) });
  const record = courseRecord(place, {
    prefix: 'ios_media_preparation_',
    maxLength: 120_000,
    sentences: {
      unreadable: '本机批量草稿无法读取，原记录仍保留',
      foreign: '本机批量草稿归属不匹配',
      changed: '本机批量草稿已变化，请重新读取后确认',
      tooLarge: '本机批量草稿过大，请分批整理',
    },
    readContent: ({ value }) => checked(value),
  });
  return {
    read: record.read,
    // The value is validated inside the callback, so an invalid one throws there instead of being
    // written.
    save: (value: MediaPreparation, expectedRevision: number | null, isCurrent: () => boolean) =>
      record.save(expectedRevision, isCurrent, () => checked(value)),
  };
}
