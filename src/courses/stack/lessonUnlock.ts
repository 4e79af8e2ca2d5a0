import type { ApiRequest } from '../../core/request/apiClient';
import { readOwnedCourseEntitlement } from '../entitlement/ownedEntitlement';

export const lessonLockedMessage = '当前课节需要有效课程权益，请核对课程详情';

export interface LessonUnlockPorts {
  token: string;
  courseId: string;
  request: ApiRequest;
  openLesson: (lessonId: string) => void;
  say: (message: string) => void;
}

/** Brings a learner back to the lesson that was locked, once the course is theirs. */
export function createLessonUnlock({ token, courseId, request, openLesson, say }: LessonUnlockPorts) {
  let wanted: string | null = null;

  async function isHeld(): Promise<boolean> {
    try {
      const courses = await request('/me/courses', { cache: 'no-store' }, token);
      return readOwnedCourseEntitlement(courses, courseId) !== null;
    } catch {
      return false;
    }
  }

  return {
    want(lessonId: string): void {
      wanted = lessonId;
    },
    /** The learner has gone elsewhere. */
    forget(): void {
      wanted = null;
    },
    /** To be called when the course may have become theirs. Never fails. */
    async confirm(): Promise<void> {
      const lessonId = wanted;
      if (lessonId === null) return;
      const held = await isHeld();
      if (wanted !== lessonId) return;
      if (held) openLesson(lessonId);
      else say(lessonLockedMessage);
    },
  };
}
