import { API_URL } from '../../../core/api';
import { queued } from '../../../core/journal/exclusive';
import { keySlug } from '../../../core/journal/keySpellings';
import { isSafeInteger, recordOf } from '../../../core/json';
import { accountScopedKey } from '../../../core/session/accountKeys';
import { secureStore } from '../../../platform/secureStore';
import { type LibraryAsset, readLibraryAsset } from './libraryAsset';
import { isPreparedCount, type PreparedVideoFile, validatePreparedVideoFiles } from './preparedVideoFiles';

export interface MediaPreparation {
  courseVersion: string;
  chapterId: string;
  files: PreparedVideoFile[];
  selectedAsset: LibraryAsset | null;
}

export interface MediaPreparationRecord {
  identity: string;
  revision: number;
  value: MediaPreparation;
}

/** As much of a course as a preparation must agree with. */
export interface PreparedCourse {
  editVersion: string;
  chapters: readonly { id: string }[];
}

const MAX_LENGTH = 120_000;

export function validateMediaPreparation(value: unknown, course: PreparedCourse): MediaPreparation {
  const { courseVersion, chapterId, files, selectedAsset } = recordOf(value);
  const chapter = course.chapters.find(({ id }) => id === chapterId);
  if (courseVersion !== course.editVersion || !isPreparedCount(files) || !chapter) {
    throw new Error('课程目录已变化，请重新核对原批量草稿');
  }
  const checked = {
    courseVersion: course.editVersion,
    chapterId: chapter.id,
    files: validatePreparedVideoFiles(files),
    selectedAsset: selectedAsset === null ? null : readLibraryAsset(selectedAsset),
  };
  if (checked.selectedAsset && checked.selectedAsset.status !== 'ready') {
    throw new Error('所选素材尚未就绪，请重新选择');
  }
  return checked;
}

/** What an author has prepared for one course. Once the course has another version, it stays but can't be read. */
export function mediaPreparationStorage(
  { accountId, communityId, courseId }: { accountId: string; communityId: string; courseId: string },
  course: PreparedCourse,
) {
  const identity = JSON.stringify([API_URL, accountId, communityId, courseId]);
  const key = accountScopedKey(`ios_media_preparation_${keySlug(identity)}`, accountId);

  async function read(): Promise<MediaPreparationRecord | null> {
    const text = await secureStore.read(key);
    if (text === null) return null;
    if (text === '' || text.length > MAX_LENGTH) throw new Error('本机批量草稿无法读取，原记录仍保留');
    const { identity: owner, revision, value } = recordOf(JSON.parse(text));
    // Two identities can be spelled as the same key.
    if (owner !== identity || !isSafeInteger(revision, 1)) throw new Error('本机批量草稿归属不匹配');
    return { identity, revision, value: validateMediaPreparation(value, course) };
  }

  const save = (value: MediaPreparation, expectedRevision: number | null, isCurrent: () => boolean) =>
    queued({ space: 'media preparation', key }, async (): Promise<MediaPreparationRecord> => {
      const stored = await read();
      if (!isCurrent() || (stored?.revision ?? null) !== expectedRevision) {
        throw new Error('本机批量草稿已变化，请重新读取后确认');
      }
      const revision = (expectedRevision ?? 0) + 1;
      const record = { identity, revision, value: validateMediaPreparation(value, course) };
      const text = JSON.stringify(record);
      if (text.length > MAX_LENGTH) throw new Error('本机批量草稿过大，请分批整理');
      await secureStore.write(key, text, 'whenUnlockedThisDeviceOnly');
      return record;
    });

  return { read, save };
}
