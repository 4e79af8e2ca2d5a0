import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export interface HeroProps {
  label?: string;
  title?: string;
  body?: string;
  metric?: string;
  metricLabel?: string;
}

export function Hero({ label, title, body, metric, metricLabel }: HeroProps) {
  const styles = useSocialStyles();
  return (
    <View style={styles.hero}>
      <Text maxFontSizeMultiplier={1.4} style={styles.heroLabel}>
        {label}
      </Text>
      <Text maxFontSizeMultiplier={1.8} style={styles.heroTitle}>
        {title}
      </Text>
      <Text maxFontSizeMultiplier={2} style={styles.heroBody}>
        {body}
      </Text>
      {metric ? (
        <View style={styles.metric}>
          <Text style={styles.metricValue}>{metric}</Text>
          <Text style={styles.metricLabel}>{metricLabel}</Text>
        </View>
      ) : null}
    </View>
  );
}
