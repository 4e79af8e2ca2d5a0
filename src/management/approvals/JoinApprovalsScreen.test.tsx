/*
 * Drives the join approvals screen through a simulated community. Each run presses a decision,
 * waits for the resulting sentence, then counts the requests sent and checks whether leaving would
 * ask about unsaved input.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { press, type } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { watchUnsavedEdits } from '../../navigation/testing/watchUnsavedEdits';
import { pressFarBelow } from '../../ui/testing/pressFarBelow';
import { connectManager } from '../testing/connectManager';
import { JoinApprovalsScreen } from './JoinApprovalsScreen';

drawLowRows();

type Manager = Awaited<ReturnType<typeof connectManager>>;
const REVIEW = 'POST /communities/{id}/join-applications/{application}/review';

// In the third case the right disappears after the screen has loaded, so the fresh access read
// stops the decision before a POST. In the fourth the POST goes out, but the reply says `rejected`
// to an approval and isn't accepted as confirmation.
test.each<[button: string, sentence: string, sends: number, arrange?: (manager: Manager) => unknown]>([
  ['通过申请', '申请已通过，请查看最新成员列表', 1],
  ['拒绝申请', '拒绝申请时请填写至少 2 个字的原因', 0],
  ['通过申请', '入群审批权限已撤销，未执行操作', 0, ({ owner }) => (owner.capabilities = [])],
  [
    '通过申请',
    '审批结果未确认，请刷新申请列表',
    1,
    ({ faults }) => faults.once(REVIEW, { change: 'status', to: 'rejected' }),
  ],
])('%s can end in %s', async (button, sentence, sends, arrange) => {
  const manager = await connectManager();
  const { scope, readAccess, world, sent } = manager;
  world.joinApplications.splice(0, Infinity, {
    id: 'first',
    communityId: scope.communityId,
    applicantId: world.accounts.named('鹿鸣').id,
    status: 'pending',
    message: '',
    reviewReason: null,
    createdAt: world.timestamp(),
    reviewedAt: null,
  });
  const { wrapper, asksOn } = watchUnsavedEdits();
  const access = await readAccess();
  render(<JoinApprovalsScreen {...scope} access={access} onRefreshAccess={readAccess} />, { wrapper });
  await screen.findByText('未填写申请说明');
  // One character is too short to justify a rejection, yet enough to count as unsaved input.
  type('审批原因（拒绝时必填）', '好');
  // This must follow the render: with the capabilities gone earlier, there would be no button to
  // press.
  arrange?.(manager);
  await press(button);
  await screen.findByText(sentence);
  // A success clears the typed reason, so leaving no longer asks; the other endings keep it.
  expect([sent('POST').length, asksOn('joinApprovals')]).toEqual([sends, !sentence.startsWith('申请已通过')]);
});

test('a reviewer stays among the applications once one is decided', async () => {
  const { scope, readAccess, faults, world } = await connectManager();
  world.joinApplications.splice(5);
  for (const application of world.joinApplications) application.communityId = scope.communityId;
  render(<JoinApprovalsScreen {...scope} access={await readAccess()} onRefreshAccess={readAccess} />);
  await screen.findAllByText('通过申请');
  // With the reload held back, the approved status below can come from the local update alone.
  const list = faults.hold('GET /communities/{id}/join-applications/page');
  expect(await pressFarBelow('通过申请', '申请已通过，请查看最新成员列表')).toBe(900);
  screen.getByText('已通过');
  list();
});
