import type { CourseDetailProps } from '../../courses/detail/CourseDetailScreen';
import type { CourseLessonProps } from '../../courses/lesson/CourseLessonScreen';
import type { AcquisitionProps } from '../../courses/purchase/acquisitionProps';
import type { User } from '../../navigation/user';

/** What components of the table are given that no route names. */
export interface PartArguments {
  AuthScreen: {
    initialMessage: string;
    onAuthenticated: (signedIn: { accessToken: string; user: User }) => void;
  };
  CourseDetailScreen: CourseDetailProps;
  CourseLessonScreen: CourseLessonProps;
  AndroidFreeCourseClaim: Required<AcquisitionProps>;
  AndroidCourseReviewEntry: {
    accountId: string;
    token: string;
    courseId: string;
    readOwnEnabled: boolean;
    allowSubmit: boolean;
    onUpdated: () => void;
  };
}
