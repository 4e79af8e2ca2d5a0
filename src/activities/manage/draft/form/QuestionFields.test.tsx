import { render, screen } from '@testing-library/react';
import { type ReactElement, useState } from 'react';
import { expect, test } from 'vitest';

import { EvidenceFields } from '../../../../commerce/refunds/panel/EvidenceFields';
import { tap } from '../../../../core/testing/hands';
import { RecapMediaFields } from '../../recap/RecapMediaFields';
import { EMPTY_MEDIA } from '../../recap/recapPayload';
import type { RegistrationField } from '../activityDraft';
import { QuestionFields } from './QuestionFields';
import { TicketFields } from './TicketFields';

const NAMES = ['甲', '乙', '丙'];
const QUESTION: Omit<RegistrationField, 'key' | 'label'> = {
  type: 'text',
  required: false,
  placeholder: '',
  options: [],
};
const held = <Row,>(rows: Row[], draw: (rows: Row[], change: (rows: Row[]) => void) => ReactElement) =>
  function Form() {
    const [now, change] = useState(rows);
    return draw(now, change);
  };
const form = { editable: true, creation: true, pricesEditable: true };

test.each([
  [
    '删除字段1',
    held(
      NAMES.map((label) => ({ ...QUESTION, key: label, label })),
      (fields, onChange) => <QuestionFields {...form} {...{ fields, onChange }} />,
    ),
  ],
  [
    '删除票种1',
    held(
      NAMES.map((name) => ({ name, price: '0', capacity: '1' })),
      (tickets, onChange) => <TicketFields {...form} {...{ tickets, onChange }} />,
    ),
  ],
  [
    '移除凭证1',
    held(
      NAMES.map((type) => ({ type, url: '' })),
      (evidence, onChange) => <EvidenceFields editable {...{ evidence, onChange }} />,
    ),
  ],
  [
    '移除媒体1',
    held(
      NAMES.map((caption) => ({ ...EMPTY_MEDIA, caption })),
      (media, onChange) => (
        <>
          {media.map((item, index) => (
            <RecapMediaFields
              key={index}
              count={media.length}
              disabled={false}
              edit={(change) => onChange(change({ title: '', status: 'draft', media }).media!)}
              {...{ item, index }}
            />
          ))}
        </>
      ),
    ),
  ],
])('a double tap on %s deletes one', (button, Form) => {
  render(<Form />);
  tap(button);
  tap(button, 200);
  for (const name of ['乙', '丙']) screen.getByDisplayValue(name);
});

test('a question added after a deletion gets a key of its own', () => {
  const Form = held<RegistrationField>([], (fields, onChange) => (
    <QuestionFields editable creation={false} {...{ fields, onChange }} />
  ));
  render(<Form />);
  for (const name of ['添加报名字段', '添加报名字段', '删除字段1', '添加报名字段']) tap(name);
  const keys = screen.getAllByLabelText<HTMLInputElement>(/标识$/).map(({ value }) => value);
  expect(new Set(keys).size).toBe(2);
});
