import { API_URL } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { queued } from '../../../../core/journal/exclusive';
import { createTypedRecord } from '../../../../core/journal/journalRecord';
import { isSameJsonText } from '../../../../core/json';
import { accountScopedKey } from '../../../../core/session/accountKeys';
import { type Checked, is } from '../../../../core/shape';
import type { CourseFileKind } from '../../../../courses/media/courseFileRules';
import { secureStore } from '../../../../platform/secureStore';
import type { CourseAssetPurpose } from '../../../uploads/assetGrant';
import type { CourseWriteContext } from '../../../uploads/verifyCourseWrite';

/** The place of one file in a saved course. */
export interface UploadSlot {
  context: Required<CourseWriteContext>;
  /** Empty for the cover. */
  lessonId: string;
  kind: CourseFileKind;
}

/** Another uploader has begun a task for the slot meanwhile. */
export class UploadTaskExistsError extends Error {}

/** The records of these kinds name their owner, and are compared with the stored one before every change. */
export const isOwnedKind = (kind: CourseFileKind): boolean => kind === 'audio' || kind === 'file';

export const purposeOf = (kind: CourseFileKind): CourseAssetPurpose =>
  kind === 'cover' ? 'cover' : kind === 'audio' ? 'lesson_media' : 'lesson_file';

export const ownerOf = ({ context, kind }: UploadSlot) => ({
  accountId: context.accountId,
  api: API_URL,
  origin: new URL(API_URL).origin,
  purpose: purposeOf(kind),
});

const text = is.optional(is.string);
const flag = is.optional(is.boolean);

const uploadRecord = (slot: UploadSlot) =>
  is
    .record({
      version: is.equal(1),
      key: is.matching(/^[A-Za-z\d-]{8,160}$/),
      courseId: is.equal(slot.context.courseId),
      communityId: is.equal(slot.context.communityId),
      lessonId: is.equal(slot.lessonId),
      kind: is.equal(slot.kind),
      fileName: is.string,
      mimeType: is.string,
      byteSize: is.integer(),
      owner: is.optional(
        is
          .record({ accountId: is.string, api: is.string, origin: is.string, purpose: is.string })
          .where((owner) => !isOwnedKind(slot.kind) || isSameJsonText(owner, ownerOf(slot))),
      ),
      recoveryApi: is.optional(is.equal(API_URL)),
      fileFingerprint: text,
      videoId: text,
      assetId: text,
      readyUrl: text,
      identityOnly: flag,
      recoveryExpired: flag,
    })
    .where(({ recoveryApi, kind, key }) => !recoveryApi || (isOwnedKind(kind) && /^.{16,128}$/.test(key)));

/** One upload task, from before its first request until the saved course holds its file. */
export type IOSCourseUploadRecord = Checked<typeof uploadRecord>;

/** A record with another owner or server isn't read at all, so only a missing owner is left to ask about. */
export const isOwned = ({ kind, owner }: IOSCourseUploadRecord): boolean => !isOwnedKind(kind) || !!owner;

/** Whether the record has done its work once the saved course holds this reference. */
export const isSettledBy = (record: IOSCourseUploadRecord, savedUrl: string | null): boolean =>
  !!record.readyUrl &&
  record.readyUrl === savedUrl &&
  (!isOwnedKind(record.kind) || (isOwned(record) && !!record.assetId && !record.identityOnly));

const taskOf = ({ key, fileName, mimeType, byteSize, owner, recoveryApi }: IOSCourseUploadRecord) => [
  [key, fileName, mimeType, byteSize],
  [owner, recoveryApi],
];

/** The same task, which has lost nothing of what was known about it. */
const continues = (stored: IOSCourseUploadRecord, next: IOSCourseUploadRecord) =>
  isSameJsonText(taskOf(stored), taskOf(next)) &&
  (['assetId', 'identityOnly', 'readyUrl'] as const).every(
    (name) => !stored[name] || stored[name] === next[name],
  );

export function uploadRecordStore(slot: UploadSlot) {
  const { context, lessonId, kind } = slot;
  const key = accountScopedKey(
    `ios_course_upload_${context.courseId}_${lessonId || 'cover'}_${kind}`,
    context.accountId,
  );
  const changed = () => new Error('原素材任务已变化，请保留记录核对');
  const stored = createTypedRecord({
    storage: secureStore,
    key,
    shape: uploadRecord(slot),
    damaged: changed,
    unsaved: null,
  });
  const inTurn = <T>(operation: () => Promise<T>) => queued({ space: 'course upload', key }, operation);

  return {
    read: () => inTurn(() => stored.read()),

    /** `check` throws once the operation is no longer current. */
    write: (record: IOSCourseUploadRecord, check: () => void, creating: boolean) =>
      inTurn(async () => {
        check();
        if (isOwnedKind(kind)) {
          ensure(isOwned(record), '原素材所有权尚未确认');
          const earlier = await stored.read();
          check();
          if (creating && earlier) throw new UploadTaskExistsError('原素材任务已存在，请重新读取');
          if (!creating && !(earlier && continues(earlier, record))) throw changed();
        }
        return stored.write(record);
      }),

    /** False when the record has been changed by someone else, and so stays. */
    remove: (held: IOSCourseUploadRecord) =>
      inTurn(async () => {
        if (isOwnedKind(kind) && !isSameJsonText(await stored.read(), held)) return false;
        await stored.remove();
        return true;
      }),
  };
}
