import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { accessContextPath } from '../../core/session/memberAccess';
import { isEnabled, leaveAndReturn, press, type } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { setAppState } from '../../platform/appLifecycle.node';
import { willPickFiles } from '../../platform/documentPicker.node';
import { files } from '../../platform/files';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { AndroidPaidPostEditor } from './AndroidPaidPostEditor';
import { type PaidPostAuthor, useAndroidPaidPostAuthor } from './useAndroidPaidPostAuthor';

const CAPABILITIES = 'GET /posts/paid-capabilities';
const UPLOAD = '选择私有附件并上传';

let author: PaidPostAuthor;

async function showEditor(who: 'lin' | 'zhou' = 'lin') {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const token = await sandbox.signIn(account);
  const communityId = sandbox.world.communities.reading.id;
  const access = (await apiRequest(accessContextPath(communityId), {}, token)) as AccessContext;
  function Form() {
    author = useAndroidPaidPostAuthor({ active: true, accountId: account.id, communityId, token, access });
    return <AndroidPaidPostEditor value={author} />;
  }
  render(<Form />);
  return { ...sandbox, access };
}

const toggle = () => press(screen.getByRole('checkbox', { name: '设置为付费图文' }));

test('the paid part is checked when it is prepared, and the server is asked again', async () => {
  const { access, sent, faults } = await showEditor();
  expect(await author.prepare(access)).toBeUndefined();
  expect(sent(CAPABILITIES)).toEqual([]);
  await toggle();
  await screen.findByText(/^保存或发布前会再次检查资格/);
  expect(author.blocked).toBe(false);
  expect(author.preview('开头')).toBe(
    '免费预览\n开头\n\n以下为付费解锁内容 · 价格尚未填写完整\n尚未填写付费正文',
  );
  await expect(author.prepare(access)).rejects.toThrow('最多两位小数');
  type('0.01–1000 元', '6.5');
  await expect(author.prepare(access)).rejects.toThrow('请填写付费正文');
  type('填写付费解锁后的正文', ' 全文 ');
  expect(await author.prepare(access)).toEqual({ body: '全文', priceMinor: 650 });
  faults.once(CAPABILITIES, { change: 'publishingEnabled', to: false });
  await expect(author.prepare(access)).rejects.toThrow('当前社群暂未开放付费图文发布');
});

test.each([
  ['privateAttachmentsEnabled', false, /^保存或发布前/, false],
  ['publishingEnabled', false, /^当前社群暂未开放付费图文发布/, true],
  ['publishingEnabled', 1, '付费发布信息暂不完整，请重新检查', true],
])('with %s = %j no file can be uploaded until it is checked again', async (change, to, notice, blocked) => {
  const { faults } = await showEditor();
  faults.once(CAPABILITIES, { change, to });
  await toggle();
  await screen.findByText(notice);
  expect([isEnabled(UPLOAD), author.blocked]).toEqual([false, blocked]);
  await press('重新检查付费发布');
  await waitFor(() => expect(isEnabled(UPLOAD)).toBe(true));
});

test('a paid draft of a member without the right blocks and asks nothing', async () => {
  const { access, sent } = await showEditor('zhou');
  await act(async () => author.restore({ body: '全文', priceMinor: 1 }));
  screen.getByText('付费图文由获得授权的社群主或内容管理员发布。');
  expect(author.blocked).toBe(true);
  await expect(author.prepare(access)).rejects.toThrow('未获得授权');
  expect(sent(CAPABILITIES)).toEqual([]);
});

test('the picker may leave the app, the member may not; the file is then confirmed, and removed after a yes', async () => {
  const { faults, sent } = await showEditor();
  await toggle();
  const answer = faults.hold('POST /attachments/{id}/complete');
  willPickFiles([{ name: '讲义.pdf', content: '%PDF' }], { leavesApp: true });
  await press(UPLOAD);
  await waitFor(() => expect(sent('POST /attachments/{id}/complete')).toHaveLength(1));
  screen.getByText('正在处理原附件 · 100%');
  await act(async () => setAppState('background'));
  answer();
  await screen.findByText('讲义.pdf · 等待确认');
  expect(author.blocked).toBe(true);

  act(() => setAppState('active'));
  await press('确认原附件 讲义.pdf');
  await press(await screen.findByText('移除 讲义.pdf'));
  await act(async () => pressDialogButton('取消'));
  expect(author.blocked).toBe(false);
  expect(sent('PUT')).toHaveLength(1);
  await press('移除 讲义.pdf');
  await act(async () => pressDialogButton('确认移除'));
  await waitFor(() => expect(author.uploads.entries).toEqual([]));
});

test('a file that was still being checked when the member left is asked for again', async () => {
  await showEditor();
  await toggle();
  await waitFor(() => expect(isEnabled(UPLOAD)).toBe(true));
  const { info } = files;
  vi.spyOn(files, 'info').mockImplementationOnce(async (...given) => {
    await leaveAndReturn();
    return info(...given);
  });
  willPickFiles([{ name: '讲义.pdf', content: '%PDF' }]);
  await press(UPLOAD);
  await screen.findByText('附件上传已中断，请重新选择');
  expect(author.blocked).toBe(true);
});

test.each(['fails', 'is cut off'])(
  'an upload that %s without an entry holds the post back until it is tried again',
  async (how) => {
    const { faults, sent } = await showEditor();
    await toggle();
    await waitFor(() => expect(author.blocked).toBe(false));
    if (how === 'fails') faults.once(CAPABILITIES, { refuse: 500 });
    else faults.hold(CAPABILITIES);
    willPickFiles([{ name: '讲义.pdf', content: '%PDF' }]);
    await press(UPLOAD);
    await waitFor(() => expect(sent(CAPABILITIES)).toHaveLength(2));
    await leaveAndReturn();
    await waitFor(() => expect(author.uploads.busy).toBe(false));
    await leaveAndReturn();
    expect([author.blocked, author.uploads.entries]).toEqual([true, []]);

    willPickFiles([{ name: '讲义.pdf', content: '%PDF' }]);
    await press(UPLOAD);
    await screen.findByText('讲义.pdf · 可用于发布');
    expect(author.blocked).toBe(false);
  },
);
