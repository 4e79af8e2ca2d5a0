import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

interface CardLineProps {
  children: ReactNode;
  strong?: boolean;
  selectable?: boolean;
}

/** One line in the card of an order, a refund or an invoice. */
export function CardLine({ children, strong = false, selectable }: CardLineProps) {
  const styles = useStyles();
  return (
    <Text selectable={selectable} style={strong ? styles.strong : styles.line}>
      {children}
    </Text>
  );
}

export function CardTitle({ children }: { children: string }) {
  return (
    <Text role="heading" style={useStyles().title}>
      {children}
    </Text>
  );
}

/** Buttons keep their distance above and cards theirs below, so a card would touch the button before it. */
export function CardGap() {
  return <View style={useStyles().gap} />;
}

const useStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.sectionTitle, marginBottom: 8, color: palette.text },
  strong: { ...socialTypography.author, marginVertical: 4, color: palette.text },
  line: { ...socialTypography.meta, marginVertical: 4, color: palette.secondaryText },
  gap: { height: 12 },
}));
