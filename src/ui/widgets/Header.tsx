import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';
import { BrandMark } from './BrandMark';

export interface HeaderProps {
  eyebrow?: string;
  title?: string;
  action?: ReactNode;
}

export function Header({ eyebrow, title, action }: HeaderProps) {
  const styles = useSocialStyles();
  return (
    <View style={styles.header}>
      <BrandMark />
      <View style={styles.headerText}>
        <Text maxFontSizeMultiplier={1.4} numberOfLines={1} style={styles.eyebrow}>
          {eyebrow}
        </Text>
        <Text maxFontSizeMultiplier={1.8} numberOfLines={2} style={styles.title}>
          {title}
        </Text>
      </View>
      {action}
    </View>
  );
}
