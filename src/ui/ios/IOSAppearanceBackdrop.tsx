import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';

import { frostedMaterial } from '../../platform/frostedMaterial';
import type { FrostedMaterial } from '../../platform/ports';
import { useIOSDesign } from './design';

/** Null on Android, and wherever the platform can't frost. */
export function useIOSNativeMaterial(): FrostedMaterial | null {
  return useIOSDesign().enabled ? frostedMaterial : null;
}

const pageGlow = ['#3B3424', '#101613', '#1C3026'] as const;
const cardSheen = ['rgba(224, 194, 124, 0.1)', 'rgba(224, 194, 124, 0)'] as const;

/** The goldglass layer behind a page or, as `surface`, behind the content of a card that clips it. */
export function IOSAppearanceBackdrop({ surface = false }: { surface?: boolean }) {
  const { theme, preferences, appearanceLoaded, reduceTransparency, highContrast } = useIOSDesign();
  const material = useIOSNativeMaterial();
  if (theme.appearance !== 'goldglass' || !appearanceLoaded || reduceTransparency || highContrast)
    return null;
  return (
    <View
      aria-hidden
      style={[styles.layer, surface && material?.(preferences.frost)]}
      testID="ios-appearance-backdrop"
    >
      <LinearGradient
        colors={surface ? cardSheen : pageGlow}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={[styles.layer, { opacity: preferences.transparency / 100 }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } });
