import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { setAppState } from '../../platform/appLifecycle.node';
import type { RunningOperation } from './createOperations';
import { type OperationOptions, useOperation } from './useOperation';
import { whilePicking } from './whilePicking';

afterEach(() => setAppState('active'));

function later<T>() {
  let settle!: (value: T | Promise<T>) => void;
  const promise = new Promise<T>((resolve) => (settle = resolve));
  return { promise, settle: (value: T | Promise<T>) => act(async () => settle(value)) };
}

function showScreen(options: Partial<OperationOptions> = {}) {
  const hook = renderHook(
    ({ id, active }) => useOperation([id], { sentenceFor: () => '操作未完成', active, ...options }),
    { initialProps: { id: 'a', active: true } },
  );
  function begin() {
    const outcome = later<string>();
    const operation = vi.fn((_: RunningOperation) => outcome.promise);
    act(() => void hook.result.current.run(operation));
    return { ...outcome, running: operation.mock.calls[0]?.[0] };
  }
  return { ...hook, begin };
}

const leaveAndReturn = () =>
  act(() => {
    setAppState('background');
    setAppState('active');
  });

test('one operation runs at a time, and its outcome is the message', async () => {
  const { result, begin } = showScreen();
  const first = begin();
  expect(begin().running).toBeUndefined();
  expect(result.current.busy).toBe(true);
  await first.settle(Promise.reject(new Error('internal')));
  expect(result.current).toMatchObject({ busy: false, message: '操作未完成', failed: true });

  const second = begin();
  expect(result.current.message).toBe('');
  await second.settle('已保存');
  expect(result.current).toMatchObject({ busy: false, message: '已保存', failed: false });
});

const endings: [string, (screen: ReturnType<typeof showScreen>) => void][] = [
  ['a trip to the background', leaveAndReturn],
  ['another scope', ({ rerender }) => ['b', 'a'].forEach((id) => rerender({ id, active: true }))],
  ['being covered', ({ rerender }) => [false, true].forEach((active) => rerender({ id: 'a', active }))],
  ['a stop', ({ result }) => act(() => result.current.stop())],
];

test.each(endings)('%s aborts the operation, whose late outcome leaves the next alone', async (_, end) => {
  const screen = showScreen();
  const old = screen.begin();
  end(screen);
  expect([old.running?.signal.aborted, old.running?.isCurrent()]).toEqual([true, false]);
  expect(screen.result.current.busy).toBe(false);
  screen.begin();
  await old.settle('已保存');
  expect(screen.result.current).toMatchObject({ busy: true, message: '' });
});

test.each(endings)('after %s, the yes to an open question does nothing', async (_, end) => {
  const screen = showScreen();
  const answer = later<boolean>();
  const operation = vi.fn(async () => {});
  act(() => void screen.result.current.askAndRun(() => answer.promise, operation));
  end(screen);
  await answer.settle(true);
  expect(operation).not.toHaveBeenCalled();
});

test.each([
  [true, '已删除'],
  [false, '已保存'],
])('a question holds the screen until it is answered with %s', async (yes, message) => {
  const { result, begin } = showScreen();
  await begin().settle('已保存');
  const answer = later<boolean>();
  const remove = async () => '已删除';
  act(() => void result.current.askAndRun(() => answer.promise, remove));
  expect(begin().running).toBeUndefined();
  expect(result.current).toMatchObject({ asking: true, busy: false });
  await answer.settle(yes);
  expect(result.current).toMatchObject({ asking: false, message });
  expect(begin().running).toBeDefined();
});

test('the functions of an ended lease do nothing, and a closed screen aborts its operation', async () => {
  const { result, begin, unmount } = showScreen();
  const old = result.current;
  leaveAndReturn();
  await act(() => old.run(async () => '已保存'));
  act(() => old.say('已保存'));
  expect(result.current.message).toBe('');
  const { running } = begin();
  old.stop();
  expect(running?.signal.aborted).toBe(false);
  unmount();
  expect([running?.signal.aborted, result.current.isCurrent()]).toEqual([true, false]);
});

test('the message goes when the app leaves, unless the screen has a sentence for that', async () => {
  const plain = showScreen();
  await plain.begin().settle('已保存');
  const telling = showScreen({ onLeave: ({ busy }) => (busy ? '上传已中断' : '') });
  telling.begin();
  act(() => setAppState('inactive'));
  expect(plain.begin().running).toBeUndefined();
  leaveAndReturn();
  expect([plain.result.current.message, telling.result.current.message]).toEqual(['', '上传已中断']);
});

test("a picker's trip to the background ends no lease, but the next trip does", async () => {
  const { running } = showScreen().begin();
  const picker = later<string>();
  const picked = whilePicking(() => picker.promise).catch(() => {});
  act(() => setAppState('background'));
  expect(running?.isCurrent()).toBe(false);
  act(() => setAppState('active'));
  await picker.settle(Promise.reject(new Error('refused')));
  await picked;
  expect(running?.isCurrent()).toBe(true);
  leaveAndReturn();
  expect(running?.isCurrent()).toBe(false);
});

test.each([
  ['answer', async () => 'a file'],
  ['failure', () => Promise.reject(new Error('refused'))],
])("a picker's %s that comes before the app is back finds its operation current", async (_, outcome) => {
  const { running } = showScreen().begin();
  const wasCurrent = whilePicking(() => {
    setAppState('background');
    return outcome();
  })
    .catch(() => {})
    .then(() => running?.isCurrent());
  await act(async () => {});
  await act(async () => setAppState('active'));
  expect(await wasCurrent).toBe(true);
});

test('a screen that does not follow the foreground works on in the background', async () => {
  const { result, begin } = showScreen({ followsForeground: false });
  const saving = begin();
  act(() => setAppState('background'));
  await saving.settle('已保存');
  expect(result.current.message).toBe('已保存');
});
