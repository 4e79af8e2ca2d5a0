import { createTypedRecord } from '../../../core/journal/journalRecord';
import { isOneOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { untilNoticed } from '../../media/untilNoticed';
import { isItemOf } from '../batch/batchRecord';
import { fetchLessonBinding } from '../binding/lessonVideoBinding';
import { type CourseVideoAsset, isUsableVideo, readCourseVideoAsset } from '../library/videoAsset';
import { isBatchCancelled, readCourseVideoBatch } from '../tasks/videoBatch';
import { batchesPath, libraryPath, type VideoRequests } from '../videoRequests';
import {
  type BatchTransferRecord,
  isUnsent,
  type TransferItem,
  type TransferPhase,
  transferRecordOf,
  unverifiableTransfer,
} from './transferRecord';
import { readOpenedUpload, readQueriedUpload } from './uploadAnswer';

export interface TransferOutcome {
  phase: TransferPhase;
  needsFile: boolean;
}

export interface ItemSetting {
  item: TransferItem;
  requests: VideoRequests;
  storage: TextStorage;
  storageKey: string;
}

export const transferJournal = ({ item, requests, storage, storageKey }: ItemSetting, signal?: AbortSignal) =>
  createTypedRecord({
    storage,
    key: storageKey,
    shape: transferRecordOf(item),
    check: () => requests.check(signal),
    damaged: unverifiableTransfer,
    unsaved: refusal('上传记录无法可靠保存，未开始传输'),
  });

export const hasReachedService = ({ status }: CourseVideoAsset): boolean =>
  isOneOf(['ready', 'processing', 'failed'], status);

/** The steps of one operation on an item: what the server says of it, and what the record makes of that. */
export function createItemRun(setting: ItemSetting, signal: AbortSignal) {
  const { item, requests } = setting;
  const journal = transferJournal(setting, signal);
  const batchPath = `${batchesPath(item.communityId)}/${item.batchId}`;
  const uploadPath = ({ videoId }: BatchTransferRecord) =>
    `/course-lessons/${item.lessonId}/vod/uploads/${videoId}`;

  /** Makes sure that the batch still stands, and that the lesson still waits for this video. */
  async function inspect() {
    const batch = readCourseVideoBatch(await requests.get(batchPath, signal), item.courseId);
    const found = batch.items.find(({ id }) => id === item.itemId);
    const stands = batch.id === item.batchId && !isBatchCancelled(batch);
    if (!stands || found?.asset.id !== item.assetId || !isItemOf(item, found)) {
      throw new NonpaymentInputError('批次或目标课时已变化，不能传输原视频');
    }
    const binding = await fetchLessonBinding(requests, item, signal);
    if (binding.assetId !== item.assetId) {
      throw new NonpaymentInputError('课时已改用其他视频，原任务不会覆盖新关联');
    }
    return { asset: found.asset, binding };
  }

  const queryUpload = async (record: BatchTransferRecord) =>
    readQueriedUpload(await requests.get(uploadPath(record), signal), item, record);

  async function recompute(): Promise<TransferOutcome> {
    const { asset, binding } = await inspect();
    const record = await journal.read();
    const upload = record?.videoId ? await queryUpload(record) : null;
    const statuses = [asset.status, upload?.status];

    function decide(): TransferPhase {
      const isBound = binding.state === 'ready' && binding.assetRevision === asset.revision;
      if (isUsableVideo(asset) && isBound && (upload?.status ?? 'ready') === 'ready') return 'ready';
      if (statuses.includes('failed')) return 'failed';
      if (statuses.includes('processing')) return 'processing';
      if (record?.phase === 'selected' && asset.status === 'intent_prepared') return 'selected';
      return record?.phase === 'authorized' ? 'authorized' : 'unknown';
    }

    const phase = decide();
    if (record) await journal.write({ ...record, phase });
    return { phase, needsFile: !record || isUnsent(phase) };
  }

  async function tell(command: 'transferred' | 'sync'): Promise<CourseVideoAsset> {
    const reply = await requests.post(`${libraryPath(item.communityId)}/${item.assetId}/${command}`, signal);
    const asset = readCourseVideoAsset(reply);
    if (asset.id !== item.assetId || asset.fileName !== item.fileName || asset.fileSize !== item.byteSize) {
      throw new NonpaymentInputError('资产完成回执与原视频不符');
    }
    return asset;
  }

  async function synchronize(): Promise<TransferOutcome> {
    const before = await journal.read();
    const outcome = await recompute();
    if (outcome.phase === 'ready' || outcome.phase === 'failed') return outcome;
    if (before?.bytesSent) await tell('transferred');
    const sync = () => tell('sync');
    const asset = await (before?.bytesSent ? untilNoticed(sync, signal) : sync());
    const record = await journal.read();
    // A video that hasn't been sent yet would be barred for good by "unknown".
    if (record && (hasReachedService(asset) || !isUnsent(record.phase))) {
      const phase =
        asset.status === 'failed' ? 'failed' : hasReachedService(asset) ? 'processing' : 'unknown';
      await journal.write({ ...record, phase });
    }
    return recompute();
  }

  return {
    journal,
    check: () => requests.check(signal),
    inspect,
    recompute,
    synchronize,

    async open(record: BatchTransferRecord) {
      await journal.write({ ...record, phase: 'initializing' });
      const reply = await requests.post(`${batchPath}/items/${item.itemId}/upload`, signal);
      return readOpenedUpload(reply, item, record);
    },

    /** The same upload with new credentials; the first ones were never stored. */
    async reopen(record: BatchTransferRecord) {
      await queryUpload(record);
      return readOpenedUpload(await requests.post(`${uploadPath(record)}/refresh`, signal), item, record);
    },
  };
}

export type ItemRun = ReturnType<typeof createItemRun>;
