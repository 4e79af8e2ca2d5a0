/*
 * Draws the icon and the title of a tab in the bar. The icon's scale springs between two sizes as
 * the focus changes, or jumps there if motion is reduced. Publish keeps its own colours and a
 * wider box in either state.
 */
import { memo, useEffect, useState } from 'react';
import { Animated, StyleSheet, Text } from 'react-native';

import type { RootTab } from '../../../navigation/routes';
import { useIOSDesign } from '../../../ui/ios/design';
import { IOSSymbol } from '../../../ui/ios/IOSSymbol';
import { hasRenderThread } from '../../../ui/ios/motion';
import { socialTypography } from '../../../ui/tokens';

interface TabLook {
  focused: boolean;
  color: string;
}

/** The bar is drawn again at each move, with two of these in every tab. */
export const IOSMainTabIcon = memo(function IOSMainTabIcon({
  name,
  focused,
  color,
}: TabLook & { name: RootTab }) {
  const { theme, reduceMotion } = useIOSDesign();
  const toValue = focused ? 1.04 : 0.96;
  // Starts at the size that fits the first focus, so a tab doesn't spring as it appears. The
  // initializer keeps one animated value across drawings.
  const [scale] = useState(() => new Animated.Value(toValue));
  useEffect(() => {
    if (reduceMotion) scale.setValue(toValue);
    else
      Animated.spring(scale, { toValue, speed: 22, bounciness: 0, useNativeDriver: hasRenderThread }).start();
    // Ends a spring still under way before the next one starts or the icon goes.
    return () => scale.stopAnimation();
  }, [reduceMotion, scale, toValue]);

  const { primary, onPrimary, accentSurface } = theme.colors;
  // Focus shows on this tab only in the icon's scale and in its label.
  const isPublish = name === 'publish';
  const box = isPublish
    ? { width: 42, backgroundColor: primary }
    : { width: 38, backgroundColor: focused ? accentSurface : 'transparent' };
  return (
    <Animated.View aria-hidden style={[styles.icon, box, { transform: [{ scale }] }]}>
      <IOSSymbol name={name} size={22} color={isPublish ? onPrimary : color} />
    </Animated.View>
  );
});

export function IOSMainTabLabel({ title, focused, color }: TabLook & { title: string }) {
  return (
    <Text numberOfLines={1} style={[styles.label, { color, fontWeight: focused ? '600' : '500' }]}>
      {title}
    </Text>
  );
}

const styles = StyleSheet.create({
  icon: { height: 32, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  label: { ...socialTypography.tab, marginTop: 4, textAlign: 'center' },
});
