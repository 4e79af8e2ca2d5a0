import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { paletteStyles } from '../appearance/paletteStyles';
import { socialTypography } from '../tokens';
import { Card } from './Card';

interface RecordCardProps {
  title?: string;
  /** Small print above the title. */
  kicker?: string;
  /** Empty lines are left out. */
  lines?: readonly string[];
  /** Small print below the lines. */
  footnote?: string;
  children?: ReactNode;
}

/** One record of a list or a report. */
export function RecordCard({ title, kicker, lines = [], footnote, children }: RecordCardProps) {
  const styles = useStyles();
  return (
    <Card style={styles.card}>
      {kicker ? <Text style={styles.meta}>{kicker}</Text> : null}
      {title ? <Text style={styles.title}>{title}</Text> : null}
      {lines.filter(Boolean).map((line, place) => (
        <RecordLine key={place}>{line}</RecordLine>
      ))}
      {footnote ? <RecordNote>{footnote}</RecordNote> : null}
      {children}
    </Card>
  );
}

export function RecordLine({ children, selectable }: { children: string; selectable?: boolean }) {
  return (
    <Text selectable={selectable} style={useStyles().line}>
      {children}
    </Text>
  );
}

export function RecordNote({ children }: { children: string }) {
  return <Text style={useStyles().meta}>{children}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  card: { gap: 6 },
  title: { ...socialTypography.feedBody, fontWeight: '600', color: palette.text },
  line: { ...socialTypography.feedBody, color: palette.text },
  meta: { ...socialTypography.meta, color: palette.secondaryText },
}));
