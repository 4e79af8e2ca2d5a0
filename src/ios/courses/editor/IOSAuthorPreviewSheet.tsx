import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { Modal } from '../../../ui/Modal';
import { SafeArea } from '../../../ui/SafeArea';
import { Button } from '../../../ui/widgets';
import { useIOSPresentationScope } from '../../publishing/useIOSPresentationScope';
import { useTextStyles } from '../../useTextStyles';

interface SheetProps {
  visible: boolean;
  onClose: () => void;
  children: ReactNode;
}

export function IOSAuthorPreviewSheet({ visible, onClose, children }: SheetProps) {
  const { theme, reduceMotion } = useIOSDesign();
  const { headline } = useTextStyles();
  const isCurrent = useIOSPresentationScope(visible);
  if (!visible) return null;
  const close = () => isCurrent() && onClose();
  return (
    <Modal
      aria-label="课程预览"
      presentationStyle="pageSheet"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={close}
    >
      <SafeArea edges={['top', 'bottom']} style={{ flex: 1, backgroundColor: theme.colors.background }}>
        <View style={styles.head}>
          <Text role="heading" style={headline}>
            课程预览
          </Text>
          <Button title="返回课程编辑" variant="light" onPress={close} />
        </View>
        <ScrollView contentContainerStyle={styles.body}>{children}</ScrollView>
      </SafeArea>
    </Modal>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', padding: 16 },
  body: { paddingHorizontal: 16, paddingBottom: 32 },
});
