import { useState } from 'react';
import { TextInput } from 'react-native';

import { colors as baseColors } from '../../tokens';
import type { FieldProps } from '../../widgets/Field';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function Field({ style, onFocus, onBlur, ...input }: FieldProps) {
  const { colors, theme, dark } = useKitLook();
  const [focused, setFocused] = useState(false);
  return (
    <TextInput
      cursorColor={baseColors.goldDeep}
      selectionColor={baseColors.goldDeep}
      keyboardAppearance={dark ? 'dark' : 'light'}
      maxFontSizeMultiplier={2}
      placeholderTextColor={colors.secondaryText}
      {...input}
      onFocus={(event) => {
        setFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        onBlur?.(event);
      }}
      style={[
        styles.field,
        { backgroundColor: colors.raised, color: colors.text, borderColor: colors.separator },
        input.multiline && styles.multiline,
        theme && { ...theme.typography.body, minHeight: 48, borderRadius: 12 },
        theme && focused && { borderColor: colors.accent },
        style,
      ]}
    />
  );
}
