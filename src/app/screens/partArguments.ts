import type { CourseRecord } from '../../courses/course';
import type { CourseDetailProps } from '../../courses/detail/CourseDetailScreen';
import type { CourseLessonProps } from '../../courses/lesson/CourseLessonScreen';
import type { User } from '../../navigation/user';

/** What components of the table are given that no route names. */
export interface PartArguments {
  AuthScreen: {
    initialMessage: string;
    onAuthenticated: (signedIn: { accessToken: string; user: User }) => void;
  };
  CourseDetailScreen: CourseDetailProps;
  CourseLessonScreen: CourseLessonProps;
  AndroidFreeCourseClaim: {
    accountId: string;
    token: string;
    course: CourseRecord;
    onGranted: () => Promise<void>;
    onRecharge: () => void;
    /** Without an id, the list of all orders. */
    onOrders: (orderId?: string) => void;
  };
  AndroidCourseReviewEntry: {
    accountId: string;
    token: string;
    courseId: string;
    readOwnEnabled: boolean;
    allowSubmit: boolean;
    onUpdated: () => void;
  };
}
