import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export interface NoticeProps {
  children?: ReactNode;
  danger?: boolean;
}

export function Notice({ children, danger = false }: NoticeProps) {
  const styles = useSocialStyles();
  return (
    <View style={[styles.notice, danger && styles.noticeDanger]}>
      <Text maxFontSizeMultiplier={2} style={[styles.noticeText, danger && styles.noticeDangerText]}>
        {children}
      </Text>
    </View>
  );
}
