/*
 * Draws a short text as a pill in the accent colours of the present palette. The caller's style
 * stands last in the array, so it wins wherever both set the same property.
 */
import type { ReactNode } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';

import { paletteStyles } from './appearance/paletteStyles';
import { socialTokens, socialTypography } from './tokens';

/** A word about what stands beside it. */
export function Tag({ style, children }: { style?: StyleProp<TextStyle>; children: ReactNode }) {
  return <Text style={[useStyles().tag, style]}>{children}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  tag: {
    ...socialTypography.counter,
    overflow: 'hidden',
    paddingHorizontal: 8,
    borderRadius: socialTokens.radius.pill,
    color: palette.accent,
    backgroundColor: palette.accentSurface,
  },
}));
