import { type ReactNode, useMemo } from 'react';

import { type ReturnScene, ReturnSceneContext } from './returnScene';
import { SceneLayer } from './SceneLayer';

/** A layer that tells its screen when it is hidden and when it has come back. */
export function KeptScene({ visible, revision, children }: ReturnScene & { children: ReactNode }) {
  const scene = useMemo(() => ({ visible, revision }), [visible, revision]);
  return (
    <SceneLayer visible={visible}>
      <ReturnSceneContext.Provider value={scene}>{children}</ReturnSceneContext.Provider>
    </SceneLayer>
  );
}
