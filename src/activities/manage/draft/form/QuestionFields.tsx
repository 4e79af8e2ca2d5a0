import { memo, useState } from 'react';
import { View } from 'react-native';

import { changedAt } from '../../../../core/lists';
import { serverNow } from '../../../../core/serverClock';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../../ui/pageChrome';
import { Card, SectionTitle } from '../../../../ui/widgets';
import { formStyles } from '../../formStyles';
import { FIELD_TYPE_LABELS, isChoiceType, MAX_FIELDS, type RegistrationField } from '../activityDraft';
import { TickedButtons } from './TickedButtons';

interface QuestionFieldsProps {
  fields: RegistrationField[];
  editable: boolean;
  creation: boolean;
  onChange: (fields: RegistrationField[]) => void;
}

type Edit = (fields: RegistrationField[]) => RegistrationField[];

/** The questions that everyone who registers is asked. */
export function QuestionFields({ fields, editable, creation, onChange }: QuestionFieldsProps) {
  const edit = useSteadyCallback((changed: Edit) => onChange(changed(fields)));

  function add(): void {
    let count = fields.length + 1;
    // After a deletion, a later question may have that number already.
    while (fields.some(({ key }) => key === `field_${count}`)) count += 1;
    // A new activity's form doesn't show the key, so nobody could mend one that repeats.
    const key = creation ? `field_${serverNow().toString(36)}_${count}`.slice(0, 40) : `field_${count}`;
    onChange([...fields, { key, label: '', type: 'text', required: false, placeholder: '', options: [] }]);
  }

  return (
    <View>
      <SectionTitle>报名信息</SectionTitle>
      {fields.map((field, index) => (
        <QuestionCard key={index} count={fields.length} {...{ field, index, editable, creation, edit }} />
      ))}
      <AndroidEditorButton
        title="添加报名字段"
        variant="light"
        disabled={!editable || fields.length >= MAX_FIELDS}
        onPress={add}
      />
    </View>
  );
}

interface QuestionCardProps extends Pick<QuestionFieldsProps, 'editable' | 'creation'> {
  field: RegistrationField;
  index: number;
  count: number;
  edit: (changed: Edit) => void;
}

const optionsIn = (text: string): string[] => text.split(/[,，\n]/);

/** It isn't drawn again for a key that is pressed elsewhere in the form. */
const QuestionCard = memo(function QuestionCard({
  field,
  index,
  count,
  editable,
  creation,
  edit,
}: QuestionCardProps) {
  const name = `字段${index + 1}`;
  const change = (part: Partial<RegistrationField> | null) => edit((all) => changedAt(all, index, part));
  const options = field.options.join('\n');
  // A keyboard still holds what it has just written, so that stays as it is until the field is left.
  const [typed, setTyped] = useState('');
  return (
    <Card style={formStyles.stack}>
      {!creation && (
        <AndroidAuthoringField
          label={`${name}标识`}
          value={field.key}
          autoCapitalize="none"
          editable={editable}
          onChangeText={(key) => change({ key })}
        />
      )}
      <AndroidAuthoringField
        label={`${name}名称`}
        value={field.label}
        maxLength={60}
        editable={editable}
        onChangeText={(label) => change({ label })}
      />
      <TickedButtons
        labels={FIELD_TYPE_LABELS}
        selected={field.type}
        disabled={!editable}
        onSelect={(type) => change({ type })}
      />
      <AndroidAuthoringField
        label={`${name}填写提示`}
        value={field.placeholder}
        maxLength={120}
        editable={editable}
        onChangeText={(placeholder) => change({ placeholder })}
      />
      {(!creation || isChoiceType(field.type)) && (
        <AndroidAuthoringField
          label={`${name}选项（逗号或换行分隔）`}
          value={optionsIn(typed).join('\n') === options ? typed : options}
          multiline
          editable={editable}
          onChangeText={(text) => {
            setTyped(text);
            change({ options: optionsIn(text) });
          }}
          onBlur={() => setTyped('')}
        />
      )}
      <View style={formStyles.buttons}>
        <AndroidEditorButton
          title={`${name}：${field.required ? '必填' : '选填'}`}
          variant="light"
          disabled={!editable}
          onPress={() => change({ required: !field.required })}
        />
        <AndroidEditorButton
          key={count}
          title={`删除${name}`}
          variant="light"
          disabled={!editable}
          onPress={() => change(null)}
        />
      </View>
    </Card>
  );
});
