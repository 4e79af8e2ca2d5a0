import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';

import { button, tap } from '../core/testing/hands';
import { dialogs } from '../platform/dialogs';
import { DialogHost } from './DialogHost';
import { AndroidSubpageHeader } from './pageChrome';
import { Button, Checkbox } from './widgets';

let pressed: string[];
beforeEach(() => void (pressed = []));

/** The first tap takes "付款" away, and "取消" slides to its place. */
function Page() {
  const [isPaying, setPaying] = useState(false);
  const [count, setCount] = useState(0);
  return (
    <>
      {!isPaying && <Button key="pay" title="付款" onPress={() => (pressed.push('付款'), setPaying(true))} />}
      <Button title="取消" onPress={() => pressed.push('取消')} />
      <Button title={`加一 ${count}`} onPress={() => setCount(count + 1)} />
      <DialogHost />
    </>
  );
}

test('quick taps press no button that the first has put under the finger', () => {
  render(<Page />);
  tap('付款');
  tap('取消', 200, 3);
  tap('取消', 200);
  expect(pressed).toEqual(['付款']);
  tap('取消', 500);
  expect(pressed).toEqual(['付款', '取消']);
});

test('nor one that stood behind a question', async () => {
  render(<Page />);
  void dialogs.show({ title: '确定？', buttons: [{ text: '是' }], dismissible: true });
  await screen.findByRole('alertdialog');
  tap('是');
  tap('付款', 200);
  expect(pressed).toEqual([]);
});

test('quick taps on one button count, and so do those on two buttons and all that have no finger', () => {
  render(<Page />);
  tap(/加一/);
  for (let more = 0; more < 4; more++) tap(/加一/, 100);
  button('加一 5');
  tap('取消', 100, 44);
  tap(/加一/, 100);
  button('加一 6');
  for (const name of ['付款', '取消']) fireEvent.click(button(name));
  expect(pressed).toEqual(['取消', '付款', '取消']);
});

test('a double tap takes one step back, however many levels the same header serves', () => {
  render(<AndroidSubpageHeader title="记录" backLabel="返回" onBack={() => pressed.push('返回')} />);
  tap('返回');
  tap('返回', 200);
  expect(pressed).toEqual(['返回']);
  tap('返回', 500);
  expect(pressed).toEqual(['返回', '返回']);
});

test('a key presses what is no button to the browser', () => {
  const onChange = vi.fn();
  render(<Checkbox label="同意" checked={false} onChange={onChange} />);
  const box = screen.getByRole('checkbox');
  fireEvent.keyDown(box, { key: 'Enter' });
  fireEvent.keyUp(box, { key: 'Enter' });
  expect(onChange).toHaveBeenCalledExactlyOnceWith(true);
});
