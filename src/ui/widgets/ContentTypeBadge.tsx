import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export const contentTypes = {
  post: { glyph: '▤', label: '图文' },
  activity: { glyph: '◫', label: '活动' },
  course: { glyph: '▶', label: '课堂' },
} as const;

export interface ContentTypeBadgeProps {
  type: keyof typeof contentTypes;
  showLabel?: boolean;
}

export function ContentTypeBadge({ type, showLabel = false }: ContentTypeBadgeProps) {
  const styles = useSocialStyles();
  const { glyph, label } = contentTypes[type];
  return (
    <View accessible role="note" aria-label={`内容类型：${label}`} style={styles.contentTypeBadge}>
      <Text aria-hidden style={styles.contentTypeGlyph}>
        {glyph}
      </Text>
      {showLabel && (
        <Text aria-hidden maxFontSizeMultiplier={1.4} style={styles.contentTypeLabel}>
          {label}
        </Text>
      )}
    </View>
  );
}
