import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { recordOf, recordsIn } from '../../../core/json';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { holds, requireRight } from '../../../core/session/requireRight';
import { is } from '../../../core/shape';
import type { LessonType } from '../../../courses/authoring/managedCourse';
import type { CourseWriteContext } from '../../uploads/verifyCourseWrite';
import { coursePath } from '../editor/readCourse';
import {
  type AuthorPreviewGrant,
  type PreviewedLesson,
  validateAuthorPreview,
} from './validateAuthorPreview';

/** What the editor expects the saved lesson to be. */
export interface AuthorPreviewRequest {
  communityId: string;
  /** It isn't checked: another version only makes another preview. */
  contextVersion?: string | number | null;
  editVersion: string;
  contentUrl: string;
  type: LessonType;
  /** The request for a file lesson also names whom and which course it was made for. */
  accountId?: string;
  courseId?: string;
}

/** Asks for a preview between two proofs that the right and the saved lesson are still what they were. */
export async function readCourseAuthorPreview(
  context: Required<CourseWriteContext>,
  lessonId: string,
  expected: AuthorPreviewRequest,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<AuthorPreviewGrant> {
  const { token, accountId, communityId, courseId } = context;
  const isForUs =
    expected.communityId === communityId &&
    (!('accountId' in expected) || (expected.accountId === accountId && expected.courseId === courseId));
  ensure(accountId && isForUs && expected.editVersion && expected.contentUrl, '请先保存课件，再打开作者预览');

  function check(): void {
    ensure(!signal.aborted && isCurrent(), '预览已结束，请在当前课程重新打开');
  }
  const onSessionExpired = () =>
    notifySessionExpiredFromExternal('登录已失效，请重新登录', 'AUTHOR_PREVIEW_SESSION_EXPIRED');
  const send = scopedRequest(
    { request: apiRequest, token, check, onSessionExpired, failureFirst: true },
    { signal, retryCount: 0 },
  );

  async function verify(): Promise<PreviewedLesson> {
    await requireRight(send, context, holds('course.manage'), () => new Error('当前账号不能预览这门课程'));
    const course = recordOf(await send(`${coursePath(courseId)}/manage`));
    const isSameCourse =
      course.id === courseId &&
      course.communityId === communityId &&
      course.editVersion === expected.editVersion;
    const lessons = recordsIn(course.chapters).flatMap((chapter) => recordsIn(chapter.lessons));
    return is
      .record({
        id: is.string,
        type: is.equal(expected.type),
        contentUrl: is.equal(expected.contentUrl),
        title: is.string,
        durationSeconds: is.integer(),
        published: is.boolean,
      })
      .require(
        isSameCourse && lessons.find(({ id }) => id === lessonId),
        () => new Error('课件已变化，请返回编辑页重新核对'),
      );
  }

  const lesson = await verify();
  const answer = await send(`${coursePath(courseId)}/lessons/${encodeURIComponent(lessonId)}/author-preview`);
  const grant = validateAuthorPreview(answer, courseId, lesson);
  return validateAuthorPreview(grant, courseId, await verify());
}
