import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { Button, Outcome, Screen } from '../../ui/widgets';
import { createShell } from '../createShell';
import { createSession } from '../session/createSession';

test.each([
  ['stays where it was once the member has gone to another', true, 900],
  ['comes up to it else', false, 0],
])('when the answer to a press comes, a page %s', async (_, leaves, offset) => {
  vi.useFakeTimers();
  const session = createSession();
  createShell(session);
  const page = (answer: string) => (
    <Screen virtualized keptAbove={<Outcome>{answer}</Outcome>}>
      <Button title="保存" />
    </Screen>
  );
  const { rerender } = render(page(''));
  const scroller = screen.getByTestId('virtualized-screen');
  scroller.scrollTop = 900;
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, this.textContent === '已保存' ? -600 : 0, 390, 40);
  });

  fireEvent.mouseDown(screen.getByText('保存'));
  if (leaves) session.show({ screen: 'search' });
  rerender(page('已保存'));
  await act(async () => vi.advanceTimersByTime(1000));
  expect(scroller.scrollTop).toBe(offset);
});
