import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { type Reading, useReading } from './useReading';

function showReading(keepsValue = false) {
  const requests: { signal: AbortSignal; answer: (reply: unknown) => void }[] = [];
  const drawn: Reading<unknown>[] = [];
  const hook = renderHook(
    ({ id, paused }) => {
      const read = (signal: AbortSignal) => new Promise((answer) => requests.push({ signal, answer }));
      const reading = useReading([id], { read, failure: () => '读取失败', paused, keepsValue });
      drawn.push(reading);
      return reading;
    },
    { initialProps: { id: 'a', paused: false } },
  );
  const answer = (reply: unknown, index = -1) => act(async () => requests.at(index)?.answer(reply));
  return { ...hook, requests, drawn, answer };
}

test('null is an answer, and a reader written inline reads once', async () => {
  const { result, requests, answer } = showReading();
  expect(result.current.loading).toBe(true);
  await answer(null);
  expect(result.current).toMatchObject({ value: null, loading: false, error: '' });
  expect(requests).toHaveLength(1);
});

test('no render shows what was read for another scope', async () => {
  const { result, rerender, requests, drawn, answer } = showReading(true);
  await answer('甲');
  act(() => void result.current.refresh());
  drawn.length = 0;
  rerender({ id: 'b', paused: false });
  expect(requests[1]?.signal.aborted).toBe(true);
  await answer('甲', 1);
  expect(drawn.filter(({ value, loading }) => value !== null || !loading)).toEqual([]);
});

test('the value stays until the latest refresh is answered', async () => {
  const { result, answer } = showReading();
  await answer('甲');
  act(() => void result.current.refresh());
  act(() => void result.current.refresh());
  await answer('乙', 1);
  expect(result.current).toMatchObject({ value: '甲', loading: false });
  await answer('丙');
  expect(result.current.value).toBe('丙');
});

test.each([
  [false, null],
  [true, '甲'],
])('with keepsValue %s, a pause, a reload and a failure leave %s', async (keepsValue, value) => {
  const { result, rerender, requests, answer } = showReading(keepsValue);
  await answer('甲');
  rerender({ id: 'a', paused: true });
  act(() => result.current.reload());
  expect(result.current).toMatchObject({ value, loading: false });
  expect(requests).toHaveLength(1);
  rerender({ id: 'a', paused: false });
  await answer('甲');
  act(() => result.current.reload());
  expect(result.current).toMatchObject({ value, loading: true });
  await answer(Promise.reject(new Error('lost')));
  expect(result.current).toMatchObject({ value, loading: false, error: '读取失败' });
});
