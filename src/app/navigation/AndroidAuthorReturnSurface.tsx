import { type ReactNode, useLayoutEffect, useRef } from 'react';

import { KeptScene } from '../../navigation/KeptScene';
import type { Route } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { type Scene, isReturnStack, nextScenes } from './returnStack';

interface ReturnStackProps {
  route: Route;
  /** The screen of the route; nothing while a root tab is on show. */
  children: ReactNode;
}

/** Keeps the screens that the user will come back to, from a search to the post of an author found there. */
export function AndroidAuthorReturnSurface({
  scopeKey,
  ...stack
}: ReturnStackProps & { /** Everything kept is dropped when it changes. */ scopeKey: string }) {
  return (
    <OpaqueRenderScope identity={scopeKey}>
      <ReturnStack {...stack} />
    </OpaqueRenderScope>
  );
}

function ReturnStack({ route, children }: ReturnStackProps) {
  const stored = useRef<readonly Scene<ReactNode>[]>([]);
  const scenes = nextScenes(stored.current, route, children);
  const kept = isReturnStack(scenes);
  useLayoutEffect(() => {
    stored.current = kept ? scenes : [];
  });

  if (!kept) return children;
  if (!children && scenes.length === 1) return null;
  return scenes.map(({ key, content, revision }, index) => (
    <KeptScene key={key} visible={index === scenes.length - 1} revision={revision}>
      {content}
    </KeptScene>
  ));
}
