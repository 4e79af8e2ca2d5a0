import { ScrollView, StyleSheet, Text } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { Pressable } from '../../../ui/Pressable';
import { selectedState } from '../../../ui/selectedState';

interface TabsProps<Value> {
  items: readonly { value: Value; title: string }[];
  selected: Value;
  onSelect: (value: Value) => void;
}

export function IOSManagementTabs<Value extends string>({ items, selected, onSelect }: TabsProps<Value>) {
  const { colors, typography, radius } = useIOSDesign().theme;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.strip}
      contentContainerStyle={styles.row}
    >
      {items.map(({ value, title }) => {
        const isSelected = value === selected;
        const frame = {
          borderColor: isSelected ? colors.accent : colors.separator,
          borderRadius: radius.control,
        };
        return (
          <Pressable
            key={value}
            role="button"
            aria-label={title}
            {...selectedState(isSelected)}
            style={({ pressed }) => [styles.tab, frame, pressed && styles.pressed]}
            onPress={() => onSelect(value)}
          >
            <Text
              maxFontSizeMultiplier={2}
              style={[typography.callout, { color: isSelected ? colors.accent : colors.text }]}
            >
              {title}
            </Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginBottom: 12 },
  row: { gap: 8 },
  tab: {
    minWidth: 104,
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.65 },
});
