import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { membershipOf } from '../../sandbox/world/communities';
import { apiRequest } from '../core/api';
import { isEnabled, press, type } from '../core/testing/hands';
import { pressDialogButton } from '../core/testing/pressDialogButton';
import { connectSandbox } from '../core/testing/sandbox';
import type { AccessContext } from '../navigation/access';
import { setAppState } from '../platform/appLifecycle.node';
import { openDialog } from '../platform/dialogs';
import { willPickFiles } from '../platform/documentPicker.node';
import { copiesLeft, removeAllFiles } from '../platform/files.node';
import { imageRequests, setPhotoPermission, willPickPictures } from '../platform/imagePicker.node';
import { createMemoryStore, setSecureStore } from '../platform/secureStore.node';
import { pressFarBelow } from '../ui/testing/pressFarBelow';
import { openPaidAttachmentUploads } from './attachments/openPaidAttachmentUploads';
import { PublishScreen } from './PublishScreen';

beforeEach(() => setSecureStore(createMemoryStore()));

const BODY = '分享观点、方法、案例或社群动态…';
const CREATE = 'POST /communities/{id}/posts';
const picture = (name: string, reported = {}) => ({
  name,
  content: new Uint8Array([1, 2]),
  width: 1,
  height: 1,
  reported,
});
const bodyText = () => screen.getByPlaceholderText<HTMLTextAreaElement>(BODY).value;
const shows = (text: string | RegExp) => screen.findByText(text);

async function answer(text: string): Promise<void> {
  await waitFor(() => expect(openDialog()).not.toBeNull());
  await act(async () => pressDialogButton(text));
}

async function publish(): Promise<void> {
  await press('立即发布');
  await answer('确认提交');
}

const togglePaidPart = () => press(screen.getByRole('checkbox', { name: '设置为付费图文' }));

async function fillPaidPart(): Promise<void> {
  await togglePaidPart();
  type('填写付费解锁后的正文', '书单');
  type('0.01–1000 元', '9.9');
  willPickFiles([{ name: '书单.txt', content: '二十三本' }]);
  await press('选择私有附件并上传');
  await shows('书单.txt · 可用于发布');
}

async function start() {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const token = await sandbox.signIn();
  const onRefreshAccess = (id?: string) =>
    apiRequest(`/account/access-context?communityId=${id}`, {}, token) as Promise<AccessContext>;
  /** Shows the tab anew, as after leaving it. */
  async function show(communityId = communities.reading.id): Promise<void> {
    cleanup();
    const access = await onRefreshAccess(communityId);
    render(
      <PublishScreen
        {...{ token, access, onRefreshAccess }}
        accountId={accounts.lin.id}
        navigate={vi.fn()}
      />,
    );
    await waitFor(() => expect(screen.queryByText('正在核对上次发布记录…')).toBeNull());
  }
  await show();
  type(BODY, '正文\n');
  const rights = membershipOf(communities.reading, accounts.lin.id)!;
  const lose = (right: string) => (rights.capabilities = rights.capabilities.filter((one) => one !== right));
  const owner = {
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
    token,
    isCurrent: () => true,
  };
  return { ...sandbox, show, lose, owner };
}

test('a paid post goes out with its private file first, and takes its saved draft along', async () => {
  const { world, sent, show, faults } = await start();
  willPickPictures([picture('封面.jpg')]);
  await press('选择图片（0/9）');
  await shows('移除 封面.jpg');
  await fillPaidPart();
  await press('保存草稿');
  await shows('草稿已保存在本机，未提交服务器。');

  const reply = faults.hold(CREATE);
  await publish();
  await shows('正在处理，请稍候…');
  reply();
  await shows('图文已发布到当前社群，无需平台审核');
  expect(screen.queryByText('正在处理，请稍候…')).toBeNull();
  const post = world.posts.all.at(-1)!;
  const file = world.paidFiles.find(({ postId }) => postId === post.id)!;
  expect(post).toMatchObject({ body: '正文', paid: { priceMinor: 990, protectedBody: '书单' } });
  expect(sent(CREATE)[0]?.body).toMatchObject({ attachmentIds: [file.id, post.attachments[0]!.id] });
  expect(bodyText()).toBe('');
  await expect.poll(copiesLeft).toEqual([]);
  await show();
  await act(async () => {});
  expect(screen.queryByText(/恢复草稿|本机保留了私有附件记录/)).toBeNull();
});

