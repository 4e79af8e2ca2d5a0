import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { IOSBlockedUsersScreen } from './IOSBlockedUsersScreen';

const UNBLOCK = 'DELETE /users/{id}/block';

async function askToUnblock() {
  const sandbox = connectSandbox();
  const { accounts, blocks, timestamp } = sandbox.world;
  blocks.push({ byId: accounts.lin.id, userId: 'someone', nickname: '', blockedAt: timestamp() });
  render(<IOSBlockedUsersScreen token={await sandbox.signIn()} navigate={vi.fn()} />);
  await press('解除屏蔽');
  screen.getByText('处理中…');
  return sandbox;
}

const confirm = () => act(async () => pressDialogButton('解除屏蔽'));

test('an unblock that the list confirms empties it', async () => {
  await askToUnblock();
  await confirm();
  await screen.findByText('暂无已屏蔽用户');
  expect(screen.queryByText('已解除屏蔽，回到内容列表后下拉刷新。')).not.toBeNull();
});

test.each<[string, Fault]>([
  [UNBLOCK, { change: 'blocked', to: true }],
  ['GET /me/blocked-users', { answer: '[{"userId":"someone","nickname":""}]' }],
  ['GET /me/blocked-users', { answer: '{"items":[]}' }],
])('%s with %j confirms nothing', async (route, fault) => {
  const { faults, sent } = await askToUnblock();
  faults.once(route, fault);
  await confirm();
  await screen.findByText('解除屏蔽未确认成功，请刷新名单后重试。');
  screen.getByText('用户');
  expect(sent(UNBLOCK)).toHaveLength(1);
});

test.each([true, false])(
  'the background warns only of an unblock that was on its way: %s',
  async (wasSent) => {
    const { faults } = await askToUnblock();
    faults.hold(UNBLOCK);
    if (wasSent) await confirm();
    act(() => setAppState('background'));
    await act(async () => setAppState('active'));
    expect(screen.queryByText('解除结果尚未确认，请刷新名单后查看，不要重复操作。') !== null).toBe(wasSent);
    expect(screen.queryByText('处理中…')).toBeNull();
  },
);
