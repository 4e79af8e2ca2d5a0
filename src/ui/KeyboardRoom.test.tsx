import { act, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { setKeyboard } from '../platform/keyboard.node';
import { KeyboardRoom, useOwnKeyboardRoom } from './KeyboardRoom';
import { Modal } from './Modal';
import { TabBar } from './TabBar';

afterEach(() => act(() => setKeyboard(null)));

const room = () => screen.getByTestId('keyboard-room');
const covered = () => Number.parseFloat(room().style.marginBottom);
const coverBy = (points: number) => act(() => setKeyboard(room().parentElement!.offsetHeight - points));

test.each([
  ['the root', KeyboardRoom],
  ['a modal', Modal],
])('%s ends at the keyboard, and the tab bar does not rise over the field', async (_, Window) => {
  render(
    <Window>
      <TabBar active="plaza" navigate={() => {}} />
    </Window>,
  );
  coverBy(30);
  await vi.waitFor(() => expect([covered(), screen.queryByText('广场')]).toEqual([30, null]));
  act(() => setKeyboard(null));
  expect(covered()).toBe(0);
  screen.getByText('广场');
});

test('a page that makes room by itself does not get it twice', async () => {
  function Page({ writing }: { writing: boolean }) {
    useOwnKeyboardRoom(writing);
    return null;
  }
  const { rerender } = render(<Page writing={false} />, { wrapper: KeyboardRoom });
  coverBy(30);
  await vi.waitFor(() => expect(covered()).toBe(30));
  rerender(<Page writing />);
  expect(covered()).toBe(0);
  rerender(<Page writing={false} />);
  expect(covered()).toBe(30);
});
