import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Page, withPageParams } from '../../core/paging/pages';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import { createCourseListPages } from '../catalogue/courseListPages';
import { type AndroidMyCourse, readAndroidMyCourse } from './myCourse';

export type AndroidMyCoursesClient = ReturnType<typeof createAndroidMyCoursesClient>;

/** Reads a learner's courses, page by page. */
export function createAndroidMyCoursesClient({ isCurrent, ...session }: Required<ClientContext>) {
  function check(signal?: AbortSignal): void {
    if (!session.token || !isCurrent()) throw new UserInputError('账号或页面已变化，请重新进入');
    if (signal?.aborted) throw new UserInputError('本次加载已取消');
  }
  const read = scopedRequest({ ...session, check }, { method: 'GET', cache: 'no-store', retryCount: 0 });
  const checkPage = createCourseListPages<AndroidMyCourse>();

  return {
    async page(page: number, pageSize: number, signal?: AbortSignal): Promise<Page<AndroidMyCourse>> {
      check(signal);
      if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 100)) {
        throw new UserInputError('课程分页无效，请重新加载');
      }
      const reply = await read(withPageParams('/me/courses/page', page, pageSize), { signal });
      return checkPage(reply, page, pageSize, readAndroidMyCourse);
    },
  };
}
