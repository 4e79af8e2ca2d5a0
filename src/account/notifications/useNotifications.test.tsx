import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { leaveAndReturn } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { SceneLayer } from '../../navigation/SceneLayer';
import { useNotifications } from './useNotifications';

async function openCentre(firstAction?: object) {
  const sandbox = connectSandbox();
  const inbox = sandbox.world.notifications.of(sandbox.world.accounts.lin.id);
  if (firstAction) Object.assign(inbox[0]!, firstAction);
  const token = await sandbox.signIn();
  const navigate = vi.fn();
  let visible = true;
  const { result, unmount, rerender } = renderHook(() => useNotifications(token, navigate), {
    wrapper: ({ children }) => <SceneLayer visible={visible}>{children}</SceneLayer>,
  });
  function show(isVisible: boolean): void {
    visible = isVisible;
    rerender();
  }
  const settled = () =>
    waitFor(() => expect(result.current.list.loading || result.current.list.loadingMore).toBe(false));
  await settled();
  const first = () => result.current.list.items[0]!;
  const shownIds = () => result.current.list.visibleItems.map(({ id }) => id);
  async function removeFirst(answer: string) {
    const removal = result.current.remove(first());
    await act(async () => {
      pressDialogButton(answer);
      await removal;
    });
    await settled();
  }
  return { ...sandbox, inbox, navigate, result, unmount, settled, show, first, shownIds, removeFirst };
}

const LATER = '该动态对应的功能将在后续版本开放，消息已保留为已读。';

test.each([
  [{ screen: 'course', entityId: 'c1' }, [['courseDetail', 'c1']], ''],
  [{ screen: 'account' }, [['account', undefined]], ''],
  [{ screen: 'plaza', entityId: null }, [], LATER],
  [undefined, [], ''],
])('a notification with the action %j is marked read once', async (action, visits, message) => {
  const { result, first, navigate, sent } = await openCentre({ action });
  await act(() => result.current.open(first()));
  expect([navigate.mock.calls, result.current.message]).toEqual([visits, message]);
  await act(() => result.current.open(first()));
  expect(sent('POST')).toHaveLength(1);
});

test('nothing opens when the mark fails, or when it comes after the screen has gone', async () => {
  const { result, first, navigate, faults, unmount } = await openCentre();
  faults.once('POST /me/notifications/{id}/read', { lost: 'before' });
  await act(() => result.current.open(first()));
  expect([first().readAt, result.current.busyId]).toEqual([null, '']);
  expect(result.current.message).toBe('暂时无法确认操作结果，请刷新查看，先不要重复提交');

  const opening = result.current.open(first());
  unmount();
  await opening;
  expect(navigate).not.toHaveBeenCalled();
});

test('all are marked read only once the server has agreed', async () => {
  const { result, faults } = await openCentre();
  const unread = () => result.current.list.items.filter(({ readAt }) => !readAt).length;
  faults.once('POST /me/notifications/read-all', { refuse: 403 });
  await act(() => result.current.readAll());
  expect(unread()).toBe(4);
  await act(() => result.current.readAll());
  expect(unread()).toBe(0);
});

test('a deletion needs a yes, and the next page skips nothing after it', async () => {
  const { result, inbox, sent, faults, settled, shownIds, removeFirst } = await openCentre();
  await removeFirst('取消');
  expect(sent('DELETE')).toEqual([]);
  faults.once('DELETE /me/notifications/{id}', { refuse: 403 });
  await removeFirst('删除');
  expect(shownIds()).toHaveLength(10);

  await removeFirst('删除');
  expect(result.current.message).toBe('动态已从你的列表中删除。');
  act(() => result.current.list.loadMore());
  await settled();
  expect(shownIds()).toEqual(inbox.map(({ id }) => id));
  expect(inbox).toHaveLength(12);
});

test('a deletion that a look at another app has shown before its answer is counted once', async () => {
  const { result, inbox, faults, settled, first, shownIds } = await openCentre();
  inbox.splice(12);
  const answerLate = faults.hold('DELETE /me/notifications/{id}');
  const removal = result.current.remove(first());
  await act(async () => pressDialogButton('删除'));
  await leaveAndReturn();
  await settled();
  answerLate();
  await act(() => removal);
  await settled();
  expect(shownIds()).toEqual(inbox.map(({ id }) => id));
});

test.each([
  ['another tab', async (show: (visible: boolean) => void) => [false, true].forEach(show)],
  ['another app', leaveAndReturn],
])(
  'after a look at %s the list has what arrived meanwhile, unless the member has read on and is still there',
  async (_, look) => {
    const { world, result, sent, settled, show, first } = await openCentre();
    const reads = () => sent('GET /me/notifications/page').length;
    const tell = (title: string) =>
      world.notifications.tell(world.accounts.lin.id, { category: 'system', title, body: '' });
    result.current.offset.current = () => 2000;
    tell('新的');
    await look(show);
    expect(result.current.list.items).toHaveLength(10);
    await settled();
    expect(first().title).toBe('新的');

    act(() => result.current.list.loadMore());
    await settled();
    tell('更新的');
    await look(show);
    await settled();
    expect([first().title, result.current.list.items.length > 10]).toEqual(['新的', true]);
    await act(() => result.current.readAll());
    await settled();
    expect(first().title).toBe('更新的');

    result.current.offset.current = () => 0;
    tell('最新的');
    const before = reads();
    await look(show);
    await settled();
    expect([first().title, reads() - before]).toEqual(['最新的', 1]);
  },
);

test('a refresh shows what has arrived at the top, and one that fails keeps the list', async () => {
  const { result, world, faults, settled, first } = await openCentre();
  world.notifications.tell(world.accounts.lin.id, { category: 'system', title: '新的', body: '' });
  act(() => result.current.list.refresh());
  await settled();
  expect(first().title).toBe('新的');

  faults.once('GET /me/notifications/page', { answer: '{}' });
  act(() => result.current.list.refresh());
  await settled();
  expect([first().title, result.current.list.error !== '']).toEqual(['新的', true]);
});
