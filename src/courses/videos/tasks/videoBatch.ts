import { haveDistinctIds } from '../../../core/areDistinct';
import { nativeEntityId } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { readCourseVideoAsset } from '../library/videoAsset';
import { entityId, errorCode, timestamp } from '../videoShapes';

export const MAX_BATCH_FILES = 200;

export const PUBLISH_MODE_LABELS = {
  manual: '手动确认发布',
  all_ready: '全部就绪后发布',
  ready_lessons: '就绪课时发布',
} as const;

export const PUBLISH_STATE_LABELS = {
  none: '尚未提交发布',
  pending: '等待发布处理',
  completed: '批次发布操作已完成',
  blocked: '批次发布被阻止',
  cancelled: '批次已取消',
} as const;

const batchItem = is.record({
  id: entityId,
  lessonId: is.nullable(entityId),
  sortOrder: is.integer(0),
  asset: is.readBy(readCourseVideoAsset),
});

const batchOf = (courseId: string) =>
  is.record({
    id: entityId,
    courseId: is.equal(courseId),
    publishMode: is.keyOf(PUBLISH_MODE_LABELS),
    publishState: is.keyOf(PUBLISH_STATE_LABELS),
    publishErrorCode: errorCode,
    cancelledAt: is.nullable(timestamp),
    createdAt: timestamp,
    items: is.list(batchItem, 0, MAX_BATCH_FILES).where(haveDistinctIds),
  });

export type CourseVideoBatchItem = Checked<typeof batchItem>;
export type CourseVideoBatch = Checked<typeof batchOf>;

/** A course's batches, each with its items in the order in which they were registered. */
export function readCourseVideoTasks(value: unknown, courseId: string): { items: CourseVideoBatch[] } {
  const tasks = is
    .record({ items: is.list(batchOf(nativeEntityId(courseId)), 0, 20).where(haveDistinctIds) })
    .require(value, refusal('视频任务数据未能正确读取，请重新加载'));
  for (const { items } of tasks.items) items.sort((one, other) => one.sortOrder - other.sortOrder);
  return tasks;
}

export const readCourseVideoBatch = (value: unknown, courseId: string): CourseVideoBatch =>
  readCourseVideoTasks({ items: [value] }, courseId).items[0]!;

export const isBatchCancelled = ({ cancelledAt, publishState }: CourseVideoBatch): boolean =>
  cancelledAt !== null || publishState === 'cancelled';

export const videoBatchPublicationLabel = (batch: CourseVideoBatch): string =>
  PUBLISH_STATE_LABELS[isBatchCancelled(batch) ? 'cancelled' : batch.publishState];
