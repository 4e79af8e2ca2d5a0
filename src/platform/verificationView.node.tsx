import { useLayoutEffect } from 'react';

import type { IOSVerificationViewProps } from './verificationViewProps';

/** The views on the screen. They show nothing: the test plays their pages. */
export const verificationViews: IOSVerificationViewProps[] = [];

export function IOSVerificationView(props: IOSVerificationViewProps) {
  useLayoutEffect(() => {
    verificationViews.push(props);
    return () => void verificationViews.splice(verificationViews.indexOf(props), 1);
  });
  return null;
}
