import { type ReactNode, useContext, useLayoutEffect, useRef } from 'react';

import {
  AndroidScrollMemoryContext,
  type ScrollOffsets,
} from '../ui/scrollMemory/AndroidScrollMemoryContext';
import { KeptScene } from './KeptScene';
import { AndroidNavigationContext } from './navigationContext';
import { useIsShown } from './SceneLayer';
import { OpaqueRenderScope } from './useOpaqueRenderKey';

interface DirectoryMemoryProps {
  /** The directory is asked for, by the route or because there is no current community. */
  active: boolean;
  directory: ReactNode;
  /** What the tab shows otherwise. */
  children: ReactNode;
}

/** Keeps the community directory behind a community that was opened from it, with its place in the list. */
export function AndroidCommunityDirectoryReturnSurface({
  scopeKey,
  ...memory
}: DirectoryMemoryProps & { /** Everything kept is dropped when it changes. */ scopeKey: string }) {
  return (
    <OpaqueRenderScope identity={scopeKey}>
      <DirectoryMemory {...memory} />
    </OpaqueRenderScope>
  );
}

function DirectoryMemory({ active, directory, children }: DirectoryMemoryProps) {
  const navigation = useContext(AndroidNavigationContext);
  const offsets = useRef<ScrollOffsets>(new Map());

  const route = navigation?.currentRoute();
  const from = navigation?.previousRoute();
  const showing = useIsShown() && active;
  // The first look at the directory is no return to it.
  const memory = useRef({ visited: false, visible: showing, revision: 0 });
  const { visited, visible, revision: lastRevision } = memory.current;
  const revision = lastRevision + (showing === visible ? 0 : 1);
  const openedFromHere =
    route?.screen === 'community' &&
    from?.screen === 'communities' &&
    (from.entityId === undefined || from.entityId === 'discover');
  const kept = showing || (visited && openedFromHere);

  useLayoutEffect(() => {
    memory.current = { visited: kept, visible: showing, revision };
    if (!kept) offsets.current.clear();
  });

  if (!kept) return children;
  return (
    <AndroidScrollMemoryContext.Provider value={offsets.current}>
      <KeptScene visible={showing} revision={revision}>
        {directory}
      </KeptScene>
    </AndroidScrollMemoryContext.Provider>
  );
}
