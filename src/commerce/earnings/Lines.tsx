import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

/** What a card is about, or how it stands. */
export function Headline({ children }: { children: ReactNode }) {
  return <Text style={useStyles().headline}>{children}</Text>;
}

export function Line({ children, faint = false }: { children: ReactNode; faint?: boolean }) {
  const styles = useStyles();
  return <Text style={faint ? styles.faint : styles.line}>{children}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  headline: { ...socialTypography.feedBody, fontWeight: '600', color: palette.text, marginVertical: 4 },
  line: {
    ...socialTypography.feedBody,
    color: palette.text,
    marginVertical: 1,
    fontVariant: ['tabular-nums'],
  },
  faint: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 3 },
}));
