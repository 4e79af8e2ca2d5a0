/*
 * Accepts a reply about a lesson's video only if course, lesson, provider and any expected video
 * id agree, and answers its `upload` part.
 */
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';
import type { CourseWriteContext } from './verifyCourseWrite';

/**
 * A context without a course never matches, since the id must be a string and no string equals
 * undefined. Without a `videoId`, any id of letters, digits, underscores and hyphens passes.
 */
const vodUpload = (courseId: string | undefined, lessonId: string, videoId?: string) =>
  is.record({
    courseId: is.string.where((id) => id === courseId),
    lessonId: is.equal(lessonId),
    provider: is.equal('aliyun'),
    videoId: is.matching(/^[\w-]+$/).where((id) => !videoId || id === videoId),
    status: is.oneOf(['uploading', 'processing', 'ready', 'failed']),
    providerStatus: is.readBy(textOf).where((status) => status !== 'DevelopmentMockUpload'),
  });

/** The video service's task for one lesson's video. */
export type VodUpload = Checked<typeof vodUpload>;

export function verifyVodResponse(
  answer: unknown,
  { courseId }: CourseWriteContext,
  lessonId: string,
  expectedVideoId?: string,
): VodUpload {
  return is
    .record({ upload: vodUpload(courseId, lessonId, expectedVideoId) })
    .require(answer, () => new Error('视频任务与当前课程不匹配或不是实际 VOD 任务')).upload;
}
