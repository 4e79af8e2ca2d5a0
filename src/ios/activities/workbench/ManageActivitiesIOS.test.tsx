import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { fill, isEnabled, press } from '../../../core/testing/hands';
import { organiser } from '../../testing/organiser';
import { ManageActivitiesIOS } from './ManageActivitiesIOS';

const CREATE = 'POST /communities/{id}/activities';

async function open() {
  const scene = await organiser();
  scene.world.activities.all.splice(0, Infinity, scene.activity);
  render(<ManageActivitiesIOS {...scene.props.context} contextVersion="1" navigate={vi.fn()} />);
  await screen.findByText('活动与报名 · 共 1 场');
  fill('活动名称', '雨天读诗');
  fill('活动介绍', '带一首短的来。');
  fill('活动地点', '河边书房');
  return scene;
}

test('the quick form publishes one activity, and takes no second press meanwhile', async () => {
  const { faults, world } = await open();
  fill('开始时间（ISO 8601）', '2099-05-01T10:00+08:00');
  fill('票价（元）', '12.345');
  const reply = faults.hold(CREATE);
  await press('发布到当前社群');
  expect(isEnabled('发布到当前社群')).toBe(false);
  reply();
  await screen.findByText('活动与报名 · 共 2 场');
  screen.getByText('活动已发布，报名名额和候补由系统管理');
  expect(world.activities.titled('雨天读诗')).toMatchObject({
    endsAt: '2099-05-01T05:00:00.000Z',
    registrationEndsAt: '2099-05-01T00:00:00.000Z',
    tickets: [{ name: '标准票', priceMinor: 1235, capacity: 30 }],
  });
});

test.each([
  ['开始时间（ISO 8601）', '再说'],
  ['开始时间（ISO 8601）', '2099-02-30T10:00:00Z'],
  ['票价（元）', '再说'],
  ['容量', '再说'],
])('nonsense in %s sends nothing: %s', async (label, nonsense) => {
  const { sent } = await open();
  fill(label, nonsense);
  await press('发布到当前社群');
  await screen.findByText('操作结果还没确认，请刷新查看原记录，先不要重复提交');
  expect(sent(CREATE)).toHaveLength(0);
});

test('a member is checked in, and the activity is confirmed once it is over', async () => {
  const { ticket, activity } = await open();
  await press('报名名单');
  await screen.findByText('共 1 人 · 已显示 1 人');
  fill('签到码', ticket.checkinCode!);
  await press('核销');
  await screen.findByText('已签到');
  activity.endsAt = '2020-01-01T00:00:00.000Z';
  await press('确认履约完成');
  await screen.findByText('活动已完成履约，进入真实性核验而非直接结算');
  expect(ticket.status).toBe('attended');
});
