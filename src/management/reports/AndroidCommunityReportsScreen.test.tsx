/*
 * Renders the reports screen against a test manager whose replies can be altered, refused or held
 * back. The tests cover what stays on show when a right goes or a later page fails, and where a
 * retry starts.
 */
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectManager } from '../testing/connectManager';
import { AndroidCommunityReportsScreen } from './AndroidCommunityReportsScreen';

drawLowRows();

test('figures go when another period is chosen, and when the right has gone', async () => {
  const { scope, readAccess, faults, owner } = await connectManager();
  faults.once('GET /communities/{id}/analytics', { change: 'rmb.netMinor', to: -1234 });
  render(
    <AndroidCommunityReportsScreen
      {...scope}
      access={await readAccess()}
      kind="analytics"
      navigate={vi.fn()}
    />,
  );
  await screen.findByText('净交易额：¥-12.34');
  // The `access` prop stays as it was, so the refusal has to come from the reading for the new
  // period, not from the screen's own first check.
  owner.capabilities = [];
  await press('近 365 天');
  await screen.findByText('未获得查看权限，请联系管理员或社群主');
  expect(screen.queryByText(/净交易额：/)).toBeNull();
});

// `retried` is the page asked for by the reload button: a doubtful or refused page empties the
// list and starts over at 1, a lost one keeps the list and asks for 2 again.
test.each<[page: string, fault: Fault, sentence: string, staysOnShow: boolean, retried: number]>([
  ['doubtful', { change: 'scope.version', to: 2 }, '暂时无法确认这些记录，请稍后再试', false, 1],
  ['refused', { refuse: 403 }, '未获得授权，请联系管理员或社群主', false, 1],
  ['lost', { refuse: 503 }, '暂时无法加载，请稍后刷新重试', true, 2],
])('a %s second page', async (_, fault, sentence, staysOnShow, retried) => {
  const { scope, readAccess, faults, sent } = await connectManager();
  const route = 'GET /communities/{id}/member-events';
  const answer = faults.hold(route);
  render(
    <AndroidCommunityReportsScreen
      {...scope}
      access={await readAccess()}
      kind="members"
      navigate={vi.fn()}
    />,
  );
  await vi.waitFor(() => expect(sent(route)).toHaveLength(1));
  // Set while the first answer is held, so the fault meets the second request and not the first.
  faults.once(route, fault);
  answer();
  await screen.findByText(sentence);
  expect(screen.queryAllByText('成员加入社群').length > 0).toBe(staysOnShow);
  await press('重新加载');
  await screen.findAllByText('成员加入社群');
  await vi.waitFor(() => expect(sent(route)[2]?.query).toContain(`page=${retried}&`));
});
