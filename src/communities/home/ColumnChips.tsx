import { Pressable, ScrollView, Text } from 'react-native';

import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { selectedState } from '../../ui/selectedState';
import { socialTokens, socialTypography } from '../../ui/tokens';

export const ALL_COLUMNS = '全部';

export interface ColumnChipsProps {
  columns: readonly string[];
  selected: string;
  onSelect: (column: string) => void;
}

/** The columns of a community's posts to choose from. */
export function ColumnChips({ columns, selected, onSelect }: ColumnChipsProps) {
  const styles = useStyles();
  const excludeGesture = useAndroidGestureExclusion();
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      onTouchStart={excludeGesture}
      style={styles.row}
      contentContainerStyle={styles.content}
    >
      {[...new Set([ALL_COLUMNS, ...columns])].map((column) => {
        const isSelected = column === selected;
        return (
          <Pressable
            key={column}
            role="button"
            {...selectedState(isSelected)}
            onPress={() => onSelect(column)}
            style={styles.chip}
          >
            <Text maxFontSizeMultiplier={1.4} style={[styles.text, isSelected && styles.textSelected]}>
              {column}
            </Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

const useStyles = paletteStyles((palette) => ({
  // Runs to the edges of the page.
  row: { flexGrow: 0, marginHorizontal: -16 },
  content: { gap: 8, paddingHorizontal: 16 },
  chip: { justifyContent: 'center', minHeight: socialTokens.touchTarget.android },
  text: {
    ...socialTypography.label,
    overflow: 'hidden',
    paddingHorizontal: 14,
    paddingVertical: 5,
    borderRadius: socialTokens.radius.pill,
    color: palette.secondaryText,
    backgroundColor: palette.raised,
  },
  textSelected: { color: palette.accent, backgroundColor: palette.accentSurface },
}));
