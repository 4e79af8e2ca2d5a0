import { LinearGradient } from 'expo-linear-gradient';
import { Platform, StyleSheet, useWindowDimensions, View } from 'react-native';

import { BundledImage } from '../BundledImage';
import grain from './grain.png';
import { useResolvedAppearance } from './useAndroidAppearance';

const canBlur = Platform.OS === 'android' && Number(Platform.Version) >= 31;

/** The painted layer behind goldglass pages. */
export function AndroidAppearanceBackdrop() {
  if (!useResolvedAppearance().magic) return null;
  return (
    <View aria-hidden style={styles.layer} testID="android-appearance-backdrop">
      <Painting />
    </View>
  );
}

/**
 * The first child of what stays in place while a goldglass page scrolls below it: the backdrop once more, so
 * that nothing else shines through.
 */
export function BackdropCover() {
  const { magic, palette } = useResolvedAppearance();
  const { width, height } = useWindowDimensions();
  if (!magic) return null;
  return (
    <View aria-hidden style={[styles.layer, { backgroundColor: palette.background }]}>
      <View style={{ width, height }}>
        <Painting />
      </View>
    </View>
  );
}

function Painting() {
  const look = useResolvedAppearance();
  if (!look.effectsVisible) return null;
  const { textureVisible, blurRadius, grainOpacity, scrimOpacity, palette } = look;
  return (
    <>
      <LinearGradient
        colors={['#283333', '#27212C', '#302B20', '#11151B']}
        locations={[0, 0.35, 0.7, 1]}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={[styles.gradient, canBlur && blurRadius > 0 && { filter: [{ blur: blurRadius }] }]}
      />
      {textureVisible && (
        <BundledImage
          resizeMode="repeat"
          source={grain}
          style={[styles.tiles, { opacity: grainOpacity }]}
          testID="android-appearance-grain"
        />
      )}
      <View style={[styles.fill, { backgroundColor: palette.background, opacity: scrimOpacity }]} />
    </>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
  fill: StyleSheet.absoluteFill,
  // A picture is as large as its file until it's told otherwise.
  tiles: { position: 'absolute', width: '100%', height: '100%' },
  // Larger than the page, whose edges the blur would otherwise wash out.
  gradient: { position: 'absolute', top: -24, right: -24, bottom: -24, left: -24 },
});
