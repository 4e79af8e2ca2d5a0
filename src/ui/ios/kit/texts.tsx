/*
 * Draws the kit's plain text pieces: a filled message box, a bordered placeholder and a heading.
 * Each asks `useKitLook` for colours while rendering and lays them over the shared sheet. In a
 * style array the later entry wins, so the order from base to theme to colour matters. Text grows
 * with the system font size, but to no more than twice its size.
 */
import { useContext, type ReactNode } from 'react';
import { Text, View } from 'react-native';

import type { NoticeProps } from '../../widgets/Notice';
import { IOSRecordPresentation } from '../design';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function Notice({ children, danger = false }: NoticeProps) {
  const { colors, theme } = useKitLook();
  // A danger message keeps its filled box even in a record. Without a theme this value changes
  // nothing, because the transparent style also needs `theme`.
  const plain = useContext(IOSRecordPresentation) && !danger;
  return (
    <View
      style={[
        styles.notice,
        { backgroundColor: colors.raised },
        theme && { padding: 12 },
        theme && plain && { backgroundColor: 'transparent', paddingHorizontal: 0, paddingVertical: 4 },
      ]}
    >
      <Text
        maxFontSizeMultiplier={2}
        style={[
          styles.noticeText,
          theme?.typography.footnote,
          { color: danger ? colors.danger : colors.secondaryText },
        ]}
      >
        {children}
      </Text>
    </View>
  );
}

export function Empty({ children }: { children?: ReactNode }) {
  const { colors, scheme, theme } = useKitLook();
  return (
    <View style={[styles.empty, { backgroundColor: scheme.surface, borderColor: scheme.separator }]}>
      <Text
        maxFontSizeMultiplier={2}
        style={[styles.emptyText, theme?.typography.body, { color: colors.secondaryText }]}
      >
        {children}
      </Text>
    </View>
  );
}

export function SectionTitle({ children }: { children?: ReactNode }) {
  const { colors, theme } = useKitLook();
  return (
    <Text
      maxFontSizeMultiplier={2}
      style={[styles.sectionTitle, { color: colors.text }, theme && { marginTop: 24, marginBottom: 12 }]}
    >
      {children}
    </Text>
  );
}
