import { inspectFile } from '../../core/inspectFile';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { startTimeLimit } from '../../core/request/timeLimit';
import { verifyCourseUploadUrl } from '../../core/uploadUrl';
import { systemClock } from '../../platform/clock';
import { untilRestart } from '../../platform/untilRestart';
import { uploads } from '../../platform/uploads';
import type { CourseFileInfo } from './courseFileRules';

/** Where one transfer goes. The headers are sent as they are, so the caller checks them. */
export interface UploadLease {
  url: string;
  headers: Record<string, string>;
}

const TIME_LIMIT_MS = 30 * 60_000;

/** The transfers of this run of the app, by the authority that each one's caller keeps in its journal. */
const transfers = untilRestart(new Map<string, { stopped: boolean }>());

/** Whether the transfer was seen to end. Of one from before the app's start nothing is known, so it's false. */
export const courseTransferStopped = (authority: string): boolean =>
  transfers.get(authority)?.stopped === true;

/** Passes a transfer's progress on, kept between 0 and 100, for as long as it's wanted. */
export const progressWhile =
  (isWanted: () => boolean, onProgress: (percent: number) => void) => (percent: number) => {
    if (isWanted() && Number.isFinite(percent)) onProgress(Math.min(100, Math.max(0, percent)));
  };

/** Sends the whole file in one PUT and never again by itself. */
export async function transferCourseFile(
  file: CourseFileInfo,
  lease: UploadLease,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
  authority?: string,
): Promise<void> {
  try {
    await checkBeforeSending(file, lease, signal, authority);
    // Reading a large file takes long enough for both to have changed.
    checkNotCancelled(signal);
    checkNotRunning(authority);
  } catch (refusal) {
    // Nothing has left the phone. Unless that is noted, the caller's journal would wait for this transfer for good.
    if (authority && !transfers.has(authority)) transfers.set(authority, { stopped: true });
    throw refusal;
  }

  const upload = uploads.start({
    uri: file.uri,
    url: lease.url,
    method: 'PUT',
    headers: lease.headers,
    onProgress(sent, total) {
      if (!signal.aborted && total > 0) onProgress(Math.floor((sent * 100) / total));
    },
  });
  const transfer = { stopped: false };
  if (authority) transfers.set(authority, transfer);
  const markStopped = () => {
    transfer.stopped = true;
  };
  const ended = upload.done.finally(markStopped);

  const limit = startTimeLimit(systemClock, TIME_LIMIT_MS, signal);
  // After a cancel that failed, bytes may still be leaving. Only the upload's own end then counts.
  limit.signal.addEventListener('abort', () => void upload.cancel().then(markStopped, () => {}));
  const { status } = await limit
    .within(() => ended)
    .catch((error: unknown) => {
      if (!limit.endedBy()) throw error;
      throw new NonpaymentInputError(
        limit.endedBy() === 'CLIENT_TIMEOUT' ? '上传超时，请查询原任务' : '上传已取消，请保留并查询原任务',
      );
    })
    .finally(limit.release);
  if (signal.aborted || status < 200 || status > 299) {
    throw new NonpaymentInputError('文件传输尚未确认，请查询原任务');
  }
}

async function checkBeforeSending(
  file: CourseFileInfo,
  lease: UploadLease,
  signal: AbortSignal,
  authority: string | undefined,
): Promise<void> {
  checkNotCancelled(signal);
  verifyCourseUploadUrl(lease.url);
  checkNotRunning(authority);
  const found = await inspectFile(file.uri);
  if (!found || found.byteSize !== file.byteSize || found.fingerprint !== file.fingerprint) {
    throw new NonpaymentInputError('本地文件已变化，请重新选择原文件');
  }
}

function checkNotCancelled(signal: AbortSignal): void {
  if (signal.aborted) throw new NonpaymentInputError('上传已取消，请查询原任务');
}

function checkNotRunning(authority: string | undefined): void {
  if (authority && transfers.get(authority)?.stopped === false) {
    throw new NonpaymentInputError('原传输仍在处理中，不能重复上传');
  }
}
