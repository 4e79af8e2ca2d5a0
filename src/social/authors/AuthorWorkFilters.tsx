import { Pressable, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { selectedState } from '../../ui/selectedState';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { type AuthorWorkFilter, authorWorkFilters } from './authorWorks';

export interface AuthorWorkFiltersProps {
  selected: AuthorWorkFilter;
  onSelect: (filter: AuthorWorkFilter) => void;
}

export function AuthorWorkFilters({ selected, onSelect }: AuthorWorkFiltersProps) {
  const styles = useStyles();
  return (
    <View style={styles.filters}>
      {authorWorkFilters.map(({ value, label }) => {
        const isSelected = value === selected;
        return (
          <Pressable
            key={value}
            role="button"
            {...selectedState(isSelected)}
            disabled={isSelected}
            onPress={() => onSelect(value)}
            style={({ pressed }) => [styles.filter, isSelected && styles.selected, pressed && styles.pressed]}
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
  filters: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  filter: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: socialTokens.touchTarget.android,
    borderWidth: 1,
    borderColor: palette.separator,
    borderRadius: socialTokens.radius.control,
    backgroundColor: palette.surface,
  },
  selected: { borderColor: palette.primary, backgroundColor: palette.primary },
  pressed: { opacity: 0.7 },
  label: { ...socialTypography.button, color: palette.text },
  selectedLabel: { color: palette.onPrimary },
}));
