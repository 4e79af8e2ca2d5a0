/*
 * Wraps its children in a modal page sheet that scrolls inside the safe area and takes its
 * background and motion from the design settings.
 */
import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';

import { useIOSDesign } from '../../ui/ios/design';
import { Modal } from '../../ui/Modal';
import { SafeArea } from '../../ui/SafeArea';

interface PageSheetProps {
  label: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * No open state is kept here: a request to close only calls onClose, and the sheet goes away when
 * the caller stops rendering it.
 */
export function PageSheet({ label, onClose, children }: PageSheetProps) {
  const { theme, reduceMotion } = useIOSDesign();
  return (
    <Modal
      aria-label={label}
      presentationStyle="pageSheet"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onClose}
    >
      <SafeArea edges={['top', 'bottom']} style={{ flex: 1, backgroundColor: theme.colors.background }}>
        <ScrollView accessibilityViewIsModal contentContainerStyle={{ padding: 16 }}>
          {children}
        </ScrollView>
      </SafeArea>
    </Modal>
  );
}
