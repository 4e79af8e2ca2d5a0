import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { useRecordStyles } from '../useRecordStyles';
import { Card } from './Card';

interface LinesCardProps {
  title?: string;
  lines: readonly string[];
  children?: ReactNode;
}

export function LinesCard({ title, lines, children }: LinesCardProps) {
  const styles = useRecordStyles();
  return (
    <Card style={styles.lines}>
      {title !== undefined && <Text style={styles.name}>{title}</Text>}
      {lines.map((line, index) => (
        <Text key={index} style={styles.body}>
          {line}
        </Text>
      ))}
      {children}
    </Card>
  );
}
