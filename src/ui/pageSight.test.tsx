import { act, createEvent, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { Text } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';

import { whilePicking } from '../core/currentness/whilePicking';
import { leaveAndReturn } from '../core/testing/hands';
import { KeyboardRoom } from './KeyboardRoom';
import { Modal } from './Modal';
import { Screen } from './Screen';
import { Button, Field, Notice, Outcome, SelfCheckingPanel } from './widgets';

let say: (sentence: string) => void;

/** Scrolled by 900, with its messages above the window. Only the outcome may move it. */
function Page({ inPlace }: { inPlace: boolean }) {
  const [message, setMessage] = useState('请填写活动资料');
  say = setMessage;
  return (
    <KeyboardRoom>
      <Screen>
        <SelfCheckingPanel>
          <Notice>{message}</Notice>
          <Outcome inPlace={inPlace}>{message}</Outcome>
          <Field placeholder="标题" />
          <Button title="保存" onPress={() => {}} />
          <Modal>
            <Field placeholder="原因" />
            <Button title="确认" />
          </Modal>
        </SelfCheckingPanel>
        <Button title="旁边" />
      </Screen>
      <Screen>
        <Button title="别处" />
      </Screen>
    </KeyboardRoom>
  );
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, /^(请填写活动资料|已保存)$/.test(this.textContent) ? -600 : 0, 390, 40);
  });
});

function touch(where = screen.getByText('保存')): void {
  fireEvent.mouseDown(where);
  fireEvent.mouseUp(where);
}
/** The second tap falls into a field that the first one has uncovered. */
function doubleTap(): void {
  const button = screen.getByText('保存');
  const field = screen.getByPlaceholderText('标题');
  const changedTouches = [{ target: field, pageX: 1, pageY: 1 }];
  const press = new PointerEvent('click', { bubbles: true, pointerType: 'touch' });
  const second = createEvent.touchStart(field, { touches: changedTouches, changedTouches });
  Object.defineProperty(press, 'timeStamp', { value: 1000 });
  Object.defineProperty(second, 'timeStamp', { value: 1200 });
  touch(button);
  fireEvent(button, press);
  fireEvent(field, second);
  fireEvent.touchEnd(field, { touches: [], changedTouches });
}
const type = () => fireEvent.change(screen.getByPlaceholderText('标题'), { target: { value: '春游' } });

test.each<[how: string, meanwhile: () => unknown, offset: number, inPlace?: boolean]>([
  ['after a press', touch, 0],
  ['long after the press', () => (touch(), vi.advanceTimersByTime(60_000)), 0],
  ['after a press and the choice of a file', () => (touch(), whilePicking(leaveAndReturn)), 0],
  [
    'after a press in a window that the page has opened',
    () => (touch(screen.getByPlaceholderText('原因')), touch(screen.getByText('确认'))),
    0,
  ],
  ['after a double tap that ended in a field', doubleTap, 0],
  ['beside a row that shows the same', touch, 900, true],
  ['by itself', () => {}, 900],
  ['after a press beside its panel', () => (touch(), touch(screen.getByText('旁边'))), 900],
  ['after a press on another page', () => touch(screen.getByText('别处')), 900],
  [
    'once the member has tapped into a field',
    () => (touch(), touch(screen.getByPlaceholderText('标题'))),
    900,
  ],
  ['while the member types on', () => (touch(), type()), 900],
  ['while the member scrolls', () => (touch(), fireEvent.wheel(screen.getByText('保存'))), 900],
  ['after a look at another app', () => (touch(), leaveAndReturn()), 900],
])('a sentence above the window that comes %s', async (_, meanwhile, offset, inPlace = false) => {
  render(<Page inPlace={inPlace} />);
  let scroller = screen.getByText('保存').parentElement!;
  while (getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement!;
  scroller.scrollTop = 900;
  fireEvent.scroll(scroller);
  await act(async () => vi.advanceTimersByTime(1000));

  await meanwhile();
  act(() => say('已保存'));
  // The second tap of a double tap still finds the button.
  await act(async () => vi.advanceTimersByTime(250));
  expect(scroller.scrollTop).toBe(900);
  await act(async () => vi.advanceTimersByTime(1000));
  expect(scroller.scrollTop).toBe(offset);
});

test('a page that draws only the rows near by comes up to an answer far above them', async () => {
  const posts = Array.from({ length: 200 }, (_, place) => <Text key={place}>{`第 ${place} 条`}</Text>);
  const list = (message: string) => (
    <KeyboardRoom>
      <Screen virtualized keptAbove={message !== '' && <Outcome>{message}</Outcome>}>
        {posts}
      </Screen>
    </KeyboardRoom>
  );
  const { rerender } = render(list(''));
  const scroller = screen.getByTestId('virtualized-screen');
  const wait = () => act(async () => vi.advanceTimersByTime(1000));
  await wait();
  scroller.scrollTop = 15_000;
  fireEvent.scroll(scroller);
  await wait();
  expect(screen.queryByText('第 0 条')).toBeNull();

  fireEvent.mouseDown(screen.getAllByText(/^第 /)[0]!);
  rerender(list('已保存'));
  await wait();
  expect(scroller.scrollTop).toBe(0);
  await wait();
  screen.getByText('已保存');
});
