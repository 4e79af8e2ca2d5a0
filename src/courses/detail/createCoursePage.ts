import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../core/request/apiClient';
import { readOptionalAndroidCourseProgress } from '../../core/request/courseProgress';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { type CourseRecord, readCourse } from '../course';

export interface CoursePagePorts {
  token: string;
  courseId: string;
  request: ApiRequest;
}

export interface CoursePageState {
  /** The course is absent while it's being read, so that whatever was drawn for it begins anew. */
  course: CourseRecord | null;
  /** The learner's progress records; null where there is no progress to show. */
  progress: readonly unknown[] | null;
  progressError: string;
  error: string;
  /** The revision rises with each read. */
  revision: number;
}

/** One course on the screen of one session. It's read anew each time the member comes back to the app. */
export function createCoursePage({ token, courseId, request }: CoursePagePorts) {
  const nothing = { course: null, progress: null, progressError: '', error: '' };
  const { getSnapshot, subscribe, change } = createViewState<CoursePageState>({ ...nothing, revision: 0 });
  let isOpen = false;
  const reading = createLatestRequest();

  function clear(): void {
    reading.abort();
    change({ ...nothing, revision: getSnapshot().revision + 1 });
  }

  async function reload(): Promise<void> {
    if (isOpen) clear();
    await refresh();
  }

  /** What is drawn for the course stays meanwhile. Never fails: the page tells what went wrong. */
  async function refresh(): Promise<void> {
    if (!isOpen) return;
    const signal = reading.begin();
    const read = (path: string) => request(path, { signal, cache: 'no-store' }, token);
    try {
      const [reply, learnt] = await Promise.all([
        read(`/courses/${courseId}`),
        readProgress(read(`/courses/${courseId}/progress`)),
      ]);
      const course = readCourse(reply, courseId);
      if (!signal.aborted) change({ course, ...learnt, error: '' });
    } catch (error) {
      if (!signal.aborted) change({ error: mobileErrorMessage(error, '课程目录读取失败') });
    }
  }

  return {
    getSnapshot,
    subscribe,
    reload,
    refresh,
    /** Reads the course and stays with it until the returned function is called. */
    open(): () => void {
      isOpen = true;
      const stop = appLifecycle.onState((next) => {
        if (next === 'active') void reload();
        else clear();
      });
      if (isInForeground()) void reload();
      return () => {
        isOpen = false;
        stop();
        reading.abort();
      };
    },
  };
}

/** A course can be studied without its progress. */
async function readProgress(
  pending: Promise<unknown>,
): Promise<Pick<CoursePageState, 'progress' | 'progressError'>> {
  try {
    return { progress: await readOptionalAndroidCourseProgress(pending), progressError: '' };
  } catch (error) {
    return { progress: null, progressError: mobileErrorMessage(error, '学习进度读取失败') };
  }
}
