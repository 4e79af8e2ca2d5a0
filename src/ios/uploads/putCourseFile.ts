import { startTimeLimit } from '../../core/request/timeLimit';
import { isBareHttps } from '../../core/url';
import { systemClock } from '../../platform/clock';
import { uploads } from '../../platform/uploads';
import { activeUpload } from './uploadErrors';

const TIME_LIMIT_MS = 30 * 60_000;

/** Sends the whole file in one PUT, and never again by itself: after a failure only the server knows what arrived. */
export async function putCourseFile(
  { uri }: { uri: string },
  url: string,
  headers: Record<string, string>,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<void> {
  activeUpload(signal);
  if (!isBareHttps(url)) throw new Error('上传地址不安全，已停止传输');

  const upload = uploads.start({
    uri,
    url,
    method: 'PUT',
    headers,
    onProgress(sent, total) {
      if (!signal.aborted && total > 0)
        onProgress(Math.max(0, Math.min(100, Math.floor((sent * 100) / total))));
    },
  });
  const limit = startTimeLimit(systemClock, TIME_LIMIT_MS, signal);
  limit.signal.addEventListener('abort', () => void upload.cancel().catch(() => {}));
  const { status } = await limit
    .within(() => upload.done)
    .catch((error: unknown) => {
      if (!limit.endedBy()) throw error;
      throw new Error(
        limit.endedBy() === 'CLIENT_TIMEOUT' ? '传输超时，请查询原任务状态' : '传输已中止，原任务可继续查询',
      );
    })
    .finally(limit.release);
  activeUpload(signal);
  if (status < 200 || status > 299) throw new Error('文件传输未确认，请查询原任务状态');
}
