import { ensure } from '../../core/ensure';
import { isBareHttps } from '../../core/url';
import { putWithin } from './putWithin';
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
  ensure(isBareHttps(url), '上传地址不安全，已停止传输');

  const status = await putWithin(TIME_LIMIT_MS, { uri, url, headers }, signal, onProgress);
  ensure(status !== 'CLIENT_TIMEOUT', '传输超时，请查询原任务状态');
  ensure(status !== 'CLIENT_ABORTED', '传输已中止，原任务可继续查询');
  activeUpload(signal);
  if (status < 200 || status > 299) throw new Error('文件传输未确认，请查询原任务状态');
}
