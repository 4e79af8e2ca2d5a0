import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, leaveAndReturn, press, type } from '../../../core/testing/hands';
import { watchUnsavedEdits } from '../../../navigation/testing/watchUnsavedEdits';
import { managedScene } from '../../testing/managedScene';
import { ManageActivitiesScreen } from '../workspace/ManageActivitiesAndroid';
import { AndroidActivityListingPanel } from './AndroidActivityListingPanel';

const REASON = '可选，最多1000字';

async function typeReason(title = '旧书交换日') {
  const scene = managedScene(title);
  const { activityId: _, ...owner } = scene.scope;
  render(<ManageActivitiesScreen {...owner} contextVersion="1" navigate={vi.fn()} />);
  fireEvent.change(await screen.findByLabelText('筛选已载入活动'), { target: { value: title } });
  await press(await screen.findByLabelText(`管理活动 ${title}`));
  await press('活动上下架');
  await screen.findByText('公开展示：已上架');
  type(REASON, '场地漏水');
  return scene;
}

test.each([
  ['返回活动列表', '上次查看'],
  ['编辑活动回顾', '重新核对回顾'],
])('%s asks before it drops the reason that a folded panel holds', async (way, there) => {
  await typeReason();
  await leaveAndReturn();
  await press(way);
  await answer('继续编辑');
  await press('活动上下架');
  await screen.findByDisplayValue('场地漏水');
  await leaveAndReturn();
  await press(way);
  await answer('关闭管理');
  await screen.findByText(there);
  expect(screen.queryByText('活动上下架')).toBeNull();
});

test('nobody is asked about a reason that this phone has recorded, though its reply is lost', async () => {
  const { scope, faults } = managedScene('旧书交换日');
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<AndroidActivityListingPanel {...scope} contextVersion="1" />, { wrapper });
  await press('活动上下架');
  await screen.findByText('公开展示：已上架');
  type(REASON, '场地漏水');
  expect(asksOn('manageActivities')).toBe(true);
  faults.once('POST /activities/{id}/unlist', { lost: 'before' });
  await press('下架活动');
  await answer('确认');
  await screen.findByText(/^上次操作结果暂未确认/);
  expect(asksOn('manageActivities')).toBe(false);
});

test('a folded reason outlasts a list that can’t be read, or lacks its activity for a while', async () => {
  const { scope, activity, faults } = await typeReason();
  faults.once('GET /communities/{id}/activities/page', { refuse: 500 });
  await leaveAndReturn();
  await screen.findByText('重新核对原活动');
  activity.communityId = 'elsewhere';
  await press('重新核对原活动');
  await screen.findByText(/^原活动暂时无法确认/);
  activity.communityId = scope.communityId;
  await press('重新核对原活动');
  await press('活动上下架');
  await screen.findByDisplayValue('场地漏水');
});

test('a typed reason and an export stay when a long list of guests is scrolled', async () => {
  await typeReason('冬日旧书市集');
  await leaveAndReturn();
  await press('报名名单');
  await screen.findByText('导出报名资料');
  const page = screen.getByTestId('virtualized-screen');
  for (const offset of [15_000, 0]) {
    page.scrollTop = offset;
    fireEvent.scroll(page);
    await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
    screen.getByText('导出报名资料');
  }
  await press('活动上下架');
  await screen.findByDisplayValue('场地漏水');
});
