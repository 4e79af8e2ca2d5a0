import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { Card } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';

interface FinancialLinesProps {
  title: string;
  lines: readonly string[];
  children?: ReactNode;
}

export function FinancialLines({ title, lines, children }: FinancialLinesProps) {
  const text = useTextStyles();
  return (
    <Card style={styles.card}>
      <Text style={text.headline}>{title}</Text>
      {lines.map((line, place) => (
        <Text key={place} style={text.footnote}>
          {line}
        </Text>
      ))}
      {children}
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 6 } });
