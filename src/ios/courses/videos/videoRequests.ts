import { checkedBy } from '../../../core/currentness/checkedBy';
import { ensure } from '../../../core/ensure';
import { refusal } from '../../../core/messages/inputErrors';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import { is } from '../../../core/shape';
import { LESSON_TYPES } from '../../../courses/authoring/managedCourse';
import { operationRequests } from '../../operationRequests';
import { verifyCourseWrite } from '../../uploads/verifyCourseWrite';
import type { CoursePlace } from '../courseRecord';

export interface VideoContext extends CoursePlace {
  token: string;
}

const lesson = is.record({
  id: is.string,
  title: is.string,
  type: is.oneOf(LESSON_TYPES),
  published: is.boolean,
  contentUrl: is.optional(is.nullable(is.string)),
});

export const readCourseOutline = (reply: unknown, { courseId, communityId }: CoursePlace, sentence: string) =>
  is
    .record({
      id: is.equal(courseId),
      communityId: is.equal(communityId),
      editVersion: is.optional(is.string),
      chapters: is.list(is.record({ id: is.string, title: is.string, lessons: is.list(lesson) })),
    })
    .require(reply, refusal(sentence));

/**
 * The requests of one operation on a course's videos. Each is sent once, and `stopped` is thrown before and after
 * it when the operation is over. Paths are the segments below the community.
 */
export function videoRequests(
  context: VideoContext,
  signal: AbortSignal,
  isCurrent: () => boolean,
  stopped: string,
) {
  const holds = () => !signal.aborted && isCurrent();
  const guard = () => ensure(holds(), stopped);
  const guarded = checkedBy(guard);

  const request = operationRequests(context, signal, holds);
  const send = (segments: string[], options?: ApiRequestOptions) =>
    guarded(() => request(`/${segments.map(encodeURIComponent).join('/')}`, options));
  const community = ['communities', context.communityId];

  return {
    holds,
    guard,
    guarded,
    verify: () => guarded(() => verifyCourseWrite(context, signal, holds)),
    get: (...segments: string[]) => send([...community, ...segments]),
    post: (segments: string[], body?: object) =>
      send([...community, ...segments], { method: 'POST', ...(body && { body: JSON.stringify(body) }) }),
    /** The course as it's now. A reply about anything else is refused with the sentence. */
    course: async (sentence: string) =>
      readCourseOutline(await send(['courses', context.courseId, 'manage']), context, sentence),
  };
}

export type VideoRequests = ReturnType<typeof videoRequests>;
