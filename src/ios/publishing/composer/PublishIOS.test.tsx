import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, button, isEnabled, press, type } from '../../../core/testing/hands';
import { setPhotoPermission, willPickPictures } from '../../../platform/imagePicker.node';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { IOSNoticeComposer } from '../IOSNoticeComposer';
import { signedInAuthor } from '../../testing/signedInAuthor';
import { unsavedReports } from '../../testing/unsavedReports';
import { DraftProtection } from './DraftProtection';
import { PublishIOS } from './PublishIOS';

const BODY = '分享观点、方法、案例或社群动态…';
const POST = 'POST /communities/{id}/posts';
const UNSURE = '操作结果还没确认，请刷新查看原记录，先不要重复提交';
const sees = (text: string | RegExp) => screen.findByText(text);
const valueOf = (placeholder: string) => screen.getByPlaceholderText<HTMLInputElement>(placeholder).value;
const pictures = (count: number) =>
  Array.from({ length: count }, (_, place) => samplePicture(`${place}.png`));

/** Both presses come before anything is drawn again. */
const pressTwice = (name: string) =>
  act(async () => {
    const pressed = button(name);
    pressed.click();
    pressed.click();
  });

async function composing(mode?: '活动' | '课堂') {
  const author = await signedInAuthor();
  const { wrapper, isUnsaved } = unsavedReports();
  const view = render(<PublishIOS {...author.inputs} navigate={vi.fn()} />, { wrapper });
  type('标题', '冬夜围炉');
  type(BODY, '带一本书来。');
  if (mode) {
    await press(mode);
    await screen.findByPlaceholderText(`${mode}主题`);
  }
  if (mode === '课堂') type('第一节标题', '生火');
  return { ...author, ...view, isUnsaved };
}

test('a post takes nine pictures at most and goes out once, to the plaza too', async () => {
  const { sent, world, isUnsaved } = await composing();
  expect(isUnsaved()).toBe(true);
  setPhotoPermission(false);
  await press('选择图片（0/9）');
  await sees('需要相册权限才能选择图片');
  setPhotoPermission(true);
  willPickPictures(pictures(7));
  await press('选择图片（0/9）');
  willPickPictures(pictures(5));
  await press('选择图片（7/9）');
  await sees('选择图片（9/9）');
  await press(screen.getByRole('checkbox'));
  await pressTwice('发布图文');
  await sees('图文已发布到当前社群，并已进入平台广场待审核队列');
  const post = world.posts.titled('冬夜围炉');
  expect(post.attachments).toHaveLength(9);
  expect(sent(POST)).toHaveLength(1);
  expect(sent('POST /plaza/submissions').map(({ body }) => body)).toMatchObject([{ subjectId: post.id }]);
  expect([valueOf(BODY), isUnsaved()]).toEqual(['', false]);
});

test('what is typed or picked while a post goes out is there for the next one', async () => {
  const { faults, sent } = await composing();
  willPickPictures(pictures(2));
  await press('选择图片（0/9）');
  const answerNow = faults.hold(POST);
  await press('发布图文');
  await vi.waitFor(() => expect(sent(POST)).toHaveLength(1));
  type(BODY, '下次再聊。');
  willPickPictures([samplePicture('下次.png')]);
  await press('选择图片（2/9）');
  answerNow();
  await sees('图文已发布到当前社群，无需平台审核');
  expect([valueOf('标题'), valueOf(BODY)]).toEqual(['', '下次再聊。']);
  await sees('选择图片（1/9）');
});

test.each([
  [
    'POST /communities/{id}/attachments/init',
    { change: 'attachment.visibility', to: 'paid' },
    '图片上传授权不可用',
  ],
  ['PUT /{...key}', { refuse: 403 }, '图片直传失败'],
  ['POST /attachments/{id}/complete', { change: 'status', to: 'pending' }, UNSURE],
])(
  'a picture that fails at %s keeps the post unsent, and a draft never goes to the plaza',
  async (route, fault, sentence) => {
    const { faults, sent } = await composing();
    willPickPictures(pictures(1));
    await press('选择图片（0/9）');
    await sees('选择图片（1/9）');
    await press(screen.getByRole('checkbox'));
    faults.once(route, fault);
    await press('发布图文');
    await sees(sentence);
    await press('保存草稿');
    await sees('草稿与图片已保存');
    expect(sent(POST).map(({ body }) => body)).toMatchObject([{ status: 'draft', body: '带一本书来。' }]);
    expect(sent('POST /plaza/submissions')).toEqual([]);
  },
);

