import { isUuidText } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isVideoId } from '../../media/mediaNames';
import type { VideoBatchFile } from '../batch/batchRecord';
import { fingerprint } from '../videoShapes';

/** One video of a registered batch. */
export interface TransferItem extends VideoBatchFile {
  accountId: string;
  communityId: string;
  courseId: string;
  batchId: string;
  itemId: string;
  assetId: string;
}

export const unverifiableTransfer = refusal('原视频任务无法核对，已停止操作，请保留原记录');

export const transferRecordOf = (item: TransferItem) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(item.accountId),
    communityId: is.equal(item.communityId),
    courseId: is.equal(item.courseId),
    batchId: is.equal(item.batchId),
    itemId: is.equal(item.itemId),
    assetId: is.equal(item.assetId),
    fileName: is.equal(item.fileName),
    mimeType: is.equal(item.mimeType),
    byteSize: is.equal(item.byteSize),
    fingerprint,
    phase: is.oneOf([
      'selected',
      'initializing',
      'authorized',
      'transferring',
      'transferred',
      'processing',
      'ready',
      'failed',
      'unknown',
    ]),
    videoId: is.optional(isVideoId),
    uploadId: is.optional(isUuidText),
    /** Names the latest attempt to send the file. */
    authority: is.optional(isUuidText),
    /** The storage has confirmed the whole file. */
    bytesSent: is.optional(is.boolean),
  });

export type BatchTransferRecord = Checked<typeof transferRecordOf>;
export type TransferPhase = BatchTransferRecord['phase'];

export function selectedRecord(item: TransferItem, chosen: string): BatchTransferRecord {
  const { accountId, communityId, courseId, batchId, itemId, assetId, fileName, mimeType, byteSize } = item;
  const place = { accountId, communityId, courseId, batchId, itemId, assetId };
  return { version: 1, ...place, fileName, mimeType, byteSize, fingerprint: chosen, phase: 'selected' };
}

/** Only in these phases is it certain that no byte has left the phone. */
export const isUnsent = (phase: TransferPhase): boolean => phase === 'selected' || phase === 'authorized';
