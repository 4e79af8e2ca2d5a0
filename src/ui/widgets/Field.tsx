import type { Ref } from 'react';
import { TextInput, type TextInputProps } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { useSocialStyles } from '../socialStyles/socialStyles';

export interface FieldProps extends TextInputProps {
  ref?: Ref<TextInput>;
}

export function Field({ style, ...input }: FieldProps) {
  const styles = useSocialStyles();
  const { palette, dark } = useResolvedAppearance();
  return (
    <TextInput
      cursorColor={palette.accent}
      selectionColor={palette.accent}
      placeholderTextColor={palette.secondaryText}
      maxFontSizeMultiplier={2}
      keyboardAppearance={dark ? 'dark' : 'light'}
      {...input}
      style={[styles.field, input.multiline && styles.multiline, style]}
    />
  );
}
