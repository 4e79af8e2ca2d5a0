import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { willPickPictures } from '../../../platform/imagePicker.node';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { organiser } from '../../testing/organiser';
import { IOSActivityRecap } from './IOSActivityRecap';

const PUT = 'PUT /activities/{id}/recap';
const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);

async function write() {
  const scene = await organiser();
  scene.activity.status = 'completed';
  render(<IOSActivityRecap {...scene.props} onExit={vi.fn()} />);
  await waitFor(() => expect(isEnabled('发布活动回顾')).toBe(true));
  fill('回顾标题', ' 换出去三百本书 ');
  fill('回顾正文', '最抢手的是一套县志。');
  return scene;
}

test('a recap with an uploaded picture is published, and takes no typing while it is saved', async () => {
  const { faults, world, activity } = await write();
  await press('添加回顾媒体');
  willPickPictures([samplePicture()]);
  await press('上传回顾图片 1');
  await waitFor(() => expect(field('回顾媒体地址 1').value).toMatch(/^https:/));
  const reply = faults.hold(PUT);
  await press('发布活动回顾');
  expect(field('回顾正文').readOnly).toBe(true);
  reply();
  await screen.findByText('回顾已发布并核对状态');
  expect(field('回顾标题').value).toBe('换出去三百本书');
  expect(world.recaps.of(activity.id)).toMatchObject({ status: 'published', media: [{ type: 'image' }] });
});

test.each<Fault>([{ lost: 'after' }, { change: 'status', to: 'draft' }])(
  'after %j the form is locked until it has been read again',
  async (fault) => {
    const { faults, sent } = await write();
    faults.once(PUT, fault);
    await press('发布活动回顾');
    await screen.findByText('回顾保存结果尚未确认，请读取原记录核对');
    expect(isEnabled('发布活动回顾')).toBe(false);
    await press('重新读取回顾');
    await answer('确认');
    await waitFor(() => expect(isEnabled('发布活动回顾')).toBe(true));
    expect(sent(PUT)).toHaveLength(1);
  },
);

test.each(['回顾已被更新，请先重新读取', '已取消活动不能保存回顾'])(
  'nothing is sent: %s',
  async (sentence) => {
    const { world, activity, sent } = await write();
    if (sentence.includes('取消')) activity.status = 'cancelled';
    else world.recaps.all.push({ ...world.recaps.all[0]!, activityId: activity.id });
    await press('保存回顾草稿');
    await screen.findByText(sentence);
    expect(sent(PUT)).toHaveLength(0);
    expect(field('回顾正文').value).toBe('最抢手的是一套县志。');
  },
);

test('the preview names what is missing, and goes when the app does', async () => {
  await write();
  await press('添加回顾媒体');
  await press('媒体 1：图片');
  await press('预览活动回顾');
  screen.getByText('这是未完成的回顾草稿，保存或发布前请补全资料。');
  screen.getByText('视频封面尚未提供或地址不可预览。');
  await leaveAndReturn();
  expect(screen.queryByText('活动回顾预览')).toBeNull();
});
