/*
 * Defines a batch registration as it's kept on the phone, and reads it back from untyped stored
 * data before other code relies on it. readBatchRequest checks the outline first, then the files,
 * target conditions, receipt and transfers; a failure in one of them refuses the whole record.
 * videoBatchCompleted judges such a request, and videoBatchBody turns it into the body to send.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isRecord, recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';
import { isFilledText } from '../../../../core/text';
import { isVideoId } from '../../../../courses/media/mediaNames';
import { bindingRevision } from '../../../../courses/videos/videoShapes';
import { validatePreparedVideoFiles } from '../../media/preparedVideoFiles';
import { readVideoBatch, staysUnpublished, type VideoBatchReceipt } from './readVideoBatch';
import type { BatchTargetGuard, VideoBatchPlan } from './videoBatchPlan';

export const TARGET_CHANGED = 'VIDEO_BATCH_TARGET_CHANGED';
/**
 * Storage lets a request rejected with TARGET_CHANGED be replaced by a retry. The other code has
 * no such way out, and it also keeps videoBatchCompleted false.
 */
export const batchRejection = is.oneOf([TARGET_CHANGED, 'VIDEO_BATCH_INTENT_CONFLICT']);

/**
 * A video id may still be lacking while a transfer is starting. From sending on it's required, so
 * { phase: 'sent' } alone is refused.
 */
const itemTransfer = is.either(
  is.exact({ phase: is.equal('starting'), videoId: is.optional(isVideoId) }),
  is.exact({ phase: is.oneOf(['sending', 'sent', 'notified']), videoId: isVideoId }),
);

/** How far an item's file has come. In "sending" nobody knows whether its bytes arrived. */
export type BatchItemTransfer = Checked<typeof itemTransfer>;

/** A registration as it's written down before it's sent, with all that has become of it. */
export interface VideoBatchRequest {
  key: string;
  plan: VideoBatchPlan;
  /** An older version stored none; such a request is never sent. */
  expectedBindings?: BatchTargetGuard[];
  receipt: VideoBatchReceipt | null;
  /** The receipt comes from a read of the batch, and not only from the registration's reply. */
  confirmed: boolean;
  rejection?: Checked<typeof batchRejection>;
  cancelRequested?: boolean;
  /** By the items' ids. */
  transfers?: Record<string, BatchItemTransfer>;
}

const outline = is.record({
  key: isUuidText,
  plan: is.record({
    courseVersion: isFilledText,
    files: is.list(is.record({ lessonId: isUuidText }), 1).where((files) => areDistinct(lessonIdsOf(files))),
  }),
  confirmed: is.boolean,
});
const guard = is.record({ lessonId: is.string, expectedBindingRevision: bindingRevision });
const lessonIdsOf = (list: { lessonId: string }[]) => list.map(({ lessonId }) => lessonId);

export function readBatchRequest(value: unknown, courseId: string): VideoBatchRequest {
  const stored = recordOf(value);
  // Confirmed means that the batch itself was read, so a confirmed request without a receipt
  // contradicts itself and is refused.
  const { key, confirmed, ...head } = outline
    .where((request) => !request.confirmed || Boolean(stored.receipt))
    .require(value, refusal('原批次记录内容无法确认，请保留记录'));
  const lessonIds = lessonIdsOf(head.plan.files);
  // The outline reads just the lesson ids, and the files are validated apart. Both are joined by
  // index, so the order and number of files must stay the same in between.
  const files = validatePreparedVideoFiles(recordOf(stored.plan).files);
  const plan = {
    ...head.plan,
    files: files.map((file, index) => ({ ...file, lessonId: lessonIds[index]! })),
  };

  // The guards must name the plan's lessons in the same order. For lessons A and B, guards for B,
  // A or for A alone are refused, while a missing list passes as undefined.
  const expectedBindings = is
    .optional(is.list(guard).where((guards) => lessonIdsOf(guards).join() === lessonIds.join()))
    .require(stored.expectedBindings, refusal('原批次目标条件不完整，未重写原请求'));
  const rejection = is.optional(batchRejection).require(stored.rejection, refusal('原批次冲突记录无法确认'));
  const receipt = stored.receipt ? readVideoBatch(stored.receipt, courseId, { plan, receipt: null }) : null;
  const cancelRequested = is
    .optional(is.boolean)
    .require(stored.cancelRequested, refusal('原批次取消记录无法确认'));
  const transfers = stored.transfers === undefined ? undefined : readTransfers(stored.transfers, receipt);
  return { key, plan, expectedBindings, receipt, confirmed, rejection, cancelRequested, transfers };
}

function readTransfers(stored: unknown, receipt: VideoBatchReceipt | null) {
  ensure(isRecord(stored), '原上传记录无法确认');
  return Object.fromEntries(
    Object.entries(stored).map(([itemId, entry]) => {
      const transfer = itemTransfer.read(entry);
      // Without a receipt no item id can match, so an entry is refused; an empty set of transfers
      // still passes.
      ensure(transfer && receipt?.items.some(({ id }) => id === itemId), '原上传身份无法确认，请保留记录');
      return [itemId, transfer];
    }),
  );
}

/** Only a completed request makes way for the next. */
export const videoBatchCompleted = ({
  confirmed,
  rejection,
  cancelRequested,
  receipt,
}: VideoBatchRequest): boolean =>
  confirmed &&
  !rejection &&
  !cancelRequested &&
  receipt !== null &&
  staysUnpublished(receipt) &&
  !receipt.cancelledAt &&
  receipt.items.length > 0 &&
  receipt.items.every(({ asset }) => asset.status === 'ready');

/**
 * Built from the key, plan and expectedBindings, the three parts that storage doesn't let an
 * update change, so a repeat sends the same body under the same idempotency key.
 */
export const videoBatchBody = (courseId: string, { key, plan, expectedBindings }: VideoBatchRequest) => ({
  courseId,
  idempotencyKey: key,
  files: plan.files.map(({ lessonId, fileName, mimeType, byteSize }) => ({
    lessonId,
    fileName,
    mimeType,
    byteSize,
  })),
  ...(expectedBindings && { expectedBindings }),
});
