import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Card, SectionTitle } from '../../ui/widgets';

/** What a card is about, or how it stands. */
export function Headline({ children }: { children: ReactNode }) {
  return <Text style={useStyles().headline}>{children}</Text>;
}

export function Line({ children, faint = false }: { children: ReactNode; faint?: boolean }) {
  const styles = useStyles();
  return <Text style={faint ? styles.faint : styles.line}>{children}</Text>;
}

/** The title's own margin is the room above it. */
export function TitledCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card style={useStyles().titled}>
      <SectionTitle>{title}</SectionTitle>
      {children}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  titled: { paddingTop: 0 },
  headline: { ...socialTypography.feedBody, fontWeight: '600', color: palette.text, marginVertical: 4 },
  line: {
    ...socialTypography.feedBody,
    color: palette.text,
    marginVertical: 1,
    fontVariant: ['tabular-nums'],
  },
  faint: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 3 },
}));
