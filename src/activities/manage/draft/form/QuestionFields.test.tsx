import { render, screen } from '@testing-library/react';
import { useState } from 'react';
import { test } from 'vitest';

import { tap } from '../../../../core/testing/hands';
import type { RegistrationField } from '../activityDraft';
import { QuestionFields } from './QuestionFields';

const asked = (label: string): RegistrationField => ({
  key: label,
  label,
  type: 'text',
  required: false,
  placeholder: '',
  options: [],
});

function Form() {
  const [fields, setFields] = useState(['甲', '乙', '丙'].map(asked));
  return <QuestionFields editable creation {...{ fields }} onChange={setFields} />;
}

test('a double tap deletes one question', () => {
  render(<Form />);
  tap('删除字段1');
  tap('删除字段1', 200);
  for (const label of ['乙', '丙']) screen.getByDisplayValue(label);
});
