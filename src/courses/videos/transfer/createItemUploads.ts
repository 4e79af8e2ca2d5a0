import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { onLeaving, whilePicking } from '../../../core/currentness/whilePicking';
import { refusalOr } from '../../../core/messages/refusalOr';
import { spendCopy } from '../../../core/pickedCopies';
import { isInForeground } from '../../../platform/foreground';
import { pickCourseFile } from '../../media/pickCourseFile';
import { NO_FINGERPRINTS } from '../batch/batchFileIntegrity';
import type { VideoBatchRecord } from '../batch/batchRecord';
import { androidBatchVideoTransferEnabled } from '../videoFlags';
import { type CourseVideoScope } from '../videoRequests';
import { type BatchVideoTransfer, OTHER_CONTENT } from './createBatchVideoTransfer';
import { createExpoBatchVideoTransfer } from './createExpoBatchVideoTransfer';
import type { TransferOutcome } from './createItemRun';
import { isUnsent, type TransferPhase } from './transferRecord';

function outcomeSentence(phase: TransferPhase): string {
  if (phase === 'ready') return '平台已确认视频处理完成';
  if (phase === 'processing') return '文件已接收，平台正在处理';
  if (phase === 'failed') return '视频处理失败，请联系管理员核对';
  return isUnsent(phase)
    ? '原任务尚未传输，可选择原视频继续'
    : '原传输结果待核对；请先查询或同步，不会自动重传';
}

function failureSentence(error: unknown): string {
  const refusal = refusalOr(error, '');
  if (refusal === NO_FINGERPRINTS) return '无法核对原视频的文件内容，已停止上传。请保留记录并联系管理员。';
  if (refusal === OTHER_CONTENT) return '所选视频与登记时的文件内容不同，请选择原视频。';
  return '未能确认本次传输；原记录已保留，请查询原任务，不要重复上传。';
}

interface UploadsHost {
  isCurrent: () => boolean;
  /** Neither the host nor one of the items is at work. */
  isIdle: () => boolean;
  onBusy: (busy: boolean) => void;
}

interface ItemUploadState {
  running: boolean;
  message: string;
  percent: number | null;
}

export interface ItemUpload {
  getSnapshot: () => ItemUploadState;
  subscribe: (listener: () => void) => () => void;
  start: () => void;
  query: () => void;
  synchronize: () => void;
  cancel: () => void;
}

type Action = (client: BatchVideoTransfer, signal: AbortSignal) => Promise<TransferOutcome | null>;

/**
 * What stands behind the controls of a batch's items. It belongs to the form and not to the rows, since a row that
 * is scrolled away isn't drawn any more, and its transfer has to go on.
 */
export function createItemUploads(context: CourseVideoScope, host: UploadsHost) {
  const uploads = new Map<string, ItemUpload>();
  const running = createLatestRequest();
  const isCurrent = () => host.isCurrent() && isInForeground();

  function createItemUpload(openClient: () => BatchVideoTransfer): ItemUpload {
    const idle = { running: false, percent: null };
    const { getSnapshot, subscribe, change } = createViewState<ItemUploadState>({ ...idle, message: '' });

    async function run(action: Action): Promise<void> {
      if (!isCurrent() || !host.isIdle()) return;
      const signal = running.begin();
      change({ running: true, message: '' });
      host.onBusy(true);
      try {
        const outcome = await action(openClient(), signal);
        if (outcome && isCurrent() && !signal.aborted) change({ message: outcomeSentence(outcome.phase) });
      } catch (error) {
        if (isCurrent()) change({ message: failureSentence(error) });
      }
      change(idle);
      host.onBusy(false);
    }

    function showProgress(percent: number): void {
      if (percent !== getSnapshot().percent) change({ percent });
    }

    return {
      getSnapshot,
      subscribe,
      start: () =>
        void run(async (client, signal) => {
          const file = await whilePicking(() => pickCourseFile('video'));
          if (!file) return null;
          return spendCopy(file, async () => (isCurrent() ? client.start(file, signal, showProgress) : null));
        }),
      query: () => void run((client, signal) => client.query(signal)),
      synchronize: () => void run((client, signal) => client.synchronize(signal)),
      cancel: running.abort,
    };
  }

  return {
    /** Null until the batch is registered. */
    of(this: void, record: VideoBatchRecord, index: number): ItemUpload | null {
      if (!androidBatchVideoTransferEnabled || record.phase !== 'registered') return null;
      const { receipt, body } = record;
      const [item, file] = [receipt.items[index], body.files[index]];
      if (!item || !file) return null;
      // Only this item: each press checks the whole receipt again, and 200 items would hold up the screen.
      const own = { ...receipt, items: [item] };
      const upload =
        uploads.get(item.id) ??
        createItemUpload(() =>
          createExpoBatchVideoTransfer(context, own, item.id, file, isCurrent, true, body.idempotencyKey),
        );
      uploads.set(item.id, upload);
      return upload;
    },

    open(): () => void {
      const stopFollowing = onLeaving(running.abort);
      return () => {
        stopFollowing();
        running.abort();
      };
    },
  };
}
