import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { Modal } from '../../../ui/Modal';
import { SafeArea } from '../../../ui/SafeArea';
import { socialTypography } from '../../../ui/tokens';
import { Field } from '../../../ui/widgets';
import { SocialPressable, SymbolButton } from '../SocialPressable';

export interface SocialReportSheetProps {
  visible: boolean;
  detail: string;
  busy: boolean;
  error: string;
  onChange: (detail: string) => void;
  onClose: () => void;
  onSubmit: () => void;
}

export function SocialReportSheet(props: SocialReportSheetProps) {
  const { visible, detail, busy, error, onChange, onClose, onSubmit } = props;
  const { theme, reduceMotion } = useIOSDesign();
  const { colors, radius } = theme;
  const label = busy ? '正在提交…' : '提交举报';
  const disabled = busy || detail.trim() === '';
  return (
    <Modal
      visible={visible}
      aria-label="举报内容"
      presentationStyle="pageSheet"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onClose}
    >
      <SafeArea edges={['top', 'bottom']} style={[styles.sheet, { backgroundColor: colors.background }]}>
        <View style={[styles.bar, { borderBottomColor: colors.separator }]}>
          <Text role="heading" style={[socialTypography.navigationTitle, { color: colors.text }]}>
            举报内容
          </Text>
          <SymbolButton symbol="close" label="关闭举报，保留草稿" onPress={onClose} />
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
          <Text style={[socialTypography.body, { color: colors.secondaryText }]}>
            请说明违规情况与相关证据。举报将交由平台审核。
          </Text>
          <Field
            multiline
            aria-label="举报原因和证据"
            placeholder="说明举报原因和证据"
            textAlignVertical="top"
            value={detail}
            editable={!busy}
            onChangeText={onChange}
          />
          {error !== '' && (
            <Text aria-live="polite" style={[socialTypography.meta, { color: colors.danger }]}>
              {error}
            </Text>
          )}
          <SocialPressable
            label={label}
            aria-busy={busy}
            disabled={disabled}
            onPress={onSubmit}
            style={[
              styles.submit,
              { backgroundColor: colors.primary, borderRadius: radius.control },
              disabled && styles.disabled,
            ]}
          >
            <Text style={[socialTypography.button, { color: colors.onPrimary }]}>{label}</Text>
          </SocialPressable>
        </ScrollView>
      </SafeArea>
    </Modal>
  );
}

const styles = StyleSheet.create({
  sheet: { flex: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingLeft: 16,
    padding: 4,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  body: { padding: 16, gap: 12 },
  submit: { alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.45 },
});
