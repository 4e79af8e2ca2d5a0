/*
 * Supplies the lines, buttons and text inputs of a section's form. Buttons and inputs take their
 * state from the nearest ControlsEnabled provider, and stay disabled without one.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { Text } from 'react-native';

import { SpacedButton } from '../../../../ui/widgets';
import { LabelledField } from '../../../forms/LabelledField';
import { useTextStyles } from '../../../useTextStyles';
import type { FieldTable } from './fieldTable';

/** Whether the buttons and inputs of the section around them may be used. */
export const ControlsEnabled = createContext(false);

export function Line({ children }: { children: ReactNode }) {
  return <Text style={[useTextStyles().body, around]}>{children}</Text>;
}

const around = { marginVertical: 2 };

export function Action({ disabled, ...button }: { title: string; disabled?: boolean; onPress: () => void }) {
  // A caller can disable the button further, but can't enable it against the section: `disabled`
  // is taken out of the props spread afterwards.
  return <SpacedButton variant="light" disabled={!useContext(ControlsEnabled) || disabled} {...button} />;
}

interface InputsProps<Key extends string> {
  table: FieldTable<Key>;
  texts: Record<Key, string>;
  /**
   * NoInfer leaves `Key` to be inferred from the table and texts, so a key they lack is a type
   * error here.
   */
  keys: NoInfer<Key>[];
  /** Whose inputs these are, for a screen reader. */
  owner?: string;
  onChange: (key: Key, text: string) => void;
}

export function Inputs<Key extends string>({ table, texts, keys, owner = '', onChange }: InputsProps<Key>) {
  const editable = useContext(ControlsEnabled);
  return keys.map((key) => (
    <LabelledField
      key={key}
      {...table[key]}
      aria-label={owner + table[key].label}
      value={texts[key]}
      editable={editable}
      autoCapitalize="none"
      autoCorrect={false}
      onChangeText={(text) => onChange(key, text)}
    />
  ));
}
