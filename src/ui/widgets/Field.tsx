import type { Ref } from 'react';
import { TextInput, type TextInputProps } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { goOn } from '../pageSight';
import { followsPress } from '../Pressable';
import { useSocialStyles } from '../socialStyles/socialStyles';

export interface FieldProps extends TextInputProps {
  ref?: Ref<TextInput>;
}

export function Field({ style, ...input }: FieldProps) {
  const styles = useSocialStyles();
  const { palette, dark, magic } = useResolvedAppearance();
  // Goldglass writes both in white: a hint that isn't fainter looks like something already filled in.
  const hint = magic ? `${palette.secondaryText}A6` : palette.secondaryText;
  return (
    <TextInput
      cursorColor={palette.accent}
      // Android paints it as it is, right under the text.
      selectionColor={`${palette.accent}55`}
      selectionHandleColor={palette.accent}
      placeholderTextColor={hint}
      maxFontSizeMultiplier={2}
      keyboardAppearance={dark ? 'dark' : 'light'}
      {...input}
      onStartShouldSetResponderCapture={(touch) => {
        if (!followsPress(touch)) goOn();
        return false;
      }}
      onChangeText={(text) => {
        goOn();
        input.onChangeText?.(text);
      }}
      style={[styles.field, input.multiline && styles.multiline, style]}
    />
  );
}
