import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { IOSDateTimeField, type IOSDateTimeFieldProps } from './IOSDateTimeField';
import { IOSRouteContext } from './routeContext';

type Inputs = Partial<IOSDateTimeFieldProps> & { focused?: boolean };

async function open(first: Inputs = {}) {
  const onChange = vi.fn<(value: string) => void>();
  const field = ({ focused = true, ...props }: Inputs) => (
    <IOSRouteContext.Provider value={{ native: true, focused, setTitle() {}, setUnsaved() {} }}>
      <IOSDateTimeField value="2026-12-01T18:05:00+08:00" onChange={onChange} {...props} />
    </IOSRouteContext.Provider>
  );
  const { rerender } = render(field(first));
  await press(screen.getByTestId('ios-datetime-open'));
  return { onChange, give: (next: Inputs) => rerender(field(next)) };
}

const turn = (value: string) =>
  fireEvent.change(screen.getByTestId('ios-datetime-picker'), { target: { value } });

test.each([
  [['2027-01-02T09:30', ''], '确定', [[new Date(2027, 0, 2, 9, 30).toISOString()]]],
  [['2027-01-02T09:30'], '取消', []],
  [[], '确定', []],
])('turned to %o and closed with %s', async (turns, button, calls) => {
  const { onChange } = await open();
  turns.forEach(turn);
  await press(button);
  expect(onChange.mock.calls).toEqual(calls);
  expect(screen.queryByText('确定')).toBeNull();
});

test('an empty field starts at the present moment', async () => {
  const before = Date.now();
  const { onChange } = await open({ value: '' });
  screen.getByLabelText('活动开始时间，选择日期与时间');
  await press('确定');
  expect(Date.parse(onChange.mock.calls[0]![0])).toSatisfy((at: number) => at >= before && at <= Date.now());
});

test.each<Inputs>([{ value: '' }, { disabled: true }, { focused: false }, { scopeKey: 'other' }])(
  '%o closes the sheet and drops the choice',
  async (next) => {
    const { onChange, give } = await open();
    turn('2027-01-02T09:30');
    give(next);
    expect(screen.queryByText('确定')).toBeNull();
    expect(onChange).not.toHaveBeenCalled();
  },
);
