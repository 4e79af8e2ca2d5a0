import { View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export interface SkeletonRowsProps {
  count?: number;
  compact?: boolean;
}

export function SkeletonRows({ count = 3, compact = false }: SkeletonRowsProps) {
  const styles = useSocialStyles();
  return (
    <View
      accessible
      role="group"
      aria-label="内容加载中"
      style={[styles.skeletonList, compact && styles.skeletonListCompact]}
      testID="skeleton-list"
    >
      {Array.from({ length: count }, (_, index) => (
        <View key={index} style={styles.skeletonRow}>
          <View style={styles.skeletonIcon} />
          <View style={styles.skeletonCopy}>
            <View style={styles.skeletonTitle} />
            <View style={styles.skeletonMeta} />
          </View>
        </View>
      ))}
    </View>
  );
}
