import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTypography } from '../../ui/tokens';
import type { AndroidCatalogItem } from './catalogueItem';

export interface CatalogCardProps {
  item: AndroidCatalogItem;
  onPress: (item: AndroidCatalogItem) => void;
}

const ACTIONS = {
  courses: { text: '查看课程目录', hint: '打开课程目录并查看学习权限' },
  activities: { text: '查看活动', hint: '打开活动详情并查看报名条件' },
};

export const CatalogCard = memo(function CatalogCard({ item, onPress }: CatalogCardProps) {
  const { kind, title, description, details } = item;
  const styles = useStyles();
  const action = ACTIONS[kind];
  return (
    <Pressable
      role="button"
      aria-label={`${action.text}：${title}`}
      accessibilityValue={{ text: details.join('，') }}
      accessibilityHint={action.hint}
      onPress={() => onPress(item)}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <Text numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {description !== '' && (
        <Text numberOfLines={3} style={styles.description}>
          {description}
        </Text>
      )}
      <View style={styles.details}>
        {details.map((detail, place) => (
          <Text key={place} style={styles.detail}>
            {detail}
          </Text>
        ))}
      </View>
      <View style={styles.action}>
        <Text style={styles.actionText}>{action.text}</Text>
        <Text style={styles.actionText}>›</Text>
      </View>
    </Pressable>
  );
});

const useStyles = paletteStyles((palette) => ({
  card: {
    paddingVertical: 16,
    gap: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  pressed: { opacity: 0.7 },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  description: { ...socialTypography.feedBody, color: palette.text },
  details: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 2 },
  detail: { ...socialTypography.meta, maxWidth: '100%', color: palette.secondaryText },
  action: { flexDirection: 'row', gap: 4 },
  actionText: { ...socialTypography.label, color: palette.accent },
}));
