import type { ComponentProps } from 'react';
// oxlint-disable-next-line no-restricted-imports
import { type GestureResponderEvent, Pressable as AnyPressable } from 'react-native';

import { untilRestart } from '../platform/untilRestart';
import { controls } from './tokens';

/** Longer than a double tap takes from the end of its first tap to that of its second. */
const DOUBLE_TAP_MS = 400;

const lastTap = untilRestart({
  x: 0,
  y: 0,
  time: -Infinity,
  /** Quick taps at one place all belong to the button that the first of them met. */
  button: null as unknown,
  clear: () => void (lastTap.time = -Infinity),
});

const isSecondTap = (x: number, y: number, time: number) =>
  Math.hypot(x - lastTap.x, y - lastTap.y) < controls.touchMinSize / 2 && time - lastTap.time < DOUBLE_TAP_MS;

/** Whether a touch belongs to a double tap that began on a button. */
export const followsPress = ({ nativeEvent: { pageX, pageY, timestamp } }: GestureResponderEvent) =>
  isSecondTap(pageX, pageY, timestamp);

function isAstray({ currentTarget, nativeEvent }: Partial<GestureResponderEvent>, once: boolean): boolean {
  // In a browser, a key on a checkbox or a tab comes as the document's own event, which wraps none.
  if (!nativeEvent) return false;
  const { pageX: x, pageY: y, touches, timestamp } = nativeEvent;
  // In a browser a tap ends as a click.
  const { pointerType, timeStamp: time = timestamp } = nativeEvent as {
    pointerType?: string;
    timeStamp?: number;
  };
  const isFinger = touches !== undefined || pointerType === 'touch';
  if (!isFinger) return false;
  const isSecond = isSecondTap(x, y, time);
  const button = isSecond ? lastTap.button : currentTarget;
  Object.assign(lastTap, { x, y, time, button });
  return button !== currentTarget || (isSecond && once);
}

interface PressableProps extends ComponentProps<typeof AnyPressable> {
  /** A double tap counts as one: the first may have brought another level under a button that stays. */
  once?: boolean;
}

/**
 * All that can be pressed is made of this. Whatever the first tap of a double tap has moved, opened or closed, the
 * second one presses the same button or none. To React, a button that takes another's place is the same one, unless it
 * has a key of its own. So where rows have their index as key, each remove button has `key={rows.length}`.
 */
export function Pressable({ onPress, once = false, ...props }: PressableProps) {
  return (
    <AnyPressable {...props} onPress={onPress && ((event) => isAstray(event, once) || onPress(event))} />
  );
}
