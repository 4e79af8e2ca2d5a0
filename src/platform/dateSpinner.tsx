import DateTimePicker from '@react-native-community/datetimepicker';

import type { DateSpinnerProps } from './dateSpinnerProps';

export function DateSpinner({ onChange, label, dark, height, ...picker }: DateSpinnerProps) {
  return (
    <DateTimePicker
      {...picker}
      accessibilityLabel={label}
      mode="datetime"
      display="spinner"
      locale="zh-CN"
      themeVariant={dark ? 'dark' : 'light'}
      onValueChange={(_, date) => onChange(date)}
      style={{ width: '100%', height }}
    />
  );
}
