import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import {
  readBatchAsset,
  readVideoBatch,
  staysUnpublished,
  type VideoBatchItem,
} from '../batch/readVideoBatch';
import type { BatchItemTransfer, VideoBatchRequest } from '../batch/videoBatchRequest';
import { type StoredVideoBatch, videoBatchStorage } from '../batch/videoBatchStorage';
import { type VideoContext, videoRequests } from '../videoRequests';

/** Begins one operation on a registered batch, from the record as it's stored now, and proves the right to it. */
export async function openBatchRun(
  context: VideoContext,
  known: StoredVideoBatch,
  signal: AbortSignal,
  isCurrent: () => boolean,
  onSaved: (record: StoredVideoBatch) => void,
) {
  const storage = videoBatchStorage(context);
  const api = videoRequests(context, signal, isCurrent, '操作已暂停，原上传记录仍保留');
  const found = await api.guarded(storage.read);
  ensure(
    found?.value.receipt &&
      found.value.key === known.value.key &&
      isSameJsonText(found.value.plan, known.value.plan),
    '原批次身份无法核对，请重新读取',
  );
  const path = ['video-batches', found.value.receipt.id];
  let record = found;
  await api.verify();

  // What was written is handed on even if the operation was paused meanwhile: the next save builds on it.
  const save = (change: Partial<VideoBatchRequest>) =>
    api.guarded(async () => {
      record = await storage.save({ ...record.value, ...change }, record.revision, api.holds);
      onSaved(record);
    });

  async function refresh() {
    const receipt = readVideoBatch(await api.get(...path), context.courseId, record.value);
    await save({ receipt, confirmed: true });
    return receipt;
  }

  /** The items of a batch that still takes files. */
  async function refreshOpen(): Promise<VideoBatchItem[]> {
    const batch = await refresh();
    ensure(
      !record.value.cancelRequested && !batch.cancelledAt && batch.publishState !== 'cancelled',
      '本批取消已申请或已生效，不能继续上传',
    );
    ensure(staysUnpublished(batch), '发布方式已变化，请先核对原批次，未继续上传');
    return batch.items;
  }

  const fileOf = ({ sortOrder }: VideoBatchItem) => record.value.plan.files[sortOrder]!;

  /** Tells the server something about an item's asset, and answers that asset. */
  async function report(item: VideoBatchItem, what: 'transferred' | 'sync') {
    await api.verify();
    const asset = readBatchAsset(await api.post(['video-assets', item.asset.id, what]), fileOf(item));
    ensure(asset?.id === item.asset.id, '素材身份不一致，原任务仍保留');
    return asset;
  }

  return {
    ...api,
    context,
    signal,
    path,
    save,
    refresh,
    refreshOpen,
    fileOf,
    report,
    transferOf: ({ id }: VideoBatchItem) => record.value.transfers?.[id],
    mark: ({ id }: VideoBatchItem, transfer: BatchItemTransfer) =>
      save({ transfers: { ...record.value.transfers, [id]: transfer } }),
  };
}

export type BatchRun = Awaited<ReturnType<typeof openBatchRun>>;
