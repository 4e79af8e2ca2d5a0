import { areDistinct } from '../../../core/areDistinct';
import { isOneOf, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { courseFileMimeTypes } from '../../media/courseFileRules';
import {
  type CourseVideoBatch,
  type CourseVideoBatchItem,
  MAX_BATCH_FILES,
  readCourseVideoBatch,
} from '../tasks/videoBatch';
import { bindingRevision, entityId } from '../videoShapes';

const MAX_RECORD_LENGTH = 300_000;
const MAX_BYTES = 20 * 1024 ** 3;

export const damagedBatchRecord = refusal('原批次记录无法核对，已保留；请勿重新提交');

function trimmedVideoName(value: unknown): string {
  const name = textOf(value);
  const isPlain = name.length <= 180 && !/[^ -\uffff]|[/\\]/.test(name);
  if (!isPlain || !/\.(mp4|mov|m4v|webm|mkv)$/i.test(name.trim())) throw damagedBatchRecord();
  return name.trim();
}

// The order of the fields is part of what is stored and sent.
const batchFile = is.record({
  lessonId: entityId,
  fileName: is.readBy(trimmedVideoName),
  mimeType: is.string.where((type) => courseFileMimeTypes('video').includes(type.toLowerCase())),
  byteSize: is.integer(1, MAX_BYTES),
});

const batchFiles = is
  .list(batchFile, 1, MAX_BATCH_FILES)
  .where((files) => areDistinct(files.map(({ lessonId }) => lessonId)));

const bodyOf = (courseId: string) =>
  is
    .record({
      courseId: is.equal(courseId),
      idempotencyKey: is.matching(/^[A-Za-z0-9._:-]{8,80}$/),
      files: batchFiles,
      expectedBindings: is.list(is.record({ lessonId: is.string, expectedBindingRevision: bindingRevision })),
    })
    .where(
      ({ files, expectedBindings }) =>
        files.length === expectedBindings.length &&
        files.every(({ lessonId }, index) => expectedBindings[index]?.lessonId === lessonId),
    );

export type VideoBatchFile = Checked<typeof batchFile>;
export type VideoBatchBody = Checked<typeof bodyOf>;

export const readBatchFiles = (value: unknown) => batchFiles.require(value, damagedBatchRecord);
export const readBatchBody = (value: unknown, courseId: string) =>
  bodyOf(courseId).require(value, damagedBatchRecord);

const KNOWN_CONFLICTS = ['VIDEO_BATCH_TARGET_CHANGED', 'VIDEO_BATCH_INTENT_CONFLICT'] as const;

export const conflictCode = (code: unknown) => (isOneOf(KNOWN_CONFLICTS, code) ? code : 'UNCLASSIFIED_409');

export interface BatchRecordOwner {
  accountId: string;
  communityId: string;
  apiUrl: string;
}

/** A registration on this phone: the one request that it may ever send, and what is known of its outcome. */
export type VideoBatchRecord = BatchRecordOwner & { version: 1; body: VideoBatchBody } & BatchPhase;

type BatchPhase =
  | { phase: 'prepared' | 'unknown' }
  | { phase: 'conflict'; errorCode: ReturnType<typeof conflictCode> }
  | { phase: 'registered'; receipt: CourseVideoBatch };

export function batchRecord(
  owner: BatchRecordOwner,
  body: VideoBatchBody,
  state: BatchPhase,
): VideoBatchRecord {
  const head = { version: 1, ...owner } as const;
  if (state.phase !== 'registered') return { ...head, ...state, body };
  return { ...head, phase: 'registered', body, receipt: state.receipt };
}

/** The only conflict after which a new attempt may be made. */
export const isVideoBatchTargetConflict = (record: VideoBatchRecord): boolean =>
  record.phase === 'conflict' && record.errorCode === 'VIDEO_BATCH_TARGET_CHANGED';

/** Whether the server is known to have taken the whole batch or nothing of it. Only then may another follow. */
export const mayBeReplaced = (record: VideoBatchRecord): boolean =>
  record.phase === 'prepared' || record.phase === 'registered' || isVideoBatchTargetConflict(record);

export const isItemOf = (file: VideoBatchFile, item: CourseVideoBatchItem | undefined): boolean =>
  item?.lessonId === file.lessonId &&
  item.asset.fileName === file.fileName &&
  item.asset.fileSize === file.byteSize;

/** Items and files belong together by their position. */
export function readBatchReceipt(reply: unknown, { courseId, files }: VideoBatchBody): CourseVideoBatch {
  const receipt = readCourseVideoBatch(reply, courseId);
  const { items } = receipt;
  if (items.length !== files.length || !files.every((file, index) => isItemOf(file, items[index]))) {
    throw new NonpaymentInputError('批次回执与原始文件或课时不符，请核对原请求');
  }
  return receipt;
}

export function parseBatchRecord(text: string, owner: BatchRecordOwner, courseId: string): VideoBatchRecord {
  if (text.length > MAX_RECORD_LENGTH) throw damagedBatchRecord();
  try {
    const stored = recordOf(JSON.parse(text));
    const { phase, body } = is
      .record({
        version: is.equal(1),
        accountId: is.equal(owner.accountId),
        communityId: is.equal(owner.communityId),
        apiUrl: is.equal(owner.apiUrl),
        phase: is.oneOf(['prepared', 'unknown', 'conflict', 'registered']),
        body: bodyOf(courseId),
      })
      .require(stored, damagedBatchRecord);
    if (phase === 'conflict')
      return batchRecord(owner, body, { phase, errorCode: conflictCode(stored.errorCode) });
    if (phase !== 'registered') return batchRecord(owner, body, { phase });
    return batchRecord(owner, body, { phase, receipt: readBatchReceipt(stored.receipt, body) });
  } catch {
    throw damagedBatchRecord();
  }
}