test.each([
  [
    '活动',
    '票价（元）',
    'activities',
    { mode: 'online', location: '线上', tickets: [{ name: '标准票', priceMinor: 1250 }] },
  ],
  [
    '课堂',
    '价格（元）',
    'courses',
    { priceMinor: 1250, chapters: [{ lessons: [{ articleBody: '带一本书来。' }] }] },
  ],
] as const)(
  '%s: an empty price is refused, and two presses publish once',
  async (mode, price, path, expected) => {
    const { sent, world } = await composing(mode);
    type(price, '');
    await press(`发布${mode}`);
    await sees('金额请填写非负数字，最多两位小数');
    type(price, '12.5');
    await press(screen.getByRole('checkbox'));
    await pressTwice(`发布${mode}`);
    await sees(`${mode}已发布，并提交平台广场审核`);
    expect(sent(`POST /communities/{id}/${path}`).map(({ body }) => body)).toMatchObject([expected]);
    expect(valueOf(price)).toBe('0');
    world.later.decide('plaza review');
    expect(world.plaza.all[0]!.subjectId).toBe(world[path].titled('冬夜围炉').id);
  },
);

test.each([
  ['开始时间（ISO 8601）', '下周六', '请输入有效的活动开始时间'],
  ['开始时间（ISO 8601）', '2099-02-30T10:00:00Z', '请输入有效的活动开始时间'],
  ['名额', '0', '名额请填写1至100000之间的整数'],
])('an activity with a wrong %s is not sent', async (field, typed, sentence) => {
  const { sent } = await composing('活动');
  type(field, typed);
  await press('发布活动');
  await sees(sentence);
  expect(sent('POST /communities/{id}/activities')).toEqual([]);
});

test.each([
  ['图文', undefined, 'posts'],
  ['活动', '活动', 'activities'],
  ['课堂', '课堂', 'courses'],
] as const)(
  '%s: nothing is created for a plaza that its author may not use any more',
  async (label, mode, path) => {
    const { withdraw, sent } = await composing(mode);
    await press(screen.getByRole('checkbox'));
    withdraw('plaza.submit');
    await press(`发布${label}`);
    await sees(UNSURE);
    expect(sent(`POST /communities/{id}/${path}`)).toEqual([]);
  },
);

test('a post whose tab has gone is not published', async () => {
  const { faults, sent, unmount } = await composing();
  const answerNow = faults.hold('GET /account/access-context');
  await press('发布图文');
  unmount();
  answerNow();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(sent('POST')).toEqual([]);
});

test('the server decides on every mode and every publication, and the tab follows the rights', async () => {
  const { withdraw, sent, inputs, rerender } = await composing();
  withdraw('course.create');
  await press('课堂');
  await sees('权限校验失败，请稍后重试');
  withdraw('content.publish');
  await press('发布图文');
  await sees(UNSURE);
  expect(sent(POST)).toEqual([]);

  const navigate = vi.fn();
  rerender(<PublishIOS {...inputs} access={await inputs.onRefreshAccess()} navigate={navigate} />);
  expect(valueOf('活动主题')).toBe('冬夜围炉');
  expect(screen.getAllByText('未授权')).toHaveLength(2);
  rerender(<PublishIOS {...inputs} access={null} navigate={navigate} />);
  await press('前往社群');
  expect(navigate).toHaveBeenCalledWith('communities');
});

test('the protection of a draft clears nothing after the community has changed again', async () => {
  const { inputs } = await signedInAuthor();
  const composer = {
    author: inputs,
    draftOwner: inputs,
    message: '',
    say: vi.fn(),
    clearForContext: vi.fn(),
  };
  const { rerender } = render(<DraftProtection composer={composer} onSelectCommunity={async () => false} />);
  await press('切回原社群继续编辑');
  expect(composer.say).toHaveBeenCalledWith('无法切回原社群，请检查当前成员权限');
  await press('清空草稿并切换');
  rerender(<DraftProtection composer={{ ...composer, author: { ...inputs, communityId: 'other' } }} />);
  await answer('确认清空');
  expect(composer.clearForContext).not.toHaveBeenCalled();
  await press('清空草稿并切换');
  await answer('确认清空');
  expect(composer.clearForContext).toHaveBeenCalledOnce();
});

test('a notice needs a confirmation for its audience, a count in its reply and the right', async () => {
  const { inputs, faults, sent, withdraw } = await signedInAuthor();
  const SEND = 'POST /communities/{id}/notices';
  const confirm = () => press(screen.getByRole('checkbox'));
  render(<IOSNoticeComposer {...inputs} />);
  type('通知标题', ' 停课 ');
  type('通知内容', '下周照常');
  await confirm();
  await press('管理团队');
  expect(isEnabled('发送通知')).toBe(false);
  await confirm();
  faults.once(SEND, { change: 'recipientCount', to: 2.5 });
  await pressTwice('发送通知');
  await sees('请在动态中核对通知发送结果，勿重复发送');
  expect(sent(SEND).map(({ body }) => body)).toEqual([
    { title: '停课', body: '下周照常', confirmed: true, audiences: ['admin'], recipientUserIds: [] },
  ]);
  faults.once(SEND, { change: 'recipientCount', to: 0 });
  await press('发送通知');
  await sees('通知已发送给 0 位当前有效成员。');
  expect(valueOf('通知标题')).toBe('');

  type('通知标题', '复课');
  type('通知内容', '本周照常');
  await confirm();
  withdraw('notice.publish');
  await press('发送通知');
  await sees('当前账号不能发送通知，请确认所选社群及管理员权限');
  expect(sent(SEND)).toHaveLength(2);
});
