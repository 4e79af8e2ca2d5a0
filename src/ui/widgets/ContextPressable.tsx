import { type PressableProps, type StyleProp, type ViewStyle } from 'react-native';

import { Pressable } from '../Pressable';
import { useSocialStyles } from '../socialStyles/socialStyles';

export interface ContextPressableProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle>;
}

/** A plain button of the community bar, its sheet and the context bar: no animation, only a pressed look. */
export function ContextPressable({ style, ...props }: ContextPressableProps) {
  const { contextPressed } = useSocialStyles();
  return <Pressable role="button" {...props} style={({ pressed }) => [style, pressed && contextPressed]} />;
}
