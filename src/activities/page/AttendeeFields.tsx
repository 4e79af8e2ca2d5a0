import { Text, View } from 'react-native';

import { textOf } from '../../core/text';
import { Checkbox, Field } from '../../ui/widgets';
import type { RegistrationField } from '../registration/activityParticipantInput';
import type { RegistrationDraft } from './activityPageState';
import { usePageStyles } from './usePageStyles';

interface AttendeeFieldsProps {
  fields: readonly RegistrationField[];
  draft: RegistrationDraft;
  locked: boolean;
  onEdit: (changes: Partial<RegistrationDraft>) => void;
}

/** Who is coming, and the organiser's questions. */
export function AttendeeFields({ fields, draft, locked, onEdit }: AttendeeFieldsProps) {
  const styles = usePageStyles();
  return (
    <>
      <Field
        aria-label="参加人姓名"
        placeholder="参加人姓名"
        maxLength={80}
        editable={!locked}
        value={draft.name}
        onChangeText={(name) => onEdit({ name })}
      />
      <Field
        aria-label="参加人手机号"
        placeholder="参加人手机号"
        keyboardType="phone-pad"
        maxLength={11}
        editable={!locked}
        value={draft.phone}
        onChangeText={(phone) => onEdit({ phone })}
      />
      {fields.map((field) => (
        <View key={field.key}>
          <Text style={styles.question}>{field.required ? `${field.label}（必填）` : field.label}</Text>
          <Answer
            field={field}
            answer={textOf(draft.answers[field.key])}
            locked={locked}
            onAnswer={(answer) => onEdit({ answers: { ...draft.answers, [field.key]: answer } })}
          />
        </View>
      ))}
    </>
  );
}

interface AnswerProps {
  field: RegistrationField;
  answer: string;
  locked: boolean;
  onAnswer: (answer: string) => void;
}

function Answer({ field: { type, label, placeholder, options }, answer, locked, onAnswer }: AnswerProps) {
  if (type === 'text' || type === 'textarea') {
    return (
      <Field
        aria-label={label}
        placeholder={placeholder || label}
        maxLength={500}
        multiline={type === 'textarea'}
        editable={!locked}
        value={answer}
        onChangeText={onAnswer}
      />
    );
  }

  const takesSeveral = type === 'checkbox';
  const chosen = takesSeveral ? answer.split(',').filter(Boolean) : [answer];
  const toggled = (option: string, isOn: boolean) =>
    (isOn ? [...chosen, option] : chosen.filter((other) => other !== option)).join(',');
  return (
    <View role={takesSeveral ? 'group' : 'radiogroup'} aria-label={label}>
      {options.map((option, place) => (
        <Checkbox
          key={place}
          role={takesSeveral ? 'checkbox' : 'radio'}
          label={option}
          checked={chosen.includes(option)}
          disabled={locked}
          onChange={(isOn) => onAnswer(takesSeveral ? toggled(option, isOn) : option)}
        />
      ))}
    </View>
  );
}
