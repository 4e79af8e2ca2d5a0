import { Pressable, Text, View } from 'react-native';

import { paletteStyles } from '../ui/appearance/paletteStyles';
import { androidRootStyles } from '../ui/pageChrome';
import { socialTokens } from '../ui/tokens';

export interface SegmentedTabsProps {
  labels: readonly string[];
  selected: number;
  onSelect: (index: number) => void;
}

export function SegmentedTabs({ labels, selected, onSelect }: SegmentedTabsProps) {
  const styles = useStyles();
  return (
    <View role="tablist" style={[androidRootStyles.segmented, styles.row]}>
      {labels.map((label, index) => {
        const isSelected = index === selected;
        return (
          <Pressable
            key={label}
            role="tab"
            aria-label={label}
            aria-selected={isSelected}
            onPress={() => onSelect(index)}
            style={[androidRootStyles.segment, styles.segment, isSelected && styles.segmentSelected]}
          >
            <Text
              maxFontSizeMultiplier={1.35}
              style={[androidRootStyles.segmentText, isSelected ? styles.textSelected : styles.text]}
            >
              {label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  row: { flexDirection: 'row', gap: 4 },
  segment: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: socialTokens.radius.control,
  },
  segmentSelected: { backgroundColor: palette.accentSurface },
  text: { fontWeight: '500', color: palette.secondaryText },
  textSelected: { color: palette.accent },
}));
