import { View, type ViewStyle } from 'react-native';

import { styles as lightStyles } from '../socialStyles/socialStyles';
import { BrandMark } from './BrandMark';
import { Pulsing } from './loops';
import { useReducedMotionPreference } from './useReducedMotionPreference';

/** Drawn before the appearance is known, so it looks the same in every style. */
export function StartupBrandAnimation() {
  return <StartupMark styles={lightStyles} reduceMotion={useReducedMotionPreference()} />;
}

interface StartupMarkProps {
  styles: Record<'startupMark' | 'startupGlow', ViewStyle>;
  reduceMotion: boolean;
}

/** The drawing that both kits share. */
export function StartupMark({ styles, reduceMotion }: StartupMarkProps) {
  return (
    <View accessible role="img" aria-label="Zentrova正在启动" style={styles.startupMark}>
      {reduceMotion ? (
        <View style={[styles.startupGlow, { opacity: 0.45 }]} />
      ) : (
        <Pulsing style={styles.startupGlow} />
      )}
      <View style={lightStyles.startupFront}>
        <BrandMark size={76} />
      </View>
    </View>
  );
}
