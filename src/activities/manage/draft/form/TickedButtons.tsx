import { View } from 'react-native';

import { isKeyOf } from '../../../../core/json';
import { AndroidEditorButton } from '../../../../ui/pageChrome';
import { formStyles } from '../../formStyles';

interface TickedButtonsProps<Value extends string> {
  labels: Record<Value, string>;
  selected: Value;
  disabled: boolean;
  onSelect: (value: Value) => void;
}

/** One button for each value, with a tick before the chosen one. */
export function TickedButtons<Value extends string>(props: TickedButtonsProps<Value>) {
  const { labels, selected, disabled, onSelect } = props;
  const values = Object.keys(labels).filter((value) => isKeyOf(labels, value));
  return (
    <View style={formStyles.buttons}>
      {values.map((value) => (
        <AndroidEditorButton
          key={value}
          title={value === selected ? `✓ ${labels[value]}` : labels[value]}
          variant="light"
          disabled={disabled}
          onPress={() => onSelect(value)}
        />
      ))}
    </View>
  );
}
