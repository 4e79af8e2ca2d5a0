import { StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol } from '../../ui/ios/IOSSymbol';
import { Pressable } from '../../ui/Pressable';
import { ChoiceRow, choicesOf } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';

export function FeedPlaceholder() {
  const { colors } = useIOSDesign().theme;
  return (
    <View accessible role="progressbar" aria-label="正在加载广场内容" style={styles.placeholder}>
      {(['86%', '100%', '68%'] as const).map((width) => (
        <View key={width} style={[styles.bar, { width, backgroundColor: colors.raised }]} />
      ))}
    </View>
  );
}

export interface IOSPageIntroProps {
  title: string;
  subtitle: string;
  onSearch?: () => void;
}

export function IOSPageIntro({ title, subtitle, onSearch }: IOSPageIntroProps) {
  const { colors, radius } = useIOSDesign().theme;
  const text = useTextStyles();
  return (
    <View style={styles.intro}>
      <View style={styles.titles}>
        <Text role="heading" style={text.largeTitle}>
          {title}
        </Text>
        <Text style={text.footnote}>{subtitle}</Text>
      </View>
      {onSearch && (
        <Pressable
          role="button"
          aria-label="搜索内容与社群"
          onPress={onSearch}
          style={[styles.search, { borderRadius: radius.control, backgroundColor: colors.raised }]}
        >
          <IOSSymbol name="search" color={colors.text} />
        </Pressable>
      )}
    </View>
  );
}

export interface IOSContentFiltersProps<Value extends string> {
  /** The label of each filter. */
  items: Record<Value, string>;
  selected: Value;
  onSelect: (value: Value) => void;
}

export function IOSContentFilters<Value extends string>({
  items,
  selected,
  onSelect,
}: IOSContentFiltersProps<Value>) {
  const choices = choicesOf(items).map((one) => ({ ...one, spokenLabel: `筛选${one.label}` }));
  return (
    <ChoiceRow<Value>
      layout="scrollingChips"
      tone="dark"
      choices={choices}
      selected={selected}
      onSelect={onSelect}
    />
  );
}

const styles = StyleSheet.create({
  placeholder: { gap: 12, paddingVertical: 24 },
  bar: { height: 12, borderRadius: 6 },
  intro: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  titles: { flex: 1, minWidth: 0 },
  search: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
});
