/*
 * Keeps one current batch request per course on the phone, with up to ten replaced ones behind it.
 * Reading and saving pass through the same request reader. A save in update mode may add to the
 * current request but not alter what was asked, while the other two modes put a fresh request in
 * its place and move the old one to the history.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import { type CoursePlace, type CourseRecord, courseRecord } from '../../courseRecord';
import {
  readBatchRequest,
  TARGET_CHANGED,
  videoBatchCompleted,
  type VideoBatchRequest,
} from './videoBatchRequest';

export const MAX_HISTORY = 10;
const CHANGED = '原批次记录已变化，未覆盖或新建请求';

interface Batches {
  value: VideoBatchRequest;
  /** The requests that were replaced, oldest first. */
  history: VideoBatchRequest[];
}

export type StoredVideoBatch = CourseRecord<Batches>;
export type BatchSaveMode = 'update' | 'retry-rejected' | 'next-completed';

/**
 * Upper and lower case spell the same UUID, so keys are compared in lower case.
 */
const haveDistinctKeys = (requests: VideoBatchRequest[]) =>
  areDistinct(requests.map(({ key }) => key.toLowerCase()));

/** A course's batch on this phone. It only moves forward, and is never replaced while its outcome is open. */
export function videoBatchStorage(place: CoursePlace) {
  const readRequest = (value: unknown) => readBatchRequest(value, place.courseId);
  const record = courseRecord<Batches>(place, {
    prefix: 'ios_video_batch_',
    maxLength: 500_000,
    sentences: {
      unreadable: '原批次记录无法读取，请保留记录',
      foreign: '原批次记录归属或内容无法确认，请保留记录',
      changed: CHANGED,
      tooLarge: '批次记录过大，请减少文件数量',
    },
    readContent({ value: current, history: earlier = [] }) {
      const value = readRequest(current);
      ensure(Array.isArray(earlier) && earlier.length <= MAX_HISTORY, '批次历史无法确认，原记录仍保留');
      const history = earlier.map(readRequest);
      ensure(haveDistinctKeys([value, ...history]), '批次历史存在重复编号，请保留原记录核对');
      return { value, history };
    },
  });

  async function save(
    request: VideoBatchRequest,
    expectedRevision: number | null,
    isCurrent: () => boolean,
    mode: BatchSaveMode = 'update',
  ): Promise<StoredVideoBatch> {
    const value = readRequest(request);
    return record.save(expectedRevision, isCurrent, (stored) => {
      // With nothing stored, update is also how the first request is written. The history is
      // carried over, since the returned content takes the place of the old.
      if (mode === 'update') {
        ensure(!stored || movesForward(stored.value, value), CHANGED);
        return { value, history: stored?.history ?? [] };
      }
      ensure(stored && mayReplace(stored, value, mode), '不能替换未确认的原批次，请先核对原请求');
      return { value, history: [...stored.history, stored.value] };
    });
  }

  return { read: record.read, save };
}

const asked = ({ key, plan, expectedBindings }: VideoBatchRequest) => [key, plan, expectedBindings];
/**
 * A value not yet known may become anything, but once known it must stay: a receipt id may go from
 * undefined to r1, and then neither to r2 nor back to undefined.
 */
const keeps = (old: unknown, next: unknown) => !old || old === next;

const movesForward = (old: VideoBatchRequest, next: VideoBatchRequest) =>
  isSameJsonText(asked(old), asked(next)) &&
  keeps(old.rejection, next.rejection) &&
  keeps(old.receipt?.id, next.receipt?.id) &&
  keeps(old.cancelRequested, next.cancelRequested) &&
  Object.entries(old.transfers ?? {}).every(([itemId, { videoId }]) => {
    const transfer = next.transfers?.[itemId];
    return transfer && keeps(videoId, transfer.videoId);
  });

function mayReplace({ value: old, history }: Batches, next: VideoBatchRequest, mode: BatchSaveMode) {
  // A rejected request gives way just when its targets had changed and it has no receipt, so no
  // registered batch drops out of sight.
  const isOver =
    mode === 'next-completed'
      ? videoBatchCompleted(old)
      : old.rejection === TARGET_CHANGED && !old.receipt && old.expectedBindings;
  const isFresh =
    next.expectedBindings && !(next.receipt || next.rejection || next.transfers || next.cancelRequested);
  // With 9 replaced requests the old one becomes the tenth, which readContent still accepts. With
  // 10 the replacement is refused rather than dropping the oldest.
  return isOver && isFresh && history.length < MAX_HISTORY && haveDistinctKeys([...history, old, next]);
}
