import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { Tag } from '../../ui/Tag';
import { socialTypography } from '../../ui/tokens';
import { searchLabel, type SearchResult } from './searchPage';

export interface SearchResultCardProps {
  result: SearchResult;
  onPress: (result: SearchResult) => void;
}

export const SearchResultCard = memo(function SearchResultCard({ result, onPress }: SearchResultCardProps) {
  const { kind, title, excerpt } = result;
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      onPress={() => onPress(result)}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
      testID="search-result"
    >
      <View style={styles.head}>
        <Tag style={styles.kind}>{searchLabel(kind)}</Tag>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
      </View>
      {excerpt !== '' && (
        <Text numberOfLines={3} style={styles.excerpt}>
          {excerpt}
        </Text>
      )}
    </Pressable>
  );
});

const useStyles = paletteStyles((palette) => ({
  card: {
    paddingVertical: 14,
    gap: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  pressed: { opacity: 0.7 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  kind: { flexShrink: 0, marginTop: 3 },
  title: { ...socialTypography.sectionTitle, flex: 1, minWidth: 0, color: palette.text },
  excerpt: { ...socialTypography.meta, color: palette.secondaryText },
}));
