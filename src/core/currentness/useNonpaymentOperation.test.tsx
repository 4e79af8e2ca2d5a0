import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { NonpaymentInputError } from '../messages/inputErrors';
import { useNonpaymentOperation } from './useNonpaymentOperation';

/** Operations that a test ends when it likes. */
function createOperations() {
  const endings: ((outcome: string | Error | undefined) => void)[] = [];
  return {
    begin: () =>
      new Promise<string | undefined>((resolve, reject) => {
        endings.push((outcome) => (outcome instanceof Error ? reject(outcome) : resolve(outcome)));
      }),
    end: (index: number, outcome?: string | Error) => act(async () => endings[index]!(outcome)),
    begun: () => endings.length,
  };
}

test('one operation at a time, whose outcome shows until the next', async () => {
  const { begin, end, begun } = createOperations();
  const { result } = renderHook(useNonpaymentOperation, { initialProps: 'a' });
  act(() => void result.current.run(begin));
  await act(() => result.current.run(begin));
  expect([begun(), result.current.busy]).toEqual([1, true]);
  await end(0, '已加入社群');
  expect(result.current).toMatchObject({ busy: false, message: '已加入社群' });

  act(() => void result.current.run(begin));
  expect(result.current.message).toBe('');
  await end(1, Object.assign(new Error('conflict'), { status: 409 }));
  expect(result.current.message).toBe('状态或名额已变化，请刷新原记录，勿重复提交');
  act(() => void result.current.run(begin));
  await end(2);
  expect(result.current).toMatchObject({ busy: false, message: '' });

  const refuse = () => {
    throw new NonpaymentInputError('请填写姓名');
  };
  await act(() => result.current.run(refuse));
  expect(result.current).toMatchObject({ busy: false, message: '请填写姓名' });
});

test('what was begun for something else never shows', async () => {
  const { begin, end, begun } = createOperations();
  const { result, rerender, unmount } = renderHook(useNonpaymentOperation, { initialProps: 'a' });
  const first = result.current;
  act(() => void first.run(begin));
  rerender('b');
  expect(result.current).toMatchObject({ busy: false, message: '' });
  await act(() => first.run(begin));
  expect([first.isCurrent(), result.current.isCurrent(), begun()]).toEqual([false, true, 1]);
  await end(0, '已加入社群');
  rerender('a');
  expect(result.current).toMatchObject({ busy: false, message: '' });
  unmount();
  expect(result.current.isCurrent()).toBe(false);
});
