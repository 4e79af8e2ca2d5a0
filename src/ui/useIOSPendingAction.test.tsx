import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { openDialog } from '../platform/dialogs';
import { useIOSPendingAction } from './useIOSPendingAction';

const confirm = { title: '处理举报', message: '确认处理这条举报？' };

function open(enabled = true) {
  return renderHook(({ accountId }) => useIOSPendingAction({ accountId }, { enabled }), {
    initialProps: { accountId: 'first' },
  });
}

function runningAction() {
  let finish = (_error?: Error) => {};
  const action = vi.fn(
    () => new Promise<void>((resolve, reject) => (finish = (error) => (error ? reject(error) : resolve()))),
  );
  return { action, finish: (error?: Error) => finish(error) };
}

test('after the confirmation an action runs once, and its failure reaches the caller', async () => {
  const { result } = open();
  const { action, finish } = runningAction();
  let done!: Promise<void>;
  act(() => void (done = result.current.perform(action, confirm)));
  expect(result.current).toMatchObject({ phase: 'confirming', pending: true });
  expect(openDialog()).toMatchObject(confirm);
  await act(() => result.current.perform(action));
  expect(action).not.toHaveBeenCalled();

  await act(async () => openDialog()!.answer(1));
  expect(result.current.phase).toBe('submitting');
  await act(() => result.current.perform(action));
  expect(action).toHaveBeenCalledOnce();

  const failed = expect(done).rejects.toThrow('暂时无法处理');
  await act(async () => finish(new Error('暂时无法处理')));
  await failed;
  expect(result.current.phase).toBe('idle');
});

test.each([0, null])('the answer %o to the confirmation runs nothing', async (answer) => {
  const { result } = open();
  const { action } = runningAction();
  act(() => void result.current.perform(action, confirm));
  await act(async () => openDialog()!.answer(answer));
  expect(result.current.phase).toBe('idle');
  expect(action).not.toHaveBeenCalled();
});

test('another account drops an open confirmation, but not a running action', async () => {
  const { result, rerender } = open();
  const { action, finish } = runningAction();
  act(() => void result.current.perform(action, confirm));
  rerender({ accountId: 'second' });
  expect(result.current.phase).toBe('idle');
  await act(async () => openDialog()!.answer(1));
  expect(action).not.toHaveBeenCalled();

  act(() => void result.current.perform(action));
  rerender({ accountId: 'third' });
  expect(result.current.phase).toBe('submitting');
  await act(async () => finish());
  expect(result.current.phase).toBe('idle');
});

test('unguarded, actions run at once and unasked', async () => {
  const { result } = open(false);
  const action = vi.fn(async () => {});
  await act(() => Promise.all([result.current.perform(action, confirm), result.current.perform(action)]));
  expect(action).toHaveBeenCalledTimes(2);
  expect(openDialog()).toBeNull();
});
