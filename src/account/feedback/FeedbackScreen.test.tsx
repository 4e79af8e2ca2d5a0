/*
 * Runs the whole feedback screen against the sandbox server, from the filled-in form to the list.
 * The cases fall on two sides of one line: what fails before the feedback itself is sent may be
 * tried again, and what fails afterwards must lock the form and keep the draft. A helper opens the
 * screen with a title, a body and two pictures, which the counts in each test build on.
 */
import { render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { copiesLeft } from '../../platform/files.node';
import { imageRequests, setPhotoPermission, willPickPictures } from '../../platform/imagePicker.node';
import { samplePicture } from '../../platform/testing/samplePicture';
import { FeedbackScreen } from './FeedbackScreen';

const [GRANT, PUT, SEND] = ['POST /feedback/attachments/init', 'PUT /{...key}', 'POST /feedback'];
const ACCEPTED = '反馈已提交，平台处理后会更新进度并发送站内消息。';
const title = () => screen.getByPlaceholderText<HTMLInputElement>('标题').value;
const pictures = (count: number) =>
  Array.from({ length: count }, (_, index) => samplePicture(`${index}.png`, 3, 3));

async function openFilledIn() {
  const sandbox = connectSandbox();
  render(<FeedbackScreen token={await sandbox.signIn()} navigate={vi.fn()} />);
  // Twelve records with ten shown: the first page is full, so a new record is visible only if it
  // comes in ahead of others.
  await screen.findByText('共 12 条 · 当前显示 10 条 · 每批 10 条');
  // The spaces are deliberate: the server must receive the title trimmed, while an unconfirmed
  // draft must keep them.
  type('标题', ' 图片打不开 ');
  type('详细说明', '点开以后一直是空白。');
  willPickPictures(pictures(2), { leavesApp: true });
  await press('选择证据图片（可选，最多 6 张）');
  await screen.findByText(/^已选择 2 张/);
  return sandbox;
}

test('feedback goes out with its pictures, and then heads a list that was full', async () => {
  const { world } = await openFilledIn();
  await press(screen.getByRole('radio', { name: '故障' }));
  await press('提交平台受理');
  await screen.findByText(ACCEPTED);
  await screen.findByText('图片打不开');
  screen.getByText('已提交 2 张证据图片');
  // The form doesn't wait for the sent pictures' copies to be removed, hence the polling.
  await expect.poll(copiesLeft).toEqual([]);
  expect(world.feedback.all[0]).toMatchObject({ category: 'bug', title: '图片打不开' });
  expect(title()).toBe('');
});

test('only six pictures of the right kind and size are taken', async () => {
  await openFilledIn();
  // One byte over 10 * 1024 * 1024, a wrong type and an unknown size are refused. The last one is
  // exactly at the limit and is taken, so two pictures become three.
  const reports = [
    { fileSize: 10485761 },
    { mimeType: 'image/webp' },
    { fileSize: undefined },
    { fileSize: 10485760 },
  ];
  willPickPictures(reports.map((reported) => ({ ...samplePicture('a.png', 3, 3), reported })));
  await press(/^已选择 2 张/);
  await screen.findByText('仅支持 JPG、PNG 图片，且每张不能超过 10MB');
  // Four pictures are offered where 6 - 3 leaves room for three; the fourth is dropped.
  willPickPictures(pictures(4));
  await press(/^已选择 3 张/);
  await press(/^已选择 6 张/);
  await screen.findByText('最多可选择 6 张图片');
  // The room left at each pick: 6 - 0, 6 - 2 and 6 - 3. The press on a full form must not reach
  // the picker, or its request would push the first one out of these three.
  expect(imageRequests.slice(-3).map(({ limit }) => limit)).toEqual([6, 4, 3]);

  await press('清空已选图片');
  setPhotoPermission(false);
  // The permission outlives this test, so it is given back for the later ones.
  onTestFinished(() => setPhotoPermission(true));
  await press('选择证据图片（可选，最多 6 张）');
  await screen.findByText('需要相册权限才能选择证据图片');
});

test('a title out of bounds is not sent', async () => {
  const { sent } = await openFilledIn();
  type('标题', ' 短 ');
  expect(isEnabled('提交平台受理')).toBe(false);
  // Long enough for the button to be enabled, so here it is the form's own check that refuses: 161
  // is one over the limit.
  type('标题', '长'.repeat(161));
  await press('提交平台受理');
  await screen.findByText('标题需2至160字，详细说明需5至5000字。');
  expect(sent('POST')).toEqual([]);
});

// The last column is how many times the session is reported as expired; only the 401 does that.
test.each<[string, Fault, string, number]>([
  [PUT, { refuse: 403 }, '反馈图片安全上传失败', 0],
  [
    GRANT,
    { change: 'upload.uploadUrl', to: undefined },
    '操作结果还没确认，请刷新查看原记录，先不要重复提交',
    0,
  ],
  [GRANT, { refuse: 401 }, '登录已过期，请重新登录', 1],
])(
  'after %s with %j nothing is sent, and the member may try again',
  async (route, fault, sentence, signOuts) => {
    const expired = watchSessionExpiry();
    const { faults, sent } = await openFilledIn();
    faults.once(route, fault);
    await press('提交平台受理');
    await screen.findByText(sentence);
    expect([sent(SEND).length, expired.mock.calls.length]).toEqual([0, signOuts]);
    await press('提交平台受理');
    await screen.findByText(ACCEPTED);
  },
);

// Even a plain refusal counts as unconfirmed once the feedback has left. In the last case the
// receipt lists no pictures although two were sent.
test.each<Fault>([{ lost: 'after' }, { refuse: 400 }, { change: 'imageUrls', to: [] }])(
  'feedback that meets %j keeps its input and is not sent again',
  async (fault) => {
    const { faults, sent } = await openFilledIn();
    faults.once(SEND, fault);
    await press('提交平台受理');
    await screen.findByText('反馈受理结果尚未确认，草稿已保留，请先核对反馈记录，勿重复提交。');
    expect([isEnabled('受理结果待核对'), title(), sent(SEND).length]).toEqual([false, ' 图片打不开 ', 1]);
  },
);
