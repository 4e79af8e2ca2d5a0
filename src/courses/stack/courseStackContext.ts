import { createContext, useContext } from 'react';

/** What the pages of a course can ask of the stack they lie in. */
export interface CourseStack {
  backToDirectory: () => void;
  /** Goes to the course page, from where the learner may get the course, and returns when it's theirs. */
  unlockLesson: (lessonId: string) => void;
  entitlementConfirmed: () => Promise<void>;
  /** Why that lesson is still locked; empty at first. */
  unlockMessage: string;
}

/** Null outside a stack. */
export const CourseStackContext = createContext<CourseStack | null>(null);

const nothing = async () => {};

/** Call the operation when the learner may have got the course; it outlives the component that took it. */
export function useAndroidEntitlementConfirmed(): () => Promise<void> {
  return useContext(CourseStackContext)?.entitlementConfirmed ?? nothing;
}
