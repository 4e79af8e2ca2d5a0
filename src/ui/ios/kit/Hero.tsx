import { Text, View } from 'react-native';

import type { HeroProps } from '../../widgets/Hero';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function Hero({ label, title, body, metric, metricLabel }: HeroProps) {
  const { scheme } = useKitLook();
  return (
    <View style={[styles.hero, { backgroundColor: scheme.surface, borderColor: scheme.separator }]}>
      <Text maxFontSizeMultiplier={2} style={[styles.heroLabel, { color: scheme.accent }]}>
        {label}
      </Text>
      <Text maxFontSizeMultiplier={2} style={[styles.heroTitle, { color: scheme.text }]}>
        {title}
      </Text>
      <Text maxFontSizeMultiplier={2} style={[styles.heroBody, { color: scheme.secondaryText }]}>
        {body}
      </Text>
      {metric ? (
        <View style={[styles.metric, { backgroundColor: scheme.raised }]}>
          <Text maxFontSizeMultiplier={2} style={[styles.metricValue, { color: scheme.text }]}>
            {metric}
          </Text>
          <Text maxFontSizeMultiplier={2} style={[styles.metricLabel, { color: scheme.secondaryText }]}>
            {metricLabel}
          </Text>
        </View>
      ) : null}
    </View>
  );
}
