import { Animated, Platform, Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';
import { motion } from '../tokens';
import { BrandMark } from './BrandMark';
import { useLoop } from './useLoop';

export interface BrandLoadingIndicatorProps {
  label?: string;
  testID?: string;
}

const oneTurn = (value: Animated.Value) =>
  Animated.timing(value, {
    toValue: 1,
    duration: 3 * motion.emphasizedMs,
    useNativeDriver: Platform.OS !== 'web',
  });

export function BrandLoadingIndicator({ label, testID }: BrandLoadingIndicatorProps) {
  const styles = useSocialStyles();
  const { value } = useLoop(0, oneTurn);
  const rotate = value.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <View
      accessible
      role="progressbar"
      aria-label={label}
      aria-live="polite"
      style={styles.brandLoading}
      testID={testID}
    >
      <Animated.View style={{ transform: [{ rotate }] }}>
        <BrandMark size={28} />
      </Animated.View>
      <Text maxFontSizeMultiplier={1.5} style={styles.brandLoadingText}>
        {label}
      </Text>
    </View>
  );
}
