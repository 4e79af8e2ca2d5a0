import { createContext, useContext, type ReactNode } from 'react';
import { Dimensions, StyleSheet, Text, TextInput, type TextProps, type TextStyle } from 'react-native';

interface ForwardedComponent {
  render: (props: TextProps, ref: unknown) => ReactNode;
}

const InsideText = createContext(false);

/** Gives the page a phone's text size, which a browser lacks: every text grows up to its own limit. */
export function setTextSize(scale: number): void {
  Dimensions.get('window').fontScale = scale;
  for (const component of [Text, TextInput] as unknown as ForwardedComponent[]) {
    const { render } = component;
    component.render = function ScaledText(props, ref) {
      const own = useContext(InsideText) ? {} : { fontSize: 14 };
      const style = grown({ ...own, ...StyleSheet.flatten(props.style) }, scale, props.maxFontSizeMultiplier);
      return <InsideText.Provider value>{render({ ...props, style }, ref)}</InsideText.Provider>;
    };
  }
}

function grown(style: TextStyle, scale: number, limit?: number | null): TextStyle {
  const factor = Math.min(scale, limit || scale);
  return {
    ...style,
    ...(style.fontSize && { fontSize: style.fontSize * factor }),
    ...(style.lineHeight && { lineHeight: style.lineHeight * factor }),
  };
}
