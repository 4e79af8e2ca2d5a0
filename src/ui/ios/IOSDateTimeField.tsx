import { useLayoutEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { androidDateTime, readInstant } from '../../core/dateTime';
import { serverNow } from '../../core/serverClock';
import { DateSpinner } from '../../platform/dateSpinner';
import { Modal } from '../Modal';
import { Pressable } from '../Pressable';
import { SafeArea } from '../SafeArea';
import { Button } from '../widgets/Button';
import { useIOSDesign } from './design';
import { IOSSymbol } from './IOSSymbol';
import { useIOSRouteFocus } from './routeContext';

export interface IOSDateTimeFieldProps {
  /** An ISO instant; any other text means that nothing is chosen. */
  value: string;
  onChange: (value: string) => void;
  label?: string;
  disabled?: boolean;
  /** The identity of the form. A change closes the sheet. */
  scopeKey?: string;
}

/** Picks a moment in the phone's time zone. The caller hears of it only when it's confirmed. */
export function IOSDateTimeField(props: IOSDateTimeFieldProps) {
  const { value, onChange, label = '活动开始时间', disabled = false, scopeKey } = props;
  const { colors, typography, radius } = useIOSDesign().theme;
  const { focused } = useIOSRouteFocus();
  /** What the spinner shows; null while the sheet is closed. */
  const [picked, setPicked] = useState<Date | null>(null);
  const close = () => setPicked(null);
  // Closed before anything is painted, so no press can confirm a choice that was made for other inputs.
  useLayoutEffect(() => setPicked(null), [value, disabled, focused, scopeKey]);

  const instant = readInstant(value);
  const text = instant ? androidDateTime(value) : '选择日期与时间';

  function confirm(): void {
    close();
    if (picked && picked.getTime() !== instant?.getTime()) onChange(picked.toISOString());
  }

  return (
    <View style={styles.field}>
      <Text style={[typography.callout, { color: colors.secondaryText }]}>{label}</Text>
      <Pressable
        role="button"
        aria-label={`${label}，${text}`}
        disabled={disabled}
        onPress={() => focused && setPicked(instant ?? new Date(serverNow()))}
        style={[
          styles.surface,
          { borderRadius: radius.control, backgroundColor: colors.raised },
          disabled && styles.disabled,
        ]}
        testID="ios-datetime-open"
      >
        <IOSSymbol name="activity" />
        <Text style={[typography.body, styles.shrinks, { color: colors.text }]}>{text}</Text>
      </Pressable>
      <Text style={[typography.footnote, { color: colors.secondaryText }]}>
        按当前设备时区显示，提交保留同一时间点。
      </Text>
      {picked && (
        <Sheet
          label={label}
          date={picked}
          onTurn={(date) => !Number.isNaN(date.getTime()) && setPicked((open) => open && date)}
          onConfirm={confirm}
          onCancel={close}
        />
      )}
    </View>
  );
}

interface SheetProps {
  label: string;
  date: Date;
  onTurn: (date: Date) => void;
  onConfirm: () => void;
  onCancel: () => void;
}

function Sheet({ label, date, onTurn, onConfirm, onCancel }: SheetProps) {
  const { theme, reduceMotion } = useIOSDesign();
  const { colors, typography } = theme;
  return (
    <Modal
      aria-label={label}
      transparent
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onCancel}
    >
      <View style={styles.backdrop}>
        <SafeArea
          accessibilityViewIsModal
          edges={['bottom', 'left', 'right']}
          style={[styles.sheet, { backgroundColor: colors.surface }]}
        >
          <ScrollView contentContainerStyle={styles.scrolled}>
            <Text role="heading" style={[typography.headline, { color: colors.text }]}>
              {label}
            </Text>
            <Text style={[typography.footnote, { color: colors.secondaryText }]}>
              选择完成后点“确定”，取消不会改变原来的时间。
            </Text>
            <DateSpinner
              value={date}
              onChange={onTurn}
              label={label}
              dark={theme.dark}
              textColor={colors.text}
              height={216}
              testID="ios-datetime-picker"
            />
          </ScrollView>
          <View style={styles.buttons}>
            <Button title="确定" onPress={onConfirm} testID="ios-datetime-confirm" />
            <Button title="取消" variant="light" onPress={onCancel} testID="ios-datetime-cancel" />
          </View>
        </SafeArea>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  field: { gap: 6, marginBottom: 12 },
  surface: { flexDirection: 'row', alignItems: 'center', minHeight: 48, gap: 12, padding: 12 },
  disabled: { opacity: 0.5 },
  shrinks: { flexShrink: 1 },
  backdrop: { flex: 1, justifyContent: 'flex-end', backgroundColor: 'rgba(0,0,0,0.45)' },
  sheet: { maxHeight: '90%', padding: 16, borderTopLeftRadius: 20, borderTopRightRadius: 20 },
  scrolled: { gap: 12 },
  buttons: { gap: 8, marginTop: 12 },
});
