import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { hoursAfter } from '../../../core/dateTime';
import { answer, fill, isEnabled, press } from '../../../core/testing/hands';
import { watchUnsavedEdits } from '../../../navigation/testing/watchUnsavedEdits';
import { managedScene } from '../../testing/managedScene';
import { AndroidActivityOrganizerPanel } from './AndroidActivityOrganizerPanel';

test('with writes switched off the impact can be seen but not confirmed', async () => {
  const { scope } = managedScene('旧书交换日');
  render(<AndroidActivityOrganizerPanel {...scope} contextVersion="1" enabled={false} />);
  await press('延期或取消活动');
  fireEvent.change(await screen.findByLabelText('活动变更说明'), { target: { value: '下雨' } });
  await press('核对操作影响');
  await screen.findByText(/^通知涉及 [1-9]/);
  screen.getByText('主办方操作提交暂未开放，可核对影响；不会修改活动或触发退款。');
  expect(isEnabled('确认延期活动')).toBe(false);
});

test('an organiser who changes only the place keeps the time that another one has set meanwhile', async () => {
  const { activity, sent, scope } = managedScene('旧书交换日');
  activity.endsAt = activity.endsAt.replace(/:\d\d\.\d+Z$/, ':00+00:00');
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<AndroidActivityOrganizerPanel {...scope} contextVersion="1" />, { wrapper });
  await press('延期或取消活动');
  await screen.findByLabelText('活动变更说明');
  fill('活动变更说明', '换一间教室');
  fill('新活动地点', '三楼');
  // Who confirms a time as it is has changed nothing.
  await press(screen.getAllByText(/（本地时间）$/)[1]!);
  await press('确认时间');
  await press('核对操作影响');
  await screen.findByText(/^通知涉及/);
  activity.endsAt = hoursAfter(Date.parse(activity.endsAt), 1);
  await press('核对操作影响');
  await screen.findByText('活动、费用或报名已变化，请重新核对影响并确认');
  await press('核对操作影响');
  await press('确认延期活动');
  await answer('确认执行');
  await screen.findByText(/^活动已延期/);
  expect(sent('POST /activities/{id}/postpone')[0]?.body).toMatchObject({
    endsAt: activity.endsAt,
    location: '三楼',
  });
  // It mostly holds for the next step too, and leaving asks about nothing that was sent.
  expect(screen.getByLabelText('活动变更说明')).toHaveProperty('value', '换一间教室');
  expect(asksOn('manageActivities')).toBe(false);
});

test('an edit that was taken back or given up is none, and is gone when the panel opens again', async () => {
  const { scope, activity } = managedScene('旧书交换日');
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<AndroidActivityOrganizerPanel {...scope} contextVersion="1" />, { wrapper });
  await press('延期或取消活动');
  await screen.findByLabelText('新活动地点');
  for (const [place, asks] of [
    ['三楼', true],
    [activity.location, false],
    ['三楼', true],
  ] as const) {
    fill('新活动地点', place);
    expect(asksOn('manageActivities')).toBe(asks);
  }
  await press('收起主办方操作');
  await answer('收起');
  await press('延期或取消活动');
  expect(await screen.findByLabelText('新活动地点')).toHaveProperty('value', activity.location);
});

test('a change that this phone has recorded is no unsaved input, though its reply is lost', async () => {
  const { faults, scope } = managedScene('旧书交换日');
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<AndroidActivityOrganizerPanel {...scope} contextVersion="1" />, { wrapper });
  await press('延期或取消活动');
  await screen.findByLabelText('活动变更说明');
  fill('活动变更说明', '下雨');
  await press('核对操作影响');
  expect(asksOn('manageActivities')).toBe(true);
  faults.once('POST /activities/{id}/postpone', { lost: 'after' });
  await press('确认延期活动');
  await answer('确认执行');
  await screen.findByText(/^原操作结果尚未确认/);
  expect(asksOn('manageActivities')).toBe(false);
});
