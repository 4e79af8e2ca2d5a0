import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { setAccessibility } from '../platform/accessibility.node';
import { AndroidListStatus } from './AndroidListStatus';
import { Button, Row, StartupBrandAnimation } from './widgets';
import { rowIcon } from './widgets/Row';

test('a disabled button takes no press', () => {
  const onPress = vi.fn();
  const { rerender } = render(<Button title="确认报名" onPress={onPress} disabled />);
  const button = screen.getByRole('button', { name: '确认报名' });
  expect(button.ariaDisabled ?? button.getAttribute('aria-disabled')).toBe('true');
  fireEvent.click(button);
  expect(onPress).not.toHaveBeenCalled();
  rerender(<Button title="确认报名" onPress={onPress} />);
  fireEvent.click(button);
  expect(onPress).toHaveBeenCalledOnce();
});

test('a row is a button only when it leads somewhere', () => {
  const { rerender } = render(<Row title="通知偏好" />);
  expect(screen.queryByRole('button')).toBeNull();
  rerender(<Row title="通知偏好" badge="新" onPress={() => {}} />);
  expect(screen.getByRole('button').textContent).toBe('通知偏好新');
});

test.each([
  ['订单设置', 'settings'],
  ['钻石明细', 'wallet'],
  ['通知偏好', 'content'],
])('the row %s has the icon %s', (title, icon) => {
  expect(rowIcon(title)).toBe(icon);
});

test('the start-up glow stands still under reduced motion', async () => {
  act(() => setAccessibility('reduceMotion', true));
  render(<StartupBrandAnimation />);
  const glow = () => screen.getByLabelText('Zentrova正在启动').firstElementChild as HTMLElement;
  await vi.waitFor(() => expect(glow().style.opacity).toBe('0.45'));
});

const list = {
  loading: false,
  error: '',
  count: 0,
  total: 0,
  name: '已购权益',
  unit: '条',
  emptyMessage: '还没有已购权益',
  onRetry: () => {},
};

test.each([
  [{ loading: true }, ['正在加载已购权益…']],
  [{ loading: true, count: 10, error: '失败' }, ['正在更新，以下为上次加载的内容']],
  [{ error: '失败' }, ['失败', '重新加载']],
  [{ error: '失败', count: 10 }, ['失败', '刷新未完成，以下为上次加载的内容', '重新加载']],
  [{ count: 10, total: 25 }, ['共 25 条 · 当前显示 10 条 · 每批 10 条']],
  [{}, ['共 0 条 · 当前显示 0 条 · 每批 10 条', '还没有已购权益']],
])('the status of a list with %o', (state, texts) => {
  const { container } = render(<AndroidListStatus {...list} {...state} />);
  expect([...container.children].map((element) => element.textContent)).toEqual(texts);
});
