import { nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { hexUnits } from '../../../core/journal/keySpellings';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { ClientContext } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type CourseFileInfo, verifyCourseFile } from '../../media/courseFileRules';
import { secureApiUrl, type VideoBatchContext } from '../batch/batchContext';
import { isItemOf, type VideoBatchFile } from '../batch/batchRecord';
import { type CourseVideoBatch, readCourseVideoBatch } from '../tasks/videoBatch';
import { videoRequests } from '../videoRequests';
import { createItemRun, type ItemRun, transferJournal, type TransferOutcome } from './createItemRun';
import { type SendingPorts, sendItem } from './sendItem';
import { selectedRecord, unverifiableTransfer } from './transferRecord';

export const OTHER_CONTENT = '所选文件与登记时的原始指纹不匹配，不能开始上传';

export interface BatchTransferPorts extends SendingPorts, Omit<ClientContext, 'token' | 'isCurrent'> {
  enabled: boolean;
  store: TextStorage;
  /** That of the file which was registered, if this phone still knows it. */
  expectedFingerprint: () => Promise<string | null>;
}

export const isSameVideo = (one: Omit<VideoBatchFile, 'lessonId'>, other: VideoBatchFile): boolean =>
  one.fileName === other.fileName && one.mimeType === other.mimeType && one.byteSize === other.byteSize;

/** Sends one video of a registered batch. What may have been sent once is never sent again. */
export function createBatchVideoTransfer(
  context: VideoBatchContext,
  receipt: CourseVideoBatch,
  itemId: string,
  registered: VideoBatchFile,
  ports: BatchTransferPorts,
) {
  const { accountId, token, communityId, courseId } = context;
  const apiUrl = secureApiUrl(context);
  const { id: batchId, items } = readCourseVideoBatch(receipt, courseId);
  nativeEntityId(itemId);
  const found = items.find(({ id }) => id === itemId);
  if (!apiUrl || !found || !isItemOf(registered, found)) throw unverifiableTransfer();

  const item = { ...registered, accountId, communityId, courseId, batchId, itemId, assetId: found.asset.id };
  const batchKey = ['batch-transfer.v1', hexUnits(apiUrl, 1), accountId, communityId, courseId, batchId].join(
    '.',
  );
  const storageKey = `${batchKey}.${itemId}`;
  const requests = videoRequests(
    { ...ports, token },
    { gone: '账号或课程已变化，原上传记录已保留', shut: !ports.enabled && '批次视频传输尚未开放' },
  );
  const setting = { item, requests, storage: ports.store, storageKey };

  /** One operation for the whole batch, whichever item it concerns. */
  async function alone(signal: AbortSignal, operation: (run: ItemRun) => Promise<TransferOutcome>) {
    requests.check(signal);
    const busy = refusal('此批次已有操作进行中，请勿重复提交');
    const lock = { space: 'video batch transfer', key: batchKey };
    return exclusive(lock, busy, () => operation(createItemRun(setting, signal)));
  }

  return {
    storageKey,
    restore: () => transferJournal(setting).read(),
    query: (signal: AbortSignal) => alone(signal, (run) => run.recompute()),
    synchronize: (signal: AbortSignal) => alone(signal, (run) => run.synchronize()),
    start: (file: CourseFileInfo, signal: AbortSignal, onProgress: (percent: number) => void) =>
      alone(signal, async (run) => {
        verifyCourseFile(file, 'video');
        if (!isSameVideo(file, registered)) {
          throw new NonpaymentInputError('请选择与原任务名称、类型、大小一致的视频');
        }
        const stored = await run.journal.read();
        const expected = stored?.fingerprint ?? (await ports.expectedFingerprint());
        run.check();
        if (file.fingerprint !== expected) throw new NonpaymentInputError(OTHER_CONTENT);
        const record = stored ?? (await run.journal.write(selectedRecord(item, file.fingerprint)));
        return sendItem(run, record, { ports, token, batchKey, file, signal, onProgress });
      }),
  };
}

export type BatchVideoTransfer = ReturnType<typeof createBatchVideoTransfer>;
