import { isDateTime } from '../../../../core/dateTime';
import { ensure } from '../../../../core/ensure';
import { onlySavedLesson } from '../../../../courses/authoring/managedCourse';
import { takesVideo } from '../../../../courses/videos/videoLessons';
import { putCourseFile } from '../../../uploads/putCourseFile';
import { isUnchanged } from '../../media/preparedVideoFiles';
import type { BatchAsset, VideoBatchItem } from '../batch/readVideoBatch';
import { vodPutAuthorization } from '../vodPutAuthorization';
import type { BatchRun } from './openBatchRun';
import { readItemGrant } from './readItemGrant';

interface Sending {
  /** The member has asked for this very file to be sent again. */
  mayRepeat: boolean;
  /** Where the file was picked again. */
  uri: string | undefined;
  onProgress: (percent: number) => void;
}

const LESSON_CHANGED = '目标课时或权限状态已变化，原上传已停止';

const isTakenOver = ({ status }: BatchAsset) => status === 'processing' || status === 'ready';
const hasArrived = (asset: BatchAsset) => isTakenOver(asset) || Boolean(asset.uploadedAt);

/** Takes one item as far as it can go. Each step is written down before the next begins. */
export async function sendBatchItem(
  run: BatchRun,
  item: VideoBatchItem,
  { mayRepeat, uri, onProgress }: Sending,
) {
  if (hasArrived(item.asset)) return;
  ensure(
    item.asset.status === 'intent_prepared' || item.asset.status === 'uploading',
    '原素材正在准备、结果待确认或处理失败，请先核验原任务',
  );
  const earlier = run.transferOf(item);
  if (earlier?.phase === 'sent' || earlier?.phase === 'notified') return notify(run, item, earlier.videoId);
  const isUnclear = earlier?.phase === 'sending';
  ensure(!isUnclear || mayRepeat, '原文件传输结果未确认，请先核验；确需重传时只重传原文件');

  const file = { ...run.fileOf(item), ...(uri && { uri }) };
  const lesson = onlySavedLesson(await run.course(LESSON_CHANGED), file.lessonId);
  ensure(lesson && takesVideo(lesson), LESSON_CHANGED);
  ensure(await isUnchanged(file, run.holds), '原文件已变化，未创建上传或重传');

  if (!isUnclear) await run.mark(item, { ...earlier, phase: 'starting' });
  await run.verify();
  const reply = await run.post([...run.path, 'items', item.id, 'upload']);
  const expected = { file, assetId: item.asset.id, videoId: earlier?.videoId };
  const { videoId, status, credentials } = readItemGrant(reply, run.context, expected);
  if (status !== 'uploading') {
    await run.refresh();
    return;
  }
  ensure(credentials, '原上传授权未就绪，请先查询');
  const { url, headers } = await vodPutAuthorization(credentials, file.mimeType);

  const { asset } = (await run.refreshOpen())[item.sortOrder]!;
  if (hasArrived(asset)) return;
  ensure(asset.status === 'uploading', '原素材状态已变化，请先核验后继续');
  await run.mark(item, { phase: 'sending', videoId });
  onProgress(0);
  await putCourseFile(file, url, headers, run.signal, (percent) => run.holds() && onProgress(percent));
  await run.mark(item, { phase: 'sent', videoId });
  await notify(run, item, videoId);
}

async function notify(run: BatchRun, item: VideoBatchItem, videoId: string): Promise<void> {
  const asset = await run.report(item, 'transferred');
  ensure(isTakenOver(asset) || isDateTime(asset.uploadedAt), '文件已发送，服务端尚未确认，请继续查询原任务');
  await run.mark(item, { phase: 'notified', videoId });
}