test('a paid post takes the private files that its form shows, and none that left with another', async () => {
  const { world, sent, faults, owner } = await start();
  await fillPaidPart();
  const elsewhere = openPaidAttachmentUploads(owner);
  await elsewhere.markSent(await elsewhere.prepareIds());
  await publish();
  await shows('附件记录已变化，请核对后重试');
  await shows('书单.txt · 等待确认');
  willPickFiles([{ name: '目录.txt', content: '三章' }]);
  await press('选择私有附件并上传');
  await shows('目录.txt · 可用于发布');

  faults.once(CREATE, { lost: 'after' });
  await publish();
  await shows('发布记录待确认，草稿已保留，暂不能再次发布。');
  expect(sent(CREATE)).toMatchObject([{ body: { attachmentIds: [world.postUploads[1]!.id] } }]);
  expect(await elsewhere.prepareIds()).toEqual([]);
});

test('a picked file stays for a saved draft, and goes when a new one leaves it out', async () => {
  await start();
  willPickFiles([{ name: '议程.pdf', content: '%PDF' }]);
  await press('选择附件（0/9）');
  await shows('附件：议程.pdf');
  await press('保存草稿');
  await shows('草稿已保存在本机，未提交服务器。');
  await press('活动');
  await press('图文');
  await press('恢复草稿');
  await press('移除 议程.pdf');
  await shows('选择附件（0/9）');
  expect(copiesLeft()).toEqual(['议程.pdf']);
  await press('保存草稿');
  await answer('确认覆盖');
  await expect.poll(copiesLeft).toEqual([]);
});

test('a saved draft is offered beside an uploaded private file, and its plaza box unticks after the right has gone', async () => {
  const { world, show, lose } = await start();
  await press(screen.getByRole('checkbox', { name: '投稿广场，未勾选' }));
  await fillPaidPart();
  await togglePaidPart();
  await press('保存草稿');
  await shows('草稿已保存在本机，未提交服务器。');

  lose('plaza.submit');
  await show();
  await shows('本机保留了私有附件记录，开启付费图文后可继续处理。');
  await press('恢复草稿');
  await waitFor(() => expect(bodyText()).toBe('正文\n'));
  await togglePaidPart();
  expect([screen.getByDisplayValue('书单'), screen.getByDisplayValue('9.9')]).toHaveLength(2);
  await togglePaidPart();
  await press(screen.getByRole('checkbox', { name: '投稿广场，未授权' }));
  await publish();
  await shows('图文已发布到当前社群，无需平台审核');
  expect(world.posts.all.at(-1)).toMatchObject({ body: '正文' });
});

test('an unconfirmed plaza submission locks the form until the post is checked, and is never repeated', async () => {
  const { faults, sent, show } = await start();
  await press('保存草稿');
  await shows('草稿已保存在本机，未提交服务器。');
  type(BODY, '改过的正文');
  await fillPaidPart();
  await press(screen.getByRole('checkbox', { name: '投稿广场，未勾选' }));
  faults.once('POST /plaza/submissions', { change: 'status', to: 'rejected' });
  await publish();
  await shows('图文已创建，但广场投稿结果尚未确认，请先查看我的内容');

  await show();
  await waitFor(() => expect(bodyText()).toBe('改过的正文'));
  expect([isEnabled('立即发布'), isEnabled('保存草稿')]).toEqual([false, false]);
  await press('通知');
  expect(openDialog()).toBeNull();
  await press('核对已创建内容');
  await shows('已确认此前创建的内容，无需重复发布。广场状态可在我的内容中查看。');
  expect([sent(CREATE).length, sent('POST /plaza/submissions').length, bodyText()]).toEqual([1, 1, '']);
  expect(screen.queryByText(/本机保留了私有附件记录/)).toBeNull();
  // The saved draft had other words, so it outlives the post.
  await press('恢复草稿');
  await waitFor(() => expect(bodyText()).toBe('正文\n'));
});

type Scene = Awaited<ReturnType<typeof start>>;

