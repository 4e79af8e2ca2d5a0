import { Text, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { androidPageStyles } from '../../ui/pageChrome';
import { Pressable } from '../../ui/Pressable';
import { filterLabels, type PlazaFilter, plazaFilters } from './plazaFilters';
import { usePlazaStyles } from './usePlazaStyles';

export interface PlazaToolbarProps {
  canPublish: boolean;
  filter: PlazaFilter;
  navigate: Navigate;
  onFilter: (filter: PlazaFilter) => void;
}

/** The kinds of content to choose from, and the way to the publishing page. */
export function PlazaToolbar({ canPublish, filter, navigate, onFilter }: PlazaToolbarProps) {
  const styles = usePlazaStyles();
  return (
    <View style={[androidPageStyles.toolbar, styles.toolbar]}>
      <View role="tablist" style={styles.filters}>
        {plazaFilters.map((value) => {
          const isActive = value === filter;
          return (
            <Pressable
              key={value}
              role="tab"
              aria-label={`筛选${filterLabels[value]}`}
              aria-selected={isActive}
              onPress={() => onFilter(value)}
              style={[styles.filter, androidPageStyles.filter, isActive && styles.filterActive]}
            >
              <Text
                maxFontSizeMultiplier={1.35}
                style={[androidPageStyles.filterText, styles.filterText, isActive && styles.filterTextActive]}
              >
                {filterLabels[value]}
              </Text>
            </Pressable>
          );
        })}
      </View>
      <Pressable
        role="button"
        aria-label="发布"
        accessibilityHint={canPublish ? '进入当前社群发布页' : '当前社群未开放发布权限'}
        disabled={!canPublish}
        onPress={() => navigate('publish')}
        style={({ pressed }) => [
          styles.publish,
          androidPageStyles.publish,
          canPublish ? pressed && styles.pressed : styles.publishDisabled,
        ]}
      >
        <View style={styles.publishPill}>
          <Text maxFontSizeMultiplier={1.35} style={styles.publishText}>
            ＋
          </Text>
          <Text maxFontSizeMultiplier={1.35} style={styles.publishText}>
            发布
          </Text>
        </View>
      </Pressable>
    </View>
  );
}
