import { type ReactNode, useContext, useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';

import { GestureExclusionContext } from '../../navigation/gestureExclusion';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { CommitRoute } from '../../navigation/navigationState';
import type { Route } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { systemClock } from '../../platform/clock';
import { createSwipeTracker } from './swipes';
import { isTextInputFocused } from '../../platform/textInputFocus';

interface AndroidRootGestureSurfaceProps {
  route: Route;
  onNavigate: CommitRoute;
  onBack: () => void;
  children: ReactNode;
}

/** Around all screens: a swipe changes the tab, or goes back when it starts at the left edge. */
export function AndroidRootGestureSurface({
  route,
  onNavigate,
  onBack,
  children,
}: AndroidRootGestureSurfaceProps) {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest(route);
  const [swipe] = useState(() =>
    createSwipeTracker({
      route: () => latest.current,
      inputFocused: isTextInputFocused,
      now: () => systemClock.now(),
    }),
  );

  const [exclude] = useState(() => () => {
    swipe.block();
    // In a browser the views inside hear of a touch before this surface does.
    setTimeout(swipe.block);
  });

  function finish({ nativeEvent }: GestureResponderEvent): void {
    const result = swipe.end(nativeEvent);
    if (result === 'back') onBack();
    else if (result) navigation?.swipe(result, onNavigate).catch(() => undefined);
  }

  return (
    <GestureExclusionContext.Provider value={exclude}>
      <View
        style={styles.surface}
        onStartShouldSetResponderCapture={({ nativeEvent }) => {
          swipe.start(nativeEvent);
          return false;
        }}
        onMoveShouldSetResponder={({ nativeEvent }) => swipe.claims(nativeEvent)}
        // True keeps the lists under the finger from scrolling along.
        onResponderGrant={() => true}
        onResponderStart={({ nativeEvent }) => swipe.count(nativeEvent)}
        onResponderMove={({ nativeEvent }) => swipe.count(nativeEvent)}
        onResponderRelease={finish}
        onResponderTerminate={swipe.block}
        onResponderTerminationRequest={() => true}
      >
        {children}
      </View>
    </GestureExclusionContext.Provider>
  );
}

const styles = StyleSheet.create({ surface: { flex: 1 } });
