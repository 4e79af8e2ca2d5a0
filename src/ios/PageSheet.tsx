/*
 * Lays out a titled page sheet: a head row, a scrolling body and an optional footer outside the
 * scroll area. It keeps no open state of its own. The close button and the modal's close request
 * both end in onClose, and the caller decides what follows.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../ui/ios/design';
import { Modal } from '../ui/Modal';
import { SafeArea } from '../ui/SafeArea';
import { Button } from '../ui/widgets';
import { useTextStyles } from './useTextStyles';

interface PageSheetProps {
  title: string;
  /** The button beside the title. Without it, the content has to offer the way back. */
  closeTitle?: string;
  /**
   * Must cope with either source, the button or the system's own close request, as it isn't told
   * which one called.
   */
  onClose: () => void;
  /** Stays below the content while that scrolls. */
  footer?: ReactNode;
  children: ReactNode;
}

export function PageSheet({ title, closeTitle, onClose, footer, children }: PageSheetProps) {
  // With reduced motion the sheet appears at once instead of sliding in.
  const { theme, reduceMotion } = useIOSDesign();
  const { headline } = useTextStyles();
  const { background: backgroundColor, separator: borderColor } = theme.colors;
  return (
    <Modal
      aria-label={title}
      presentationStyle="pageSheet"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onClose}
    >
      <SafeArea accessibilityViewIsModal style={{ flex: 1, backgroundColor }}>
        <View style={styles.head}>
          <Text role="heading" style={headline}>
            {title}
          </Text>
          {closeTitle && <Button title={closeTitle} variant="light" onPress={onClose} />}
        </View>
        <ScrollView tabIndex={0} contentContainerStyle={styles.body}>
          {children}
        </ScrollView>
        {footer && <View style={[styles.footer, { borderColor }]}>{footer}</View>}
      </SafeArea>
    </Modal>
  );
}

/**
 * The head pushes title and button to opposite edges; with no button the title stays at the start.
 * The footer's top line is the thinnest the screen can draw.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', padding: 16 },
  body: { paddingHorizontal: 16, paddingBottom: 32 },
  footer: { paddingHorizontal: 16, paddingVertical: 8, borderTopWidth: StyleSheet.hairlineWidth },
});
