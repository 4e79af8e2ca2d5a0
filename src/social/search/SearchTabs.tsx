import { Pressable, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { type SearchTab, searchTabs } from './searchPage';

export interface SearchTabsProps {
  selected: SearchTab;
  disabled: boolean;
  onSelect: (tab: SearchTab) => void;
}

export function SearchTabs({ selected, disabled, onSelect }: SearchTabsProps) {
  const styles = useStyles();
  return (
    <View role="tablist" style={styles.tabs}>
      {searchTabs.map(({ value, label }) => {
        const isSelected = value === selected;
        return (
          <Pressable
            key={value}
            role="tab"
            aria-label={`搜索${label}`}
            aria-selected={isSelected}
            disabled={disabled}
            onPress={() => onSelect(value)}
            style={({ pressed }) => [styles.tab, isSelected && styles.selected, pressed && styles.pressed]}
          >
            <Text maxFontSizeMultiplier={1.35} style={[styles.label, isSelected && styles.selectedLabel]}>
              {label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  tabs: { flexDirection: 'row', flexWrap: 'wrap', marginVertical: 8 },
  tab: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: socialTokens.touchTarget.android,
    minHeight: socialTokens.touchTarget.android,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: socialTokens.radius.control,
  },
  selected: { borderColor: palette.separator, backgroundColor: palette.raised },
  pressed: { opacity: 0.7 },
  label: { ...socialTypography.button, fontWeight: '500', color: palette.secondaryText },
  selectedLabel: { fontWeight: '600', color: palette.text },
}));
