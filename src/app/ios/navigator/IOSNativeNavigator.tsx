/*
 * Draws the tab bar with a stack in each tab, and keeps the host and the navigator in step. A new
 * target goes through `moves` into the navigation state, and each change of that state is reported
 * back as the focused route. The stacks live in the navigation container, while the render
 * functions, the header and `moves` reach the scenes through a context. Moves wait until the
 * container is ready.
 */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import {
  createNavigationContainerRef,
  DefaultTheme,
  NavigationContainer,
  type ParamListBase,
  type Theme,
} from '@react-navigation/native';
import { memo, useEffect, useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { iosRouteTitles, iosTabs } from '../../../navigation/iosRoutes';
import type { Route } from '../../../navigation/routes';
import { useLatest } from '../../../navigation/useLatest';
import { useIOSDesign } from '../../../ui/ios/design';
import type { IOSTheme } from '../../../ui/ios/theme';
import { createMoves } from './createMoves';
import { HostContext, type IOSSceneHost } from './hostContext';
import { IOSTabStack } from './IOSTabStack';
import { IOSMainTabIcon, IOSMainTabLabel } from './mainTab';
import { focusedScene, initialState, routeOf, tabEntryName } from './stacks';

export interface IOSNativeNavigatorProps extends IOSSceneHost {
  /** The navigator goes there whenever this is another object. In between, the member moves freely. */
  target: Route;
  /**
   * Asked before a target, a scene's move or a step towards the rankings is carried out. On false
   * the stacks stay as they are. The member's own tab presses don't pass through it.
   */
  canNavigate: (route: Route) => boolean;
  /**
   * Called once when the navigator is ready and then after every change of state, so the same
   * route can be reported twice in a row.
   */
  onCurrentRouteChange: (route: Route) => void;
}

// Links reach the navigator as its target. In a browser its tabs and back buttons would otherwise be links.
const noLinking = { enabled: false, prefixes: [] };

export function IOSNativeNavigator(props: IOSNativeNavigatorProps) {
  const { target, renderRoot, renderScene, header } = props;
  const { theme } = useIOSDesign();
  const latest = useLatest(props);
  // Made once and kept for the navigator's life, since `moves` holds the state of a walk in
  // progress. The callbacks read the props through `latest`, or they would go on using those of
  // the first drawing. Only the first target shapes the initial state.
  const [{ container, getState, moves, initial }] = useState(() => {
    const container = createNavigationContainerRef<ParamListBase>();
    // There is no root state before the container is ready, and an empty list of routes then
    // stands in for it.
    const getState = () => container.getRootState() ?? { routes: [] };
    const moves = createMoves({
      getState,
      dispatch: (action) => container.dispatch(action),
      target: () => latest.current.target,
      canNavigate: (route) => latest.current.canNavigate(route),
    });
    return { container, getState, moves, initial: initialState(target) };
  });
  const [isReady, setReady] = useState(false);
  // The container can't take actions before it's ready. The effect also runs for the first target,
  // which moves nothing if its scene is already shown.
  useEffect(() => {
    if (isReady) moves.followTarget();
  }, [isReady, moves, target]);

  function report(): void {
    const route = routeOf(focusedScene(getState()));
    if (route) latest.current.onCurrentRouteChange(route);
  }

  // Everything that reads the context is drawn again when this object changes, so the host should
  // pass render functions that keep their identity.
  const host = useMemo(
    () => ({ renderRoot, renderScene, header, moves }),
    [renderRoot, renderScene, header, moves],
  );
  return (
    <HostContext.Provider value={host}>
      <NavigationContainer
        ref={container}
        initialState={initial}
        theme={useMemo(() => navigationTheme(theme), [theme])}
        linking={noLinking}
        documentTitle={{ enabled: false }}
        onReady={() => {
          setReady(true);
          report();
        }}
        onStateChange={() => {
          // The report comes first because the walk may dispatch the next change at once, and the
          // steps would otherwise be reported out of order.
          report();
          moves.walkToRankings();
        }}
      >
        <MainTabs />
      </NavigationContainer>
    </HostContext.Provider>
  );
}

const navigationTheme = ({ dark, colors }: IOSTheme): Theme => ({
  ...DefaultTheme,
  dark,
  colors: {
    primary: colors.accent,
    background: colors.background,
    card: colors.surface,
    text: colors.text,
    border: colors.separator,
    notification: colors.danger,
  },
});

const Tabs = createBottomTabNavigator();

/**
 * Takes no props, so a new target or other redrawing of the navigator doesn't redraw the tabs.
 */
const MainTabs = memo(function MainTabs() {
  const { colors } = useIOSDesign().theme;
  // Larger text makes the bar taller, by at most 24. A scale of 1.5 adds 0.5 * 20 = 10, giving 70
  // plus the bottom inset; a scale below 1 adds nothing.
  const { fontScale } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  return (
    <Tabs.Navigator
      backBehavior="none"
      screenOptions={{
        lazy: true,
        headerShown: false,
        tabBarHideOnKeyboard: true,
        tabBarLabelPosition: 'below-icon',
        tabBarInactiveTintColor: colors.secondaryText,
        tabBarStyle: { height: 60 + Math.min(24, Math.max(0, fontScale - 1) * 20) + bottom },
      }}
    >
      {iosTabs.map((tab) => (
        <Tabs.Screen
          key={tab}
          name={tabEntryName(tab)}
          options={{
            tabBarAccessibilityLabel: iosRouteTitles[tab],
            tabBarButtonTestID: `tab-${tab}`,
            tabBarIcon: ({ focused, color }) => <IOSMainTabIcon name={tab} focused={focused} color={color} />,
            tabBarLabel: ({ focused, color }) => (
              <IOSMainTabLabel title={iosRouteTitles[tab]} focused={focused} color={color} />
            ),
          }}
        >
          {() => <IOSTabStack tab={tab} />}
        </Tabs.Screen>
      ))}
    </Tabs.Navigator>
  );
});
