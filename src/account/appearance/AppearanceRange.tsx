import { useRef, useState } from 'react';
import { type GestureResponderEvent, Text, View } from 'react-native';

import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { percentAfter, percentAt, spokenSlider, type Track } from './percentages';

export interface AppearanceRangeProps {
  title: string;
  /** From 0 to 100. */
  value: number;
  onChange: (value: number) => void;
  disabled?: boolean;
}

const THUMB = 24;

/** A slider that keeps the moving value to itself, so that a drag costs one write and no new palette on the way. */
export function AppearanceRange({ title, value, onChange, disabled = false }: AppearanceRangeProps) {
  const styles = useStyles();
  const keepSwipeAway = useAndroidGestureExclusion();
  const rail = useRef<View>(null);
  const track = useRef<Track | null>(null);
  // The finger can lift before React has drawn its last move.
  const lastDragged = useRef<number | null>(null);
  const [dragged, setDragged] = useState<number | null>(null);
  const shown = dragged ?? value;

  function show(percent: number | null): void {
    lastDragged.current = percent;
    setDragged(percent);
  }

  function follow({ nativeEvent }: GestureResponderEvent): void {
    if (track.current) show(percentAt(nativeEvent.pageX, track.current));
  }

  function commit(percent: number | null): void {
    if (percent !== null && !disabled) onChange(percent);
  }

  return (
    <View style={styles.range}>
      <Text style={styles.title}>{`${title} ${shown}%`}</Text>
      <View
        {...spokenSlider(title, shown, disabled)}
        onAccessibilityAction={({ nativeEvent }) => commit(percentAfter(nativeEvent.actionName, value))}
        onStartShouldSetResponder={() => !disabled}
        onMoveShouldSetResponder={() => !disabled}
        onResponderGrant={(event) => {
          keepSwipeAway();
          follow(event);
          // True keeps the page under the finger from scrolling along.
          return true;
        }}
        onResponderMove={(event) => lastDragged.current !== null && follow(event)}
        onResponderRelease={() => {
          commit(lastDragged.current);
          show(null);
        }}
        onResponderTerminate={() => show(null)}
        onResponderTerminationRequest={() => false}
        style={[styles.grip, disabled && styles.disabled]}
        testID={`appearance-range-${title}`}
      >
        <View
          ref={rail}
          onLayout={() =>
            rail.current?.measureInWindow((left, _top, width) => (track.current = { left, width }))
          }
          style={styles.rail}
        >
          <View style={[styles.filled, { width: `${shown}%` }]} />
          <View style={[styles.thumb, { left: `${shown}%` }]} />
        </View>
      </View>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  range: { marginTop: 8 },
  title: { ...socialTypography.button, color: palette.text },
  grip: {
    justifyContent: 'center',
    minHeight: socialTokens.touchTarget.android,
    paddingHorizontal: THUMB / 2,
    // A mouse would select the texts around it, and the next drag would carry them off.
    userSelect: 'none',
  },
  rail: { justifyContent: 'center', height: 4, borderRadius: 2, backgroundColor: palette.separator },
  filled: { height: 4, borderRadius: 2, backgroundColor: palette.primary },
  thumb: {
    position: 'absolute',
    width: THUMB,
    height: THUMB,
    marginLeft: -THUMB / 2,
    borderRadius: THUMB / 2,
    backgroundColor: palette.primary,
  },
  disabled: { opacity: 0.45 },
}));
