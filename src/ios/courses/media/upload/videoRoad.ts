import { apiRequest } from '../../../../core/api';
import { recordOf } from '../../../../core/json';
import { isAnswered } from '../../../../core/request/apiError';
import { untilNoticed } from '../../../../courses/media/untilNoticed';
import type { BeforeSending } from '../../../uploads/courseAssets';
import type { InspectedCourseFile } from '../../../uploads/inspectCourseFile';
import { putCourseFile } from '../../../uploads/putCourseFile';
import { activeUpload } from '../../../uploads/uploadErrors';
import { verifyCourseWrite } from '../../../uploads/verifyCourseWrite';
import { verifyVodResponse } from '../../../uploads/verifyVodResponse';
import { vodCredentials, vodPutAuthorization } from '../../videos/vodPutAuthorization';
import type { IOSCourseUploadRecord } from './uploadRecord';
import type { UploadRun } from './uploadRun';

const FAILED = '原视频处理失败，请在媒体管理中核查原任务；未自动重新上传';
const BEFORE_SENDING = {
  failed: FAILED,
  processing: '原视频任务处理中，请稍后查询',
  uploading: '原上传授权尚未确认，请查询原任务后再继续',
};
const AFTER_QUERY = {
  failed: FAILED,
  processing: '视频已上传，仍在审核或处理中；请稍后查询原任务',
  uploading: '原任务尚未确认文件上传。离页中断后请在媒体管理中核查，不会重复创建任务',
};

/** Syncs the video with this id, or else asks for the task under the record's key, which makes it only once. */
async function askForTask(
  run: UploadRun,
  held: IOSCourseUploadRecord,
  syncedId?: string,
  beforeSending?: BeforeSending,
) {
  const { context, lessonId, signal } = run;
  const { key, fileName, mimeType, byteSize } = held;
  const uploads = `/course-lessons/${encodeURIComponent(lessonId)}/vod/uploads`;
  await verifyCourseWrite(context, signal);
  run.check();
  await beforeSending?.();
  const answer = await apiRequest(
    syncedId ? `${uploads}/${encodeURIComponent(syncedId)}/sync` : uploads,
    {
      method: 'POST',
      headers: { 'x-idempotency-key': key },
      body: syncedId ? undefined : JSON.stringify({ fileName, mimeType, byteSize }),
      signal,
      retryCount: 0,
    },
    context.token,
  );
  activeUpload(signal);
  const { videoId, status } = verifyVodResponse(answer, context, lessonId, held.videoId);
  const record = await run.remember({ ...held, videoId });
  if (status === 'ready') await run.accept(record, `vod://${videoId}`);
  return { record, status, credentials: vodCredentials.read(recordOf(answer).credentials) };
}

export async function queryVideo(
  run: UploadRun,
  record: IOSCourseUploadRecord,
  wasJustSent: boolean,
): Promise<void> {
  const ask = () => askForTask(run, record, record.videoId);
  const { status } = await (wasJustSent ? untilNoticed(ask, run.signal) : ask());
  if (status !== 'ready') run.show({ status, message: AFTER_QUERY[status] });
}

/** Answers the record when the file was sent, and null when the task takes none. */
export async function sendVideo(
  run: UploadRun,
  held: IOSCourseUploadRecord,
  file: InspectedCourseFile,
  beforeSending?: BeforeSending,
) {
  // The file may have arrived the last time, and nobody has asked since. For one that hasn't, this may be refused.
  const synced =
    held.videoId &&
    (await askForTask(run, held, held.videoId).catch((failure: unknown) => {
      if (isAnswered(failure)) return null;
      throw failure;
    }));
  const { record, status, credentials } =
    synced && synced.status !== 'uploading' ? synced : await askForTask(run, held, undefined, beforeSending);
  if (status !== 'uploading' || !credentials) {
    if (status !== 'ready') run.show({ status, message: BEFORE_SENDING[status] });
    return null;
  }
  const { url, headers } = await vodPutAuthorization(credentials, file.mimeType);
  run.show({ status: 'uploading' });
  await putCourseFile(file, url, headers, run.signal, run.onProgress);
  return record;
}
