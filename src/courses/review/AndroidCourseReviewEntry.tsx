import { apiRequest } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { AndroidCourseReviewPanel } from './AndroidCourseReviewPanel';
import { createCourseOwnReviewClient } from './createCourseOwnReviewClient';

export interface CourseReviewEntryProps {
  accountId: string;
  token: string;
  courseId: string;
  readOwnEnabled?: boolean;
  allowSubmit?: boolean;
  onUpdated?: () => void | Promise<void>;
}

/** The learner's own review on a course page. With both switches off it's a pad for a draft. */
export function AndroidCourseReviewEntry(props: CourseReviewEntryProps) {
  const { accountId, token, courseId, readOwnEnabled = false, allowSubmit = false, onUpdated } = props;
  const identity = { accountId, token, courseId, readOwnEnabled, allowSubmit };
  // What is being typed must survive a look into another app.
  const lease = useLease(Object.values(identity), { followsForeground: false });
  const client = useScoped([lease], () =>
    createCourseOwnReviewClient({
      ...identity,
      storage: securePostDraftStorage,
      request: apiRequest,
      isCurrent: lease.isCurrent,
    }),
  );
  return <AndroidCourseReviewPanel client={client} onUpdated={onUpdated} />;
}
