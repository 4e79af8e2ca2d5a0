/*
 * Edits one question of the sign-up form. The values come from `field`, and each input goes
 * through `change`, which replaces the entry at `index` in the latest list and passes the new list
 * to `edit`. The card is memoised, so it is skipped on a form render that leaves its props the
 * same.
 */
import { memo } from 'react';

import { changedAt } from '../../../../core/lists';
import { Card, Field } from '../../../../ui/widgets';
import { LightButton } from '../../../forms/LightButton';
import { fieldTypeLabel } from '../../activityLabels';
import { type DraftField, hasOptions } from '../activityDraft';
import type { EditDraft } from '../session/editorActions';

/**
 * Each press of the type button moves one step, and the fifth press is back at the starting type.
 * Options stay in the field while the type changes; the payload leaves them out for a text
 * question.
 */
const NEXT_TYPE = {
  text: 'textarea',
  textarea: 'select',
  select: 'radio',
  radio: 'checkbox',
  checkbox: 'text',
} as const;

interface QuestionCardProps {
  field: DraftField;
  index: number;
  locked: boolean;
  edit: EditDraft;
}

export const QuestionCard = memo(function QuestionCard({ field, index, locked, edit }: QuestionCardProps) {
  const n = index + 1;
  // A partial field is merged into the entry, while null removes the entry from the list.
  const change = (next: Partial<DraftField> | null) =>
    edit(({ registrationFields }) => ({ registrationFields: changedAt(registrationFields, index, next) }));
  // Options are split at either comma or a line break, and empty parts are kept. Typing `红,` gives
  // ['红', ''], which is shown as 红 and a new line, ready for the next option; dropping the empty
  // part would swallow the separator.
  return (
    <Card>
      <Field
        aria-label={`报名字段名称 ${n}`}
        placeholder="字段名称"
        value={field.label}
        editable={!locked}
        onChangeText={(label) => change({ label })}
      />
      <Field
        aria-label={`报名字段提示 ${n}`}
        placeholder="填写提示"
        value={field.placeholder ?? ''}
        editable={!locked}
        onChangeText={(placeholder) => change({ placeholder })}
      />
      <LightButton
        title={`字段类型 ${n}：${fieldTypeLabel[field.type]}`}
        disabled={locked}
        onPress={() => change({ type: NEXT_TYPE[field.type] })}
      />
      <LightButton
        title={`字段 ${n}：${field.required ? '必填' : '选填'}`}
        disabled={locked}
        onPress={() => change({ required: !field.required })}
      />
      {hasOptions(field) && (
        <Field
          multiline
          aria-label={`报名选项 ${n}`}
          value={field.options.join('\n')}
          editable={!locked}
          onChangeText={(text) => change({ options: text.split(/[,，]|\r?\n/) })}
        />
      )}
      <LightButton title={`删除报名字段 ${n}`} disabled={locked} onPress={() => change(null)} />
    </Card>
  );
});
