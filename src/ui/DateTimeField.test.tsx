import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { setAccessibility } from '../platform/accessibility.node';
import { AndroidLocalDateTimeField, type AndroidLocalDateTimeFieldProps } from './DateTimeField';

const value = new Date(2026, 2, 31, 18, 5).toISOString();
const button = (name: string) => screen.getByLabelText(name);

async function open(props: Partial<AndroidLocalDateTimeFieldProps> = {}) {
  setAccessibility('reduceMotion', true);
  const onChange = vi.fn();
  const field = (more = {}) => (
    <AndroidLocalDateTimeField value={value} onChange={onChange} {...props} {...more} />
  );
  const { rerender } = await act(async () => render(field()));
  fireEvent.click(button('2026年3月31日 18:05（本地时间）'));
  return { onChange, change: (more: object) => rerender(field(more)) };
}

test('a day of another month and a typed time become one instant', async () => {
  const { onChange } = await open();
  fireEvent.click(button('上个月'));
  expect(button('2026年2月28日').getAttribute('aria-pressed')).toBe('true');
  fireEvent.click(button('2026年2月14日'));
  fireEvent.change(screen.getByLabelText('时（0–23）'), { target: { value: '7' } });
  fireEvent.change(screen.getByLabelText('分（0–59）'), { target: { value: '60' } });
  fireEvent.click(button('确认时间'));
  expect(screen.getByRole('alert').textContent).toBe(
    '请选择有效日期，并填写0–23时、0–59分；该本地时间必须存在。',
  );
  fireEvent.change(screen.getByLabelText('分（0–59）'), { target: { value: '5' } });
  fireEvent.click(button('确认时间'));
  expect(onChange).toHaveBeenCalledExactlyOnceWith(new Date(2026, 1, 14, 7, 5).toISOString());
  expect(screen.queryByText('确认时间')).toBeNull();
});

test.each([{ value: '' }, { scopeKey: 'another form' }, { disabled: true }])(
  'the picker closes when its form changes: %o',
  async (changed) => {
    const { onChange, change } = await open({ scopeKey: 'form' });
    change(changed);
    expect(screen.queryByText('确认时间')).toBeNull();
    expect(onChange).not.toHaveBeenCalled();
  },
);
