import { StyleSheet, View } from 'react-native';

import { useAndroidSocialColors } from './appearance/useAndroidAppearance';

/**
 * The first child of what lies over a page. A glass surface would let the page's own texts shine through; over
 * the page's background it keeps its colour and hides them.
 */
export function SolidSurface({ radius = 0 }: { radius?: number }) {
  const { background, surface } = useAndroidSocialColors();
  const fill = { ...StyleSheet.absoluteFill, borderRadius: radius };
  return (
    <View aria-hidden style={[fill, { backgroundColor: background, pointerEvents: 'none' }]}>
      <View style={[fill, { backgroundColor: surface }]} />
    </View>
  );
}
