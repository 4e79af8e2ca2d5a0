import { useEffect } from 'react';

import { createViewState } from '../../../core/createViewState';
import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { createCourseReviewPanel, initialCourseReviewState } from './createCourseReviewPanel';

export interface CourseRefundReviewer {
  accountId: string;
  token: string;
  communityId: string;
  readEnabled: boolean;
  writeEnabled: boolean;
  isCurrent?: () => boolean;
}

/** What was read and typed outlives a trip to the background; the client and its running action don't. */
export function useCourseRefundReviews(reviewer: CourseRefundReviewer) {
  const latest = useLatest(reviewer);
  const lease = useLease([]);
  const view = useScoped([], () => createViewState(initialCourseReviewState));
  const panel = useScoped([lease], () =>
    createCourseReviewPanel(view, {
      accountId: reviewer.accountId,
      token: reviewer.token,
      communityId: reviewer.communityId,
      current: () => lease.isCurrent() && (latest.current.isCurrent?.() ?? true),
      readEnabled: () => latest.current.readEnabled,
      writeEnabled: () => latest.current.writeEnabled,
    }),
  );
  useEffect(() => panel.open(), [panel]);
  return [useViewState(view), panel] as const;
}
