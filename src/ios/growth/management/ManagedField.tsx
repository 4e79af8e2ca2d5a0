import { StyleSheet, Text, View } from 'react-native';

import { IOSDateTimeField } from '../../../ui/ios/IOSDateTimeField';
import { Button, Field, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { ManagedFieldDefinition } from './managedFields';

interface ManagedFieldProps {
  definition: ManagedFieldDefinition;
  value: string;
  disabled: boolean;
  scopeKey: string;
  onChange: (value: string) => void;
}

export function ManagedField({ definition, ...input }: ManagedFieldProps) {
  const { label, hint, multiline, date, options, emptyLabel = '暂无可选内容，请刷新后重试。' } = definition;
  const { value, disabled, onChange } = input;
  const text = useTextStyles();

  return (
    <View style={styles.block}>
      {date ? (
        <IOSDateTimeField label={label} {...input} />
      ) : (
        <Text style={[text.callout, styles.label]}>{label}</Text>
      )}
      {options?.length === 0 && <Notice>{emptyLabel}</Notice>}
      {options?.map((option) => (
        <Button
          key={option.value}
          title={option.value === value ? `已选 · ${option.label}` : option.label}
          variant="light"
          disabled={disabled}
          onPress={() => onChange(option.value)}
        />
      ))}
      {!date && !options && (
        <Field
          aria-label={label}
          placeholder={label}
          accessibilityHint={hint}
          multiline={multiline}
          value={value}
          editable={!disabled}
          onChangeText={onChange}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ block: { marginBottom: 12 }, label: { marginBottom: 6 } });
