import { Animated, Platform, View } from 'react-native';

import { styles } from '../socialStyles/socialStyles';
import { motion } from '../tokens';
import { BrandMark } from './BrandMark';
import { useLoop } from './useLoop';

function pulse(value: Animated.Value) {
  const half = { duration: 2 * motion.emphasizedMs, useNativeDriver: Platform.OS !== 'web' };
  return Animated.sequence([
    Animated.timing(value, { ...half, toValue: 1 }),
    Animated.timing(value, { ...half, toValue: 0 }),
  ]);
}

/** Drawn before the appearance is known, so it looks the same in every style. */
export function StartupBrandAnimation() {
  const { value, reduceMotion } = useLoop(1, pulse);
  const scale = value.interpolate({ inputRange: [0, 1], outputRange: [0.9, 1.08] });
  return (
    <View accessible role="img" aria-label="Zentrova正在启动" style={styles.startupMark}>
      <Animated.View
        style={[
          styles.startupGlow,
          reduceMotion ? { opacity: 0.45 } : { opacity: value, transform: [{ scale }] },
        ]}
      />
      <BrandMark size={76} />
    </View>
  );
}
