/*
 * Draws a slider from plain views and turns touches and accessibility actions into percentages.
 * Layout stores the track's width, the start of a touch stores its position, and each move decides
 * whether the touch is a drag, still a tap, or neither. The value belongs to the caller, so the
 * thumb moves only when a new value comes back after onChange. Width and touch sit in refs because
 * changing them needs no render.
 */
import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';

import type { AppearanceRangeProps } from '../../account/appearance/AppearanceRange';
import { spokenSlider } from '../../account/appearance/percentages';
import { appearancePercent } from '../../ui/ios/appearancePreferences';
import { useIOSDesign } from '../../ui/ios/design';

const THUMB = 24;
/** How far a finger may stray and still have tapped. */
const SLOP = 6;

/** A slider that reports every move: the store keeps only the latest value that waits to be written. */
export function AppearanceSlider({ title, value, onChange, disabled = false }: AppearanceRangeProps) {
  const { colors, typography } = useIOSDesign().theme;
  // Stays 0 until the first layout, and report sends nothing while it is.
  const width = useRef(0);
  const touch = useRef({ x: 0, y: 0, isDrag: false, isTap: true });

  // On a track 300 wide, a touch at 75 gives 25. A finger dragged off the track gives a figure
  // below 0 or above 100, which is why it passes through appearancePercent first.
  function report({ nativeEvent }: GestureResponderEvent): void {
    if (!disabled && width.current > 1)
      onChange(appearancePercent((nativeEvent.locationX / width.current) * 100));
  }

  // A move of 10 across and 4 down makes a drag, which reports from then on, even if the finger
  // comes back. A move of 4 across and 10 down is no drag and ends the tap too, so a vertical
  // stroke changes nothing.
  function follow(event: GestureResponderEvent): void {
    const across = Math.abs(event.nativeEvent.pageX - touch.current.x);
    const down = Math.abs(event.nativeEvent.pageY - touch.current.y);
    if (across > SLOP && across > down) touch.current.isDrag = true;
    if (Math.max(across, down) > SLOP) touch.current.isTap = false;
    if (touch.current.isDrag) report(event);
  }

  // One step is one percent, and unknown action names are ignored. At either end the sum is out of
  // range, 101 or -1, before appearancePercent gets it.
  function step(action: string): void {
    if (disabled) return;
    if (action === 'increment') onChange(appearancePercent(value + 1));
    if (action === 'decrement') onChange(appearancePercent(value - 1));
  }

  const caption = [typography.caption, { color: colors.secondaryText }];
  // Release reports only a tap, because a drag has already reported its moves. Until a touch is a
  // drag, a surrounding scroll view may take it over; after that the request is refused.
  return (
    <View>
      <Text style={[typography.callout, { color: colors.text }]}>{`${title} · ${value}%`}</Text>
      <View
        {...spokenSlider(title, value, disabled)}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName)}
        onLayout={({ nativeEvent }) => (width.current = nativeEvent.layout.width)}
        onStartShouldSetResponder={() => !disabled}
        onResponderGrant={({ nativeEvent }) => {
          // Replaces the whole record, so that no drag or lost tap carries over from the touch
          // before.
          touch.current = { x: nativeEvent.pageX, y: nativeEvent.pageY, isDrag: false, isTap: true };
        }}
        onResponderMove={follow}
        onResponderRelease={(event) => touch.current.isTap && report(event)}
        onResponderTerminationRequest={() => !touch.current.isDrag}
        style={[styles.track, disabled && styles.disabled]}
      >
        <View style={[styles.rail, { backgroundColor: colors.separator }]}>
          <View style={[styles.rail, { width: `${value}%`, backgroundColor: colors.accent }]} />
          <View style={[styles.thumb, { left: `${value}%`, backgroundColor: colors.accent }]} />
        </View>
      </View>
      <View aria-hidden style={styles.ends}>
        <Text style={caption}>0</Text>
        <Text style={caption}>100</Text>
      </View>
    </View>
  );
}

/**
 * The thumb is pulled back by half its width, 12, so its centre sits on the value. The track's
 * margin of 12 on each side leaves room for the overhang at 0 and 100.
 */
const styles = StyleSheet.create({
  track: { justifyContent: 'center', minHeight: 44, marginHorizontal: THUMB / 2, userSelect: 'none' },
  // A touch on the thumb would be measured from the thumb's own edge.
  rail: { justifyContent: 'center', height: 4, borderRadius: 2, pointerEvents: 'none' },
  thumb: {
    position: 'absolute',
    width: THUMB,
    height: THUMB,
    marginLeft: -THUMB / 2,
    borderRadius: THUMB / 2,
  },
  ends: { flexDirection: 'row', justifyContent: 'space-between' },
  disabled: { opacity: 0.45 },
});
