/*
 * Builds the two render functions with which a course's route stack draws its directory and a
 * lesson. Account, token and navigation come from the shell once and are closed over, while the
 * ids arrive with each call. The directory takes two more render functions, through which the
 * claim and the member's own review are placed inside the course page without that page importing
 * them. Screens are named by string and get their props through `given`, so `LoadedScreen` can
 * fetch the code when it is needed.
 */
import { type ReactNode, Suspense } from 'react';

import type { CourseRouteStackProps } from '../../courses/stack/AndroidCourseRouteStack';
import { LoadedScreen } from './LoadedScreen';
import type { Shell } from './screenArguments';

/** The two pages of a course, and what other areas put into them. */
export function coursePages(shell: Shell): Pick<CourseRouteStackProps, 'renderDirectory' | 'renderLesson'> {
  const { accountId, token, navigate } = shell;
  return {
    renderDirectory: (courseId) => (
      <LoadedScreen
        name="CourseDetailScreen"
        given={{
          accountId,
          token,
          courseId,
          navigate,
          // The key ties the claim to one course: another course mounts it afresh, so no state of
          // the previous claim is carried over.
          renderAcquisition: (course, onGranted) => (
            <Part key={course.id}>
              <LoadedScreen
                name="AndroidFreeCourseClaim"
                given={{
                  accountId,
                  token,
                  course,
                  onGranted,
                  onRecharge: () => navigate('diamonds'),
                  onOrders: (orderId) => navigate('orders', orderId),
                }}
              />
            </Part>
          ),
          renderOwnReview: (onUpdated) => (
            <Part>
              <LoadedScreen
                name="AndroidCourseReviewEntry"
                given={{
                  accountId,
                  token,
                  courseId,
                  readOwnEnabled: false,
                  allowSubmit: false,
                  onUpdated,
                }}
              />
            </Part>
          ),
        }}
      />
    ),
    renderLesson: (courseId, lessonId) => (
      <LoadedScreen name="CourseLessonScreen" given={{ accountId, token, courseId, lessonId, navigate }} />
    ),
  };
}

/** The page around it stays on show while its code is on the way. */
const Part = ({ children }: { children: ReactNode }) => <Suspense fallback={null}>{children}</Suspense>;