test.each<[string, (scene: Scene) => unknown]>([
  ['本机附件不可读取或已变化，请重新选择', removeAllFiles],
  ['暂时不能发布，请联系社群主：图文', ({ lose }) => lose('content.publish')],
  ['暂时不能发布，请联系社群主：投稿广场', ({ lose }) => lose('plaza.submit')],
])('nothing is sent, the input stays, and the author is brought to why: %s', async (sentence, mishap) => {
  const scene = await start();
  willPickFiles([{ name: '议程.pdf', content: '%PDF' }]);
  await press('选择附件（0/9）');
  await shows('附件：议程.pdf');
  await press(screen.getByRole('checkbox', { name: '投稿广场，未勾选' }));
  mishap(scene);
  expect(await pressFarBelow('立即发布', sentence, '确认提交')).toBe(0);
  expect([scene.sent('POST'), bodyText(), isEnabled('立即发布')]).toEqual([[], '正文\n', true]);
});

test('the picker needs its permission, adds all pictures or none, and stops at nine', async () => {
  await start();
  setPhotoPermission(false);
  await press('选择图片（0/9）');
  await shows('需要相册权限才能选择图片');
  setPhotoPermission(true);
  willPickPictures([picture('a.png'), picture('b.png', { fileSize: 7 })]);
  await press('选择图片（0/9）');
  await shows('图片不可读取或已变化，请重新选择');
  await expect.poll(copiesLeft).not.toContain('a.png');

  willPickPictures(Array.from({ length: 12 }, (_, n) => picture(`${n}.png`)));
  await press('选择图片（0/9）');
  await shows('选择附件（9/9）');
  expect(isEnabled('选择附件（9/9）')).toBe(false);
  await press('移除 3.png');
  willPickPictures('cancel');
  await press('选择图片（8/9）');
  await waitFor(() => expect(imageRequests.at(-1)?.limit).toBe(1));
});

test.each<[string, () => void]>([
  ['the text changed', () => type(BODY, '别的')],
  [
    'the app was away',
    () => (['background', 'active'] as const).forEach((state) => act(() => setAppState(state))),
  ],
])('a yes no longer counts when %s while the question was open', async (_, meanwhile) => {
  const { log } = await start();
  const requests = log.length;
  for (const [asker, yes] of [
    ['立即发布', '确认提交'],
    ['通知', '保存草稿并切换'],
  ] as const) {
    type(BODY, `写给${asker}`);
    await press(asker);
    meanwhile();
    await answer(yes);
  }
  expect(log).toHaveLength(requests);
  expect(screen.queryByText('草稿已保存在本机，未提交服务器。')).toBeNull();
});

test('a change of mode saves the input first, and the draft comes back with its mode', async () => {
  const { lose } = await start();
  lose('course.create');
  await press('通知');
  await answer('取消');
  await press('课程');
  await answer('保存草稿并切换');
  await shows('暂时不能发布，请联系社群主：课堂');
  expect(bodyText()).toBe('正文\n');

  await press('通知');
  await shows('确认发布通知');
  await press('图文');
  await shows('恢复草稿');
  await press('恢复草稿');
  await waitFor(() => expect(bodyText()).toBe('正文\n'));
});

test('another community’s draft isn’t restored here, and is replaced only after a yes', async () => {
  const { world, show } = await start();
  await press('保存草稿');
  await shows('草稿已保存在本机，未提交服务器。');
  const { hiking } = world.communities;
  hiking.members.unshift({
    accountId: world.accounts.lin.id,
    role: 'member',
    capabilities: ['content.publish'],
  });
  await show(hiking.id);
  expect(screen.getAllByText('未授权')).toHaveLength(2);
  await shows('恢复草稿');
  await press('恢复草稿');
  await shows('本机草稿属于其他社群，请先切换到原社群再恢复；当前输入未改变。');

  type(BODY, '山里');
  await press('保存草稿');
  await answer('取消');
  expect(screen.queryByText('草稿已保存在本机，未提交服务器。')).toBeNull();
  await press('保存草稿');
  await answer('确认覆盖');
  await shows('草稿已保存在本机，未提交服务器。');

  type(BODY, '山里的第二天');
  await press('保存草稿');
  await answer('取消');
  expect(screen.queryByText('草稿已保存在本机，未提交服务器。')).toBeNull();
});
