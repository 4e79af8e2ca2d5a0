import { View } from 'react-native';

import { isKeyOf } from '../../core/json';
import { Checkbox } from './Checkbox';

interface RadioGroupProps<Value extends string> {
  /** What a screen reader calls the group. */
  name: string;
  labels: Record<Value, string>;
  selected: NoInfer<Value>;
  disabled: boolean;
  onSelect: (value: NoInfer<Value>) => void;
}

export function RadioGroup<Value extends string>({
  name,
  labels,
  selected,
  disabled,
  onSelect,
}: RadioGroupProps<Value>) {
  const values = Object.keys(labels).filter((value) => isKeyOf(labels, value));
  return (
    <View role="radiogroup" aria-label={name}>
      {values.map((value) => (
        <Checkbox
          key={value}
          role="radio"
          mark="dot"
          label={labels[value]}
          checked={value === selected}
          disabled={disabled}
          onChange={() => onSelect(value)}
        />
      ))}
    </View>
  );
}
