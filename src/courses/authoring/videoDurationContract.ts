import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { androidBusinessEntryReleaseConfig } from '../../core/release/flags';
import { formatAndroidVideoDuration } from '../videoDuration';
import type { LessonDraft } from './courseContentDraft';
import { type ManagedCourse, onlySavedLesson } from './managedCourse';

/** With this on, the server finds out how long a video is. */
export const androidServerVideoDurationContractEnabled = androidBusinessEntryReleaseConfig.videoDuration;

export const androidVideoDurationContractUnavailable =
  '视频时长服务尚未就绪，暂不能保存或发布含视频的课程；当前输入仍保留，请稍后重试';

/** Refuses a course or a draft with a video in it, while the server can't tell a video's length. */
export function assertAndroidVideoDurationContract(
  { chapters }: { chapters: readonly { lessons: readonly { type: string }[] }[] },
  enabled = androidServerVideoDurationContractEnabled,
): void {
  if (enabled !== true && chapters.some(({ lessons }) => lessons.some(({ type }) => type === 'video'))) {
    throw new NonpaymentInputError(androidVideoDurationContractUnavailable);
  }
}

/** The length that the server has found, for as long as the form still holds the video that was saved. */
export function savedAndroidVideoDuration(
  lesson: Pick<LessonDraft, 'id' | 'type' | 'contentUrl'>,
  baseline: ManagedCourse | null | undefined,
  enabled = true,
): string {
  const saved =
    baseline && lesson.type === 'video' && lesson.contentUrl ? onlySavedLesson(baseline, lesson.id) : null;
  const isSameVideo = saved?.type === 'video' && saved.contentUrl === lesson.contentUrl;
  return formatAndroidVideoDuration(saved?.durationSeconds, isSameVideo, enabled);
}
