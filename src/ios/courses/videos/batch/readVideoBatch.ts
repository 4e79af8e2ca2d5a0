import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';
import { PUBLISH_MODE_LABELS, PUBLISH_STATE_LABELS } from '../../../../courses/videos/tasks/videoBatch';
import { libraryAssetFields, readLibraryAsset } from '../../media/libraryAsset';
import type { PlanFile, VideoBatchPlan } from './videoBatchPlan';

const timeOrNone = is.optional(is.nullable(is.string));

const assetOf = (file: PlanFile) =>
  is.record({
    ...libraryAssetFields,
    sourceLessonId: is.equal(file.lessonId),
    // The server trims the name.
    fileName: is.equal(file.fileName.trim()),
    fileSize: is.equal(file.byteSize),
    uploadedAt: timeOrNone,
  });

export type BatchAsset = Checked<typeof assetOf>;

/** The library's asset, if it was made for this file and its lesson. */
export const readBatchAsset = (reply: unknown, file: PlanFile): BatchAsset | null =>
  assetOf(file).read(readLibraryAsset(reply));

export interface VideoBatchItem {
  id: string;
  sortOrder: number;
  lessonId: string;
  asset: BatchAsset;
}

const batchOf = (courseId: string, size: number) =>
  is.record({
    id: isUuidText,
    courseId: is.equal(courseId),
    publishMode: is.keyOf(PUBLISH_MODE_LABELS),
    publishState: is.keyOf(PUBLISH_STATE_LABELS),
    cancelledAt: timeOrNone,
    items: is.list(is.unknown, size, size),
  });

/** A batch as the server has it. */
export type VideoBatchReceipt = Omit<Checked<typeof batchOf>, 'items'> & { items: VideoBatchItem[] };

/** Proves that a batch is the planned one, item by item, and the same as in the receipt that is already known. */
export function readVideoBatch(
  reply: unknown,
  courseId: string,
  { plan, receipt }: { plan: VideoBatchPlan; receipt: VideoBatchReceipt | null },
): VideoBatchReceipt {
  const batch = batchOf(courseId, plan.files.length)
    .where(({ id }) => !receipt || id === receipt.id)
    .require(reply, refusal('批次回执与原请求不一致，保留原请求待核对'));

  const items: VideoBatchItem[] = [];
  for (const [index, file] of plan.files.entries()) {
    const known = receipt?.items[index];
    const misplaced = '批次课时顺序与原请求不一致，未确认完成';
    const item = is
      .record({
        id: isUuidText,
        sortOrder: is.equal(index),
        lessonId: is.equal(file.lessonId),
        asset: is.unknown,
      })
      .where(({ id }) => items.every((earlier) => earlier.id !== id) && (!known || id === known.id))
      .require(batch.items[index], refusal(misplaced));
    const asset = readBatchAsset(item.asset, file);
    ensure(
      asset && items.every((earlier) => earlier.asset.id !== asset.id),
      '批次文件与原请求不一致，未确认完成',
    );
    ensure(!known || asset.id === known.asset.id, misplaced);
    items.push({ ...item, asset });
  }
  return { ...batch, items };
}

export const isCancelled = ({ cancelledAt, publishState }: VideoBatchReceipt): boolean =>
  Boolean(cancelledAt) && publishState === 'cancelled';

/** Nobody has asked for the batch to be published, so its videos change nothing that learners see. */
export const staysUnpublished = ({ publishMode, publishState }: VideoBatchReceipt): boolean =>
  publishMode === 'manual' && publishState === 'none';
