import { type ReactNode, useEffect } from 'react';

import { uuid } from '../../core/ids';
import { useLatest } from '../../navigation/useLatest';
import { captureGuard } from '../../platform/captureGuard';

interface Props {
  children: ReactNode;
  onProtectionChange: (report: { protected: boolean }) => void;
}

/** Keeps the screen from being captured for as long as it's there, and reports whether that has worked. */
export function ZtvCourseCaptureBoundary({ children, onProtectionChange }: Props) {
  const report = useLatest(onProtectionChange);
  useEffect(() => {
    const key = `course-${uuid()}`;
    let isShown = true;
    const tell = (isProtected: boolean) => () => isShown && report.current({ protected: isProtected });
    const asked = captureGuard.prevent(key).then(tell(true), tell(false));
    return () => {
      isShown = false;
      // A release that overtook the request would leave the whole app protected.
      asked.then(() => captureGuard.allow(key)).catch(() => undefined);
    };
  }, [report]);
  return children;
}
