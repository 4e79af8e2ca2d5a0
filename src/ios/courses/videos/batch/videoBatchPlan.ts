import { areDistinct } from '../../../../core/areDistinct';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { shutFlag } from '../../../../core/release/shutFlag';
import { isFilledText } from '../../../../core/text';
import { onlySavedLesson } from '../../../../courses/authoring/managedCourse';
import { validateMediaPreparation } from '../../media/mediaPreparationStorage';
import type { PreparedVideoFile } from '../../media/preparedVideoFiles';
import { fetchVideoBinding } from '../binding/readVideoBinding';
import { type CourseOutline, isEmptyVideo } from '../targetLessons';
import { type VideoContext, videoRequests } from '../videoRequests';

/** With this on, batches can be registered and sent. Stored ones can be looked at without it. */
export const courseVideoBatchCasEnabled = shutFlag('courseVideoBatchCasEnabled');

export interface PlanFile extends PreparedVideoFile {
  lessonId: string;
}

/** Files and their lessons, in the order of the batch's items. */
export interface VideoBatchPlan {
  courseVersion: string;
  files: PlanFile[];
}

/** The server refuses a batch if the lesson's binding is no longer the one that the member confirmed. */
export interface BatchTargetGuard {
  lessonId: string;
  expectedBindingRevision: string;
}

export function videoBatchPlan(
  course: CourseOutline,
  prepared: readonly PreparedVideoFile[],
  lessonIds: readonly (string | undefined)[],
): VideoBatchPlan {
  const { editVersion: courseVersion, chapters } = course;
  ensure(isFilledText(courseVersion), '课程版本无法确认，请重新读取');
  const { files } = validateMediaPreparation(
    { courseVersion, chapterId: chapters[0]?.id, files: prepared, selectedAsset: null },
    { editVersion: courseVersion, chapters },
  );
  ensure(
    files.length > 0 && lessonIds.length === files.length && areDistinct(lessonIds),
    '请为每个视频选择不同的已保存空视频课时',
  );
  return {
    courseVersion,
    files: files.map((file, index) => {
      const lessonId = lessonIds[index];
      const lesson = isUuidText(lessonId) && onlySavedLesson(course, lessonId);
      ensure(lesson && isEmptyVideo(lesson), '目标课时不是已保存的未发布空视频课时，请重新核对');
      return { ...file, lessonId: lesson.id };
    }),
  };
}

/** Plans the same files and lessons for the course as it's now. */
export const planAgain = (course: CourseOutline, { files }: VideoBatchPlan) =>
  videoBatchPlan(
    course,
    files,
    files.map(({ lessonId }) => lessonId),
  );

export async function readBatchTargetGuards(
  context: VideoContext,
  plan: VideoBatchPlan,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<BatchTargetGuard[]> {
  const api = videoRequests(
    context,
    signal,
    () => isCurrent() && courseVideoBatchCasEnabled(),
    '批次目标核对已停止',
  );
  ensure(api.holds(), '批次登记暂未开放，原准备记录仍保留');
  await api.verify();
  const guards: BatchTargetGuard[] = [];
  for (const { lessonId } of plan.files) {
    const { bindingRevision } = await fetchVideoBinding(api, context, lessonId);
    guards.push({ lessonId, expectedBindingRevision: bindingRevision });
  }
  return guards;
}
