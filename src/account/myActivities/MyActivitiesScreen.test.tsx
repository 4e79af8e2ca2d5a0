import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { button, press, pullDown } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { ReturnSceneContext } from '../../navigation/returnScene';
import { MyActivitiesScreen } from './MyActivitiesScreen';

const LIST = 'GET /me/activities/page';
const DETAIL = 'GET /activities/{id}';

drawLowRows();

/** Three registrations, of which two are for the same activity. */
async function prepare() {
  const sandbox = connectSandbox();
  const { registrations, accounts } = sandbox.world;
  const [one, other] = registrations.ofAccount(accounts.lin.id);
  registrations.all.splice(0, Infinity, one!, other!, { ...other!, id: 'again', status: 'cancelled' });
  const token = await sandbox.signIn();
  const page = (visible = true, revision = 0) => (
    <ReturnSceneContext.Provider value={{ visible, revision }}>
      <MyActivitiesScreen token={token} navigate={vi.fn()} />
    </ReturnSceneContext.Provider>
  );
  return { ...sandbox, page };
}

const allRead = () =>
  waitFor(() => expect(screen.getAllByLabelText(/^查看活动：(?!报名记录)/)).toHaveLength(3));

test('each activity is read once, and again on return, while the list is not', async () => {
  const { page, sent } = await prepare();
  const { rerender } = render(page());
  await allRead();
  expect(sent(DETAIL)).toHaveLength(2);
  rerender(page(false));
  rerender(page(true, 1));
  await allRead();
  expect([sent(DETAIL).length, sent(LIST).length]).toEqual([4, 1]);
});

test('a pull keeps the registrations until its reply, and then a new one stands at the top', async () => {
  const { page, world, faults } = await prepare();
  render(page());
  await allRead();
  const { all } = world.registrations;
  all.unshift({ ...all[0]!, id: 'new' });
  const reply = faults.hold(LIST);
  await pullDown();
  await allRead();
  reply();
  await screen.findByText(/^共 4 条报名/);
  expect(screen.getAllByTestId(/^registration-/)[0]!.dataset.testid).toBe('registration-new');
});

test('the check-in codes stay when no more registrations come', async () => {
  const { page, world, faults } = await prepare();
  const { all } = world.registrations;
  for (let more = 0; more < 9; more++) all.push({ ...all[0]!, id: `more-${more}` });
  faults.once(LIST, { late: 0 });
  // The request is sent twice.
  for (let times = 0; times < 2; times++) faults.once(LIST, { refuse: 503 });
  render(page());
  await screen.findByText('暂时无法加载，请稍后刷新重试');
  expect(screen.getAllByTestId(/^registration-/)).toHaveLength(10);
  await press('重新加载');
  await screen.findByText(/^共 12 条报名 · 当前显示 12 条/);
});

test('a reply about another activity fails its own row, which can be tried again', async () => {
  const { page, faults } = await prepare();
  faults.once(DETAIL, { change: 'id', to: 'another' });
  render(page());
  await screen.findByText('活动暂不可查看');
  screen.getByText('部分活动详情暂不可用，其他报名不受影响。');
  await press('重试活动详情');
  await allRead();
  expect(screen.queryByText(/^部分活动详情/)).toBeNull();
});

test.each([LIST, DETAIL])('a 401 of %s leads to sign-in', async (route) => {
  const { page, faults } = await prepare();
  const expired = watchSessionExpiry();
  faults.once(route, { refuse: 401 });
  render(page());
  await waitFor(() => expect(expired).toHaveBeenCalledOnce());
  await waitFor(() => expect(screen.queryByText(/条报名/) === null).toBe(route === LIST));
  button('发现活动');
});
