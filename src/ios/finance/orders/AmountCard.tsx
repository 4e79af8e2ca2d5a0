import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Card } from '../../../ui/widgets';
import { plainMoney } from '../plainValues';

interface AmountCardProps {
  kicker: string;
  title: string;
  /** Empty lines are left out. */
  lines: readonly string[];
  minor: number | null;
  onPress?: () => void;
  children?: ReactNode;
}

/** An order or an invoice, with its amount at the side. */
export function AmountCard({ kicker, title, lines, minor, onPress, children }: AmountCardProps) {
  const styles = useRecordStyles();
  return (
    <Card onPress={onPress} style={styles.lines}>
      <View style={styles.spread}>
        <View style={[styles.wide, styles.lines]}>
          {kicker !== '' && <Text style={styles.accent}>{kicker}</Text>}
          <Text style={styles.name}>{title}</Text>
          {lines.filter(Boolean).map((line, place) => (
            <Text key={place} style={styles.meta}>
              {line}
            </Text>
          ))}
        </View>
        <Text style={styles.name}>{plainMoney(minor)}</Text>
      </View>
      {children}
    </Card>
  );
}
