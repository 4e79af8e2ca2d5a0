/*
 * Offers upload, inspect and cancel for one registered batch. Each opens its own run, brings the
 * batch up to date through it before acting, and reads it once more after its requests. Files go
 * strictly one by one, and an error ends the loop, so later files wait for the next call.
 */
import { isDateTime } from '../../../../core/dateTime';
import { ensure } from '../../../../core/ensure';
import { recordOf } from '../../../../core/json';
import { isCancelled, type VideoBatchReceipt } from '../batch/readVideoBatch';
import type { StoredVideoBatch } from '../batch/videoBatchStorage';
import type { VideoContext } from '../videoRequests';
import { openBatchRun } from './openBatchRun';
import { sendBatchItem } from './sendBatchItem';

/** Moves a registered batch's files to the storage, one after the other. No file goes twice unless the member asks. */
export function createVideoBatchTransfer(
  context: VideoContext,
  record: StoredVideoBatch,
  isCurrent: () => boolean,
  onSaved: (record: StoredVideoBatch) => void,
  onProgress: (fileNumber: number, total: number, percent: number) => void,
) {
  const start = (signal: AbortSignal) => openBatchRun(context, record, signal, isCurrent, onSaved);

  /** Naming one item is also the permission to send it again after an unclear transfer. */
  async function upload(
    signal: AbortSignal,
    onlyItemId?: string,
    reselectedUris: Record<string, string> = {},
  ) {
    const run = await start(signal);
    const items = await run.refreshOpen();
    for (const [index, { id }] of items.entries()) {
      if (onlyItemId && id !== onlyItemId) continue;
      // Refreshes again before each file, since the batch may have changed during the previous
      // one. Taking the item by index relies on the order staying the same.
      await sendBatchItem(run, (await run.refreshOpen())[index]!, {
        mayRepeat: id === onlyItemId,
        uri: reselectedUris[id],
        // File numbers count the whole batch: the second of three reports 2 of 3, even when it is
        // the only one sent.
        onProgress: (percent) => onProgress(index + 1, items.length, percent),
      });
    }
    await run.refresh();
  }

  async function inspect(signal: AbortSignal): Promise<VideoBatchReceipt> {
    const run = await start(signal);
    for (const item of (await run.refresh()).items) {
      if (item.asset.status === 'uploading' || item.asset.status === 'processing')
        await run.report(item, 'sync');
    }
    return run.refresh();
  }

  async function cancel(signal: AbortSignal): Promise<VideoBatchReceipt> {
    const run = await start(signal);
    const before = await run.refresh();
    if (isCancelled(before)) return before;
    // Saved before the request goes out, so a lost reply still leaves a record that stops further
    // uploads.
    await run.save({ cancelRequested: true });
    const { cancelled, physicalMediaDeleted } = recordOf(await run.post([...run.path, 'cancel']));
    ensure(cancelled === true && physicalMediaDeleted === false, '取消结果尚未确认，原记录仍保留');
    const batch = await run.refresh();
    // The reply alone isn't enough; the batch read afterwards must also be cancelled and carry a
    // valid time.
    ensure(isCancelled(batch) && isDateTime(batch.cancelledAt), '取消请求已发送，等待原批次状态确认');
    return batch;
  }

  return { upload, inspect, cancel };
}
