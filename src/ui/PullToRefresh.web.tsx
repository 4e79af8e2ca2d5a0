import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, View, type RefreshControlProps, type ViewStyle } from 'react-native';

import { paletteStyles } from './appearance/paletteStyles';
import { useResolvedAppearance } from './appearance/useAndroidAppearance';
import { followPull } from './pullGesture.web';
import { socialTokens } from './tokens';

const size = 40;
/** Where the spinner rests while the page loads, and how far it must be pulled for that. */
const rest = 64;

/** A browser has no refresh control: here a drag with the finger or the mouse pulls the spinner into view. */
export function PullToRefresh(props: RefreshControlProps) {
  const { refreshing, onRefresh, enabled = true, colors, testID, children } = props;
  const styles = useStyles();
  const { palette, reduceMotion } = useResolvedAppearance();
  const page = useRef<View>(null);
  const [pulled, setPulled] = useState(0);
  const latest = useRef({ canPull: false, onRefresh });
  latest.current = { canPull: enabled && !refreshing, onRefresh };

  useEffect(() => {
    let distance = 0;
    const show = (next: number) => {
      distance = next;
      setPulled(next);
    };
    return followPull(page.current as unknown as HTMLElement, {
      pulled: (down) => show(latest.current.canPull ? Math.min(down / 2, rest * 1.5) : 0),
      released() {
        if (distance >= rest) latest.current.onRefresh?.();
        show(0);
      },
    });
  }, []);

  const at = refreshing ? rest : pulled;
  const moving = pulled === 0 && !reduceMotion;
  return (
    <View ref={page} style={styles.page}>
      {children}
      <View
        role="progressbar"
        aria-label="内容加载中"
        aria-hidden={!refreshing}
        style={[
          styles.spinner,
          { transform: [{ translateY: at - size }, { rotate: `${refreshing ? 0 : at * 4}deg` }] },
          { opacity: Math.min(1, at / rest) },
          moving && settling,
        ]}
        testID={testID}
      >
        <ActivityIndicator
          animating={refreshing}
          hidesWhenStopped={false}
          color={colors?.[0] ?? palette.accent}
          size={22}
        />
      </View>
    </View>
  );
}

const settling = {
  transitionProperty: 'transform, opacity',
  transitionDuration: `${socialTokens.motion.stateMs}ms`,
} as ViewStyle;

const useStyles = paletteStyles((palette) => ({
  page: { flex: 1, overflow: 'hidden' },
  spinner: {
    position: 'absolute',
    top: 0,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    width: size,
    height: size,
    borderRadius: size / 2,
    borderWidth: 1,
    borderColor: palette.separator,
    backgroundColor: palette.background,
    pointerEvents: 'none',
  },
}));
