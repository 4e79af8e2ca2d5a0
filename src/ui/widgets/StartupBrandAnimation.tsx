import { View } from 'react-native';

import { styles } from '../socialStyles/socialStyles';
import { BrandMark } from './BrandMark';
import { Pulsing } from './loops';
import { useReducedMotionPreference } from './useReducedMotionPreference';

/** Drawn before the appearance is known, so it looks the same in every style. */
export function StartupBrandAnimation() {
  const reduceMotion = useReducedMotionPreference();
  return (
    <View accessible role="img" aria-label="Zentrova正在启动" style={styles.startupMark}>
      {reduceMotion ? (
        <View style={[styles.startupGlow, { opacity: 0.45 }]} />
      ) : (
        <Pulsing style={styles.startupGlow} />
      )}
      <View style={styles.startupFront}>
        <BrandMark size={76} />
      </View>
    </View>
  );
}
