import { View } from 'react-native';

import { labelFor } from '../../../core/labels';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { ChoiceRow, TextLine } from '../../../ui/widgets';
import { choiceLabels } from '../application/choiceLabels';
import type { DraftSection } from '../application/merchantApplicationDraft';
import type { MerchantFieldSpec } from '../application/merchantFields';
import type { ApplicationEditor } from './createApplicationEditor';
import { useDraftValue } from './useDraftValue';

export interface FormProps {
  editor: ApplicationEditor;
  busy: boolean;
  /** Whether anything may be sent to the server now. */
  canSend: boolean;
}

export const chosenTitle = (label: string, isChosen: boolean) => (isChosen ? `已选 · ${label}` : label);

interface ChoicesProps<Value> {
  values: readonly Value[];
  labels: Record<string, string>;
  selected: string;
  disabled: boolean;
  onSelect: (value: Value) => void;
}

export function Choices<Value extends string>({ values, labels, selected, ...row }: ChoicesProps<Value>) {
  const chosen = values.find((value) => value === selected);
  return (
    <ChoiceRow<Value | undefined>
      layout="chips"
      tone="dark"
      role="button"
      choices={values.map((value) => ({
        value,
        label: chosenTitle(labelFor(labels, value, value), value === chosen),
      }))}
      selected={chosen}
      disabled={row.disabled}
      onSelect={(value) => value && row.onSelect(value)}
    />
  );
}

interface SwitchProps {
  editor: ApplicationEditor;
  name: 'agreementAccepted' | 'openingIntentConfirmed' | 'replaceSecure';
  title: string;
  titleWhenOn?: string;
  disabled: boolean;
}

export function DraftSwitch({
  editor,
  name,
  title,
  titleWhenOn = `已确认 · ${title}`,
  disabled,
}: SwitchProps) {
  const isOn = useDraftValue(editor, (draft) => draft[name]);
  return (
    <AndroidEditorButton
      title={isOn ? titleWhenOn : title}
      variant={isOn ? 'gold' : 'light'}
      disabled={disabled}
      onPress={() => editor.edit({ [name]: !isOn })}
    />
  );
}

interface FieldProps extends FormProps {
  section: DraftSection;
  field: MerchantFieldSpec;
}

export function Fields({
  fields,
  ...form
}: Omit<FieldProps, 'field'> & { fields: readonly MerchantFieldSpec[] }) {
  return fields.map((field) => {
    const Control = field.document ? DocumentField : ValueField;
    return <Control key={field.key} {...form} field={field} />;
  });
}

function ValueField({ editor, busy, section, field: { key, label, max = 512, choices } }: FieldProps) {
  const value = useDraftValue(editor, (draft) => draft[section][key] ?? '');
  const store = (text: string) => editor.setText(section, key, text);
  if (choices) {
    return (
      <View>
        <TextLine kind="label">{label}</TextLine>
        <Choices values={choices} labels={choiceLabels} selected={value} disabled={busy} onSelect={store} />
      </View>
    );
  }
  return (
    <AndroidAuthoringField
      label={label}
      value={value}
      maxLength={max}
      editable={!busy}
      autoCorrect={false}
      autoComplete="off"
      onChangeText={store}
    />
  );
}

function DocumentField({ editor, busy, canSend, field: { key, label } }: FieldProps) {
  const count = useDraftValue(editor, ({ references }) => references[key]?.length ?? 0);
  return (
    <View>
      <TextLine kind="label">{`${label}：已选择 ${count} 份`}</TextLine>
      <AndroidEditorButton
        title={`选择${label}`}
        variant="light"
        disabled={!canSend}
        onPress={() => void editor.pick(key)}
      />
      {count > 0 && (
        <AndroidEditorButton
          title={`移除${label}`}
          variant="light"
          disabled={busy}
          onPress={() => editor.removeReferences(key)}
        />
      )}
    </View>
  );
}
