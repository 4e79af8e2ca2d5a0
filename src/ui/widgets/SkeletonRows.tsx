import { View, type ViewStyle } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { useSocialStyles } from '../socialStyles/socialStyles';

export interface SkeletonRowsProps {
  count?: number;
  compact?: boolean;
}

export function SkeletonRows(props: SkeletonRowsProps) {
  return <Skeleton {...props} styles={useSocialStyles()} soft={useResolvedAppearance().magic} />;
}

interface SkeletonProps extends SkeletonRowsProps {
  styles: Record<`skeleton${'List' | 'ListCompact' | 'Row' | 'Icon' | 'Copy' | 'Title' | 'Meta'}`, ViewStyle>;
  soft?: boolean;
}

/** The drawing that both kits share. */
export function Skeleton({ count = 3, compact = false, styles, soft }: SkeletonProps) {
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
            <View style={[styles.skeletonTitle, soft && softened]} />
            <View style={styles.skeletonMeta} />
          </View>
        </View>
      ))}
    </View>
  );
}

// Goldglass has bright gold lines. As broad as this one, they would outshine the page.
const softened = { opacity: 0.3 };
