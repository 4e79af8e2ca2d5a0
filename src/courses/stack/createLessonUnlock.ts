/*
 * Remembers which lesson was locked, sends the learner to the course page and returns to the
 * lesson when the server confirms the entitlement. `unlockLesson` sets `wanted`,
 * `entitlementConfirmed` acts on it, and `forget` calls the return off.
 */
import { createViewState } from '../../core/createViewState';
import type { ApiRequest } from '../../core/request/apiClient';
import type { Navigate } from '../../navigation/routes';
import { readOwnedCourseEntitlement } from '../entitlement/ownedEntitlement';

export const lessonLockedMessage = '当前课节需要有效课程权益，请核对课程详情';

export interface LessonUnlockPorts {
  token: string;
  courseId: string;
  request: ApiRequest;
  navigate: Navigate;
}

/** Leads a learner from a locked lesson to the course page, and back once the course is theirs. */
export function createLessonUnlock({ token, courseId, request, navigate }: LessonUnlockPorts) {
  const { getSnapshot, subscribe, change } = createViewState({ unlockMessage: '' });
  let wanted: string | null = null;
  const backToDirectory = () => navigate('courseDetail', courseId);

  async function isHeld(): Promise<boolean> {
    try {
      const courses = await request('/me/courses', { cache: 'no-store' }, token);
      return readOwnedCourseEntitlement(courses, courseId) !== null;
    } catch {
      // A failed request counts as not held, so the learner sees the locked message and can try
      // again.
      return false;
    }
  }

  return {
    getSnapshot,
    subscribe,
    backToDirectory,
    unlockLesson(lessonId: string): void {
      wanted = lessonId;
      backToDirectory();
    },
    /** Never fails. */
    async entitlementConfirmed(): Promise<void> {
      const lessonId = wanted;
      if (lessonId === null) return;
      const held = await isHeld();
      // During the request the learner may have left or chosen another lesson; this answer then
      // neither navigates nor shows a message. After a refusal `wanted` stays set, so a later
      // confirmation checks again.
      if (wanted !== lessonId) return;
      if (held) navigate('courseLesson', `${courseId}|${lessonId}`);
      else change({ unlockMessage: lessonLockedMessage });
    },
    /** The learner has gone elsewhere. */
    forget(): void {
      wanted = null;
      change({ unlockMessage: '' });
    },
  };
}
