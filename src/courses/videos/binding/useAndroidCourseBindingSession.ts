import { createContext, useContext } from 'react';

import type { BindingLease } from '../../authoring/screen/bindingLease';

/** The lease as the panels inside the binding editor's page get it. Its `finish` also closes that page. */
export interface CourseBindingSession extends BindingLease {
  /** The page can't be left while a panel is busy. */
  setBusy: (busy: boolean) => void;
}

export const AndroidCourseBindingSessionContext = createContext<CourseBindingSession | null>(null);

export const useAndroidCourseBindingSession = () => useContext(AndroidCourseBindingSessionContext);

/** Keeps the session's page open for as long as the work takes. */
export async function whileBusy(session: CourseBindingSession | null, work: () => Promise<void>) {
  session?.setBusy(true);
  try {
    await work();
  } finally {
    session?.setBusy(false);
  }
}
