import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export function Empty({ children }: { children?: ReactNode }) {
  const styles = useSocialStyles();
  return (
    <View style={styles.empty}>
      <Text maxFontSizeMultiplier={2} style={styles.emptyText}>
        {children}
      </Text>
    </View>
  );
}
