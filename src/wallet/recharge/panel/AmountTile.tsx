import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { serverMoney } from '../../../core/money';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { Pressable } from '../../../ui/Pressable';
import { selectedState } from '../../../ui/selectedState';
import { socialTokens, socialTypography } from '../../../ui/tokens';

/** Lays the tiles out two to a row. */
export function AmountTiles({ children }: { children: ReactNode }) {
  return <View style={useStyles().tiles}>{children}</View>;
}

interface AmountTileProps {
  priceMinor: number;
  /** What the amount buys. */
  note: string;
  label: string;
  selected?: boolean;
  disabled: boolean;
  onPress?: () => void;
}

export function AmountTile({
  priceMinor,
  note,
  label,
  selected = false,
  disabled,
  onPress,
}: AmountTileProps) {
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...selectedState(selected)}
      disabled={disabled}
      onPress={onPress}
      style={[styles.tile, selected && styles.selected]}
    >
      <Text maxFontSizeMultiplier={1.6} style={styles.price}>
        {serverMoney(priceMinor)}
      </Text>
      <Text maxFontSizeMultiplier={1.6} style={styles.note}>
        {note}
      </Text>
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 12 },
  tile: {
    flexBasis: '47%',
    flexGrow: 1,
    minHeight: socialTokens.touchTarget.android,
    alignItems: 'center',
    paddingVertical: 14,
    borderWidth: 1,
    borderRadius: socialTokens.radius.card,
    borderColor: palette.separator,
    backgroundColor: palette.surface,
  },
  selected: { borderColor: palette.accent, backgroundColor: palette.accentSurface },
  price: { ...socialTypography.sectionTitle, color: palette.text },
  note: { ...socialTypography.meta, color: palette.secondaryText },
}));
