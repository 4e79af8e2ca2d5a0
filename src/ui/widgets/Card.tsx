import type { ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';

import { Pressable } from '../Pressable';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { MotionView, usePressMotion } from './usePressMotion';

export interface CardProps {
  children?: ReactNode;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

export function Card({ onPress, ...card }: CardProps) {
  const styles = useSocialStyles();
  if (onPress) return <PressableCard {...card} onPress={onPress} />;
  return (
    <View style={[styles.card, card.style]} testID={card.testID}>
      {card.children}
    </View>
  );
}

function PressableCard({ children, onPress, style, testID }: CardProps) {
  const styles = useSocialStyles();
  const { motionStyle, ...press } = usePressMotion();
  // The space below the card is no part of what can be pressed.
  const { marginBottom } = StyleSheet.flatten([styles.card, style]);
  return (
    <Pressable
      {...press}
      role="button"
      onPress={onPress}
      style={[styles.pressableFill, { marginBottom }]}
      testID={testID}
    >
      <MotionView style={[styles.card, style, styles.cardInside, motionStyle]}>{children}</MotionView>
    </Pressable>
  );
}
