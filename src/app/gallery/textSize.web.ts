import { Dimensions, StyleSheet, Text, TextInput, type TextProps, type TextStyle } from 'react-native';

interface ForwardedComponent {
  render: (props: TextProps, ref: unknown) => unknown;
}

/** Gives the page a phone's text size, which a browser lacks: every text grows up to its own limit. */
export function setTextSize(scale: number): void {
  Dimensions.get('window').fontScale = scale;
  for (const component of [Text, TextInput] as unknown as ForwardedComponent[]) {
    const { render } = component;
    component.render = (props, ref) => render({ ...props, style: grown(props, scale) }, ref);
  }
}

function grown({ style, maxFontSizeMultiplier }: TextProps, scale: number): TextStyle {
  const factor = Math.min(scale, maxFontSizeMultiplier || scale);
  const flat: TextStyle = StyleSheet.flatten(style) ?? {};
  return {
    ...flat,
    ...(flat.fontSize && { fontSize: flat.fontSize * factor }),
    ...(flat.lineHeight && { lineHeight: flat.lineHeight * factor }),
  };
}
