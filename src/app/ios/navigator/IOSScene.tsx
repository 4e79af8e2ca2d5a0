/*
 * Draws one stack entry through the host's render functions and guards the way out of it. The
 * content gets a `navigate` that works only while the scene is in front, and a context through
 * which it reports its title, unsaved edits and open panels. Those reports decide whether an
 * action that would remove the scene is held up, to ask the member or to close a panel first.
 */
import { type ParamListBase, useIsFocused, usePreventRemove } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

import { useIOSReadScope } from '../../../core/currentness/useIOSReadScope';
import { isConfirmed } from '../../../core/isConfirmed';
import { isIOSRootRoute } from '../../../navigation/iosRoutes';
import { createRoute, type Navigate } from '../../../navigation/routes';
import { useLatest } from '../../../navigation/useLatest';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import { IOSChromeContext, IOSRootScreenContext } from '../../../ui/ios/design';
import { type IOSRoute, IOSRouteContext } from '../../../ui/ios/routeContext';
import { useHost } from './hostContext';
import { routeOf } from './stacks';

const confirmDiscard = () =>
  isConfirmed(
    '保留未保存的内容？',
    '返回会离开此编辑页面。您可以继续编辑，或确认放弃本页尚未保存的修改。',
    { text: '放弃修改', style: 'destructive' },
    '继续编辑',
  );

/** One entry of a stack. It stays mounted while it's covered, and its content is told so. */
export function IOSScene({ route: scene, navigation }: NativeStackScreenProps<ParamListBase>) {
  const { renderRoot, renderScene, moves } = useHost();
  const route = useMemo(() => routeOf(scene), [scene]);
  const focused = useIsFocused();
  const scope = useIOSReadScope(`${scene.key}:${route?.entityId ?? ''}`, focused);
  // A covered scene keeps its last check, which fails by now. A new one would draw all its content again.
  const lastInFront = useRef(scope);
  if (focused) lastInFront.current = scope;
  const isCurrent = lastInFront.current;
  const [unsaved, setUnsaved] = useState(false);
  // Lets the lifecycle listener and `hasUnsaved` read the present value without being made anew at
  // each change.
  const isUnsaved = useLatest(unsaved);
  const leftUnsaved = useRef(false);
  const [panels, setPanels] = useState<readonly { close: () => void }[]>([]);

  // Unsaved edits hold up a removal even while the scene is covered; panels do so only in the
  // focused one. Dispatching the held action again lets it pass this scene.
  usePreventRemove(unsaved || (focused && panels.length > 0), async ({ data: { action } }) => {
    // Comes before the question, so that a walk held up here isn't resumed by the change of state
    // that follows a discard.
    moves.abandonRankings();
    // Only a step back is spent on the newest panel. Any other action, such as a reset to another
    // tab, leaves the scene with its panels open.
    const panel = focused && ['GO_BACK', 'POP'].includes(action.type) ? panels.at(-1) : undefined;
    if (unsaved && !(await confirmDiscard())) return;
    if (!panel) navigation.dispatch(action);
    else if (isCurrent()) panel.close();
  });

  const navigate = useCallback<Navigate>(
    (screen, entityId) => {
      // The second press of a double tap comes before the scene is drawn as covered.
      if (isCurrent() && navigation.isFocused())
        moves.navigate(navigation.getState(), createRoute(screen, entityId));
    },
    [isCurrent, moves, navigation],
  );
  const setTitle = useCallback((title: string) => navigation.setOptions({ title }), [navigation]);
  const registerPanelBack = useCallback((close: () => void) => {
    // The wrapper gives each registration its own identity, so the same function registered twice
    // is also removed one entry at a time.
    const panel = { close };
    setPanels((open) => [...open, panel]);
    return () => setPanels((open) => open.filter((other) => other !== panel));
  }, []);
  // Many panels close when the app leaves and take their report along, but their host keeps what was typed.
  useEffect(() => {
    let wasInFront = isInForeground();
    return appLifecycle.onState(() => {
      // Copied only on the change out of the foreground. Later changes in the background leave the
      // copy alone, and it lasts until the app next leaves.
      if (wasInFront) leftUnsaved.current = isUnsaved.current;
      wasInFront = isInForeground();
    });
  }, [isUnsaved]);
  const context = useMemo<IOSRoute>(
    () => ({
      native: true,
      focused,
      setTitle,
      setUnsaved,
      hasUnsaved: () => isUnsaved.current || leftUnsaved.current,
      registerPanelBack,
    }),
    [focused, setTitle, isUnsaved, registerPanelBack],
  );

  // Stands below the hooks, which must run in the same order at every drawing.
  if (!route) return null;
  const isRoot = isIOSRootRoute(route);
  return (
    <IOSRouteContext.Provider value={context}>
      <IOSChromeContext.Provider value>
        <IOSRootScreenContext.Provider value={isRoot}>
          {(isRoot ? renderRoot : renderScene)(route, navigate)}
        </IOSRootScreenContext.Provider>
      </IOSChromeContext.Provider>
    </IOSRouteContext.Provider>
  );
}
