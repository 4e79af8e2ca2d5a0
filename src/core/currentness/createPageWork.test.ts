import { expect, test, vi } from 'vitest';

import { setAppState } from '../../platform/appLifecycle.node';
import type { RunningOperation } from './createOperations';
import { createPageWork } from './createPageWork';
import { whilePicking } from './whilePicking';

function openPage(finishesAway = false) {
  const begin = vi.fn();
  const page = createPageWork({ kept: '' }, { sentenceFor: () => '未完成', begin, finishesAway });
  const close = page.view.open();
  let settle!: (message: string) => void;
  let running!: RunningOperation;
  const write = page.run((own) => {
    running = own;
    return new Promise<string>((resolve) => (settle = resolve));
  });
  return { begin, page, close, write, running, settle };
}

test('a trip to another app aborts what runs, and the return reads anew', async () => {
  const { begin, page, write, running, settle } = openPage();
  setAppState('inactive');
  setAppState('background');
  expect(running.signal.aborted).toBe(true);
  expect(page.isShown()).toBe(false);
  expect(begin).toHaveBeenCalledTimes(1);
  setAppState('active');
  expect(begin).toHaveBeenCalledTimes(2);
  settle('已保存');
  await write;
  expect(page.state()).toMatchObject({ busy: false, message: '' });
});

test('a closed page aborts what runs, shows no outcome and starts nothing more', async () => {
  const { page, close, write, running, settle } = openPage();
  close();
  expect([running.signal.aborted, running.isCurrent(), page.isShown()]).toEqual([true, false, false]);
  settle('已保存');
  await write;
  await page.run(async () => '已删除');
  expect(page.state()).toMatchObject({ busy: false, message: '' });
});

test('a write that finishes away is looked up on return, and only once it has ended', async () => {
  const { begin, page, close, write, running, settle } = openPage(true);
  setAppState('background');
  setAppState('active');
  expect([running.signal.aborted, running.isCurrent()]).toEqual([false, false]);
  expect([page.state().busy, begin.mock.calls.length]).toEqual([true, 1]);
  settle('已保存');
  await write;
  expect(page.state()).toMatchObject({ busy: false, message: '' });
  expect(begin).toHaveBeenCalledTimes(2);
  close();
  setAppState('background');
  setAppState('active');
  expect(begin).toHaveBeenCalledTimes(2);
});

test('a question that is open when the app leaves is never answered', async () => {
  const { page, write, settle } = openPage(true);
  settle('');
  await write;
  const operation = vi.fn();
  const asked = page.askAndRun(async () => {
    setAppState('background');
    setAppState('active');
    return true;
  }, operation);
  await asked;
  expect(operation).not.toHaveBeenCalled();
  expect(page.state()).toMatchObject({ busy: false, asking: false });
});

test('the trip to a picker belongs to the stay', async () => {
  const { begin, page, write, running, settle } = openPage();
  await whilePicking(async () => {
    setAppState('background');
    settle('已保存');
    await write;
    setAppState('active');
  });
  expect(running.isCurrent()).toBe(true);
  expect(page.state()).toMatchObject({ busy: false, message: '已保存' });
  expect(begin).toHaveBeenCalledTimes(1);
});
