import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useAnswerInSight } from '../pageSight';
import { useSocialStyles } from '../socialStyles/socialStyles';

export interface NoticeProps {
  children?: ReactNode;
  danger?: boolean;
  /** The row that was pressed shows the outcome as well, so the page stays there. */
  quiet?: boolean;
}

export function Notice({ children, danger = false, quiet = false }: NoticeProps) {
  const styles = useSocialStyles();
  const mark = useAnswerInSight(children, quiet);
  return (
    <View ref={mark} style={[styles.notice, danger && styles.noticeDanger]}>
      <Text maxFontSizeMultiplier={2} style={[styles.noticeText, danger && styles.noticeDangerText]}>
        {children}
      </Text>
    </View>
  );
}
