import { type ImageProps, View, type ViewStyle } from 'react-native';

import { isRecord } from '../core/json';

/** Left to the browser, which shows it with the first frame. An `Image` loads it anew on every screen. */
export function BundledImage({ source, resizeMode, style, ...props }: ImageProps) {
  const picture = {
    backgroundImage: `url("${String(isRecord(source) ? source.uri : source)}")`,
    backgroundSize: resizeMode === 'repeat' ? 'auto' : 'cover',
  } as ViewStyle;
  return <View {...props} style={[picture, style]} />;
}
