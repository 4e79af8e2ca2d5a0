import type { ReactNode } from 'react';
import { View } from 'react-native';

import { PageSightContext, usePanelSight } from '../pageSight';

/**
 * Part of a page that begins by itself to check something. Whoever has pressed something else on the page meanwhile
 * stays there when the outcome comes.
 */
export function SelfCheckingPanel({ children }: { children: ReactNode }) {
  const sight = usePanelSight();
  return (
    <View onStartShouldSetResponderCapture={sight?.seeTouch}>
      <PageSightContext value={sight}>{children}</PageSightContext>
    </View>
  );
}
