import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { endRegistration, register } from '../../../sandbox/world/registrations';
import { isEnabled, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { setAppState } from '../../platform/appLifecycle.node';
import { ActivityDetailScreen } from './ActivityDetailScreen';

/** `zhou` has registered, and has made so many registrations for something else since. */
async function open({ later = 0, activityId = '' } = {}) {
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const { zhou } = world.accounts;
  const activity = world.activities.titled('夜爬看日出');
  Object.assign(activity.tickets[0]!, { name: '拼车位', priceMinor: 1990, remaining: 1 });
  const registration = register(world, zhou, activity);
  Object.assign(registration, { status: 'confirmed', checkinCode: 'A1B2' });
  for (let i = 0; i < later; i++)
    endRegistration(world, register(world, zhou, world.activities.titled('老卤分家')));
  const navigate = vi.fn();
  const member = { userId: zhou.id, token: await sandbox.signIn(zhou) };
  render(<ActivityDetailScreen {...member} activityId={activityId || activity.id} navigate={navigate} />);
  return { ...sandbox, activity, navigate };
}

test('the registration is looked for page by page, and the tickets are one tap away', async () => {
  const { activity, navigate } = await open({ later: 20 });
  await screen.findByText('已核对第 1 页报名，尚不能确认该活动的报名状态。');
  screen.getByText('拼车位 · ¥19.90');
  await press('继续核对报名记录');
  await screen.findByText('签到码 A1B2');
  screen.getByText('报名状态 · 报名成功');
  await press('查看票种与报名条件');
  expect(navigate).toHaveBeenCalledWith('activities', activity.id);
});

test.each([
  [{ refuse: 503 }, '活动详情暂时无法加载，请重试。', true],
  [{ lost: 'before' }, '活动详情暂时无法加载，请重试。', true],
  [{ change: 'mode', to: 'hybrid' }, '活动详情暂时无法加载，请重试。', false],
  [{ refuse: 404 }, '暂时找不到这项内容，请返回后刷新查看', false],
  [{ refuse: 401 }, '登录已过期，请重新登录', false],
] as const)('after %o the page says "%s"; the activity stays: %s', async (fault, sentence, stays) => {
  const expired = watchSessionExpiry();
  const { faults } = await open({ later: 20 });
  await screen.findByText('继续核对报名记录');
  faults.once('GET /activities/{id}', fault);
  await press('继续核对报名记录');
  await screen.findByText(sentence);
  expect(screen.queryByText('拼车位 · ¥19.90') !== null).toBe(stays);
  if (stays) expect(isEnabled('查看活动回顾')).toBe(false);
  expect(expired).toHaveBeenCalledTimes(sentence.startsWith('登录') ? 1 : 0);
  await press('重新加载活动详情');
  await screen.findByText(/^已核对第 1 页报名/);
});

test('a return to the app closes the recap and reads the activity again', async () => {
  const { activity } = await open();
  await screen.findByText('签到码 A1B2');
  await press('查看活动回顾');
  await screen.findByText('活动回顾尚未发布，或活动暂不可查看。');
  act(() => setAppState('background'));
  activity.status = 'registration_closed';
  act(() => setAppState('active'));
  await screen.findByText('报名已结束 · 线下活动');
  expect(screen.queryByText('查看票种与报名条件')).toBeNull();
});

test('a link with a malformed id sends nothing', async () => {
  const { sent } = await open({ activityId: 'any' });
  await screen.findByText('活动详情暂时无法加载，请重试。');
  expect([...sent('GET /activities/{id}'), ...sent('GET /me/activities/page')]).toEqual([]);
});
