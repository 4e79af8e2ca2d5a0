import { View } from 'react-native';

import { Checkbox } from './Checkbox';
import { choicesOf } from './ChoiceRow';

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
  return (
    <View role="radiogroup" aria-label={name}>
      {choicesOf(labels).map(({ value, label }) => (
        <Checkbox
          key={value}
          role="radio"
          mark="dot"
          label={label}
          checked={value === selected}
          disabled={disabled}
          onChange={() => onSelect(value)}
        />
      ))}
    </View>
  );
}
