import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { openDialog } from '../../platform/dialogs';
import { willPickFiles } from '../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { openPaidAttachmentUploads } from '../attachments/openPaidAttachmentUploads';
import { AndroidExistingPostEditor, type AndroidExistingPostEditorProps } from './AndroidExistingPostEditor';

type Props = Partial<AndroidExistingPostEditorProps>;

async function showEditor(props: Props = {}) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const post = sandbox.world.unpublishedPosts.find(({ paid }) => paid)!;
  const token = await sandbox.signIn();
  const editor = (more?: Props) => (
    <AndroidExistingPostEditor token={token} postId={post.id} navigate={vi.fn()} {...props} {...more} />
  );
  const { rerender } = render(editor());
  await screen.findByText(/^(保存修改|重新读取内容)$/);
  return { ...sandbox, post, token, change: (more: Props) => rerender(editor(more)) };
}

const titleField = () => screen.getByPlaceholderText<HTMLInputElement>('内容标题');

test('bad input stays, the preview shows the form, and only what was saved can be published', async () => {
  const { post } = await showEditor();
  expect([isEnabled('保存修改'), isEnabled('发布已保存草稿')]).toEqual([false, true]);
  type('内容标题', '');
  type('0.01–1000', '1001');
  await press('保存修改');
  await screen.findByText('价格须为0.01至1000元，最多两位小数');
  expect([titleField().value, isEnabled('发布已保存草稿')]).toEqual(['', false]);

  type('0.01–1000', '9');
  await press(screen.getByRole('checkbox', { name: '免费预览附件 读书会现场.png' }));
  await press('预览');
  screen.getByText('未填写标题');
  screen.getByText(/付费正文 · ¥9 .*不下载私有文件）$/);
  await press('返回编辑');
  await press('保存修改');
  await screen.findByText('已确认修改保存成功，尚未自动发布。');
  expect(post).toMatchObject({ title: '', attachments: [], paid: { priceMinor: 900 }, status: 'draft' });

  await press('发布已保存草稿');
  await answer('确认发布');
  await screen.findByText('已确认原内容发布成功。');
  screen.getByText(/^当前仅可修改标题/);
});

test('a pending save locks the form on its input until it is checked', async () => {
  const { faults, post } = await showEditor();
  faults.once('PATCH /posts/{id}', { refuse: 409 });
  type('内容标题', '新');
  await press('保存修改');
  await screen.findByText(/^上次操作结果尚未确认/);
  expect(titleField()).toMatchObject({ value: '新', readOnly: true });
  post.title = '新';
  await press('核对上次操作');
  await screen.findByText('已确认修改保存成功，尚未自动发布。');
});

test('a private file that left with a pending save is offered to no other post', async () => {
  const { faults, post, token } = await showEditor();
  await press(screen.getByRole('checkbox', { name: '添加本机就绪私有附件' }));
  willPickFiles([{ name: '书单.txt', content: '二十三本' }]);
  await press('选择私有附件并上传');
  await screen.findByText('书单.txt · 可用于发布');
  faults.once('PATCH /posts/{id}', { refuse: 409 });
  await press('保存修改');
  await screen.findByText(/^上次操作结果尚未确认/);
  const owner = { accountId: post.authorId, communityId: post.communityId, token, isCurrent: () => true };
  expect(await openPaidAttachmentUploads(owner).prepareIds()).toEqual([]);
});

test('inside a list, leaving asks first, and nothing acts while the list is read again', async () => {
  const onBack = vi.fn();
  const { change } = await showEditor({ onBack });
  type('内容标题', '新');
  await press('返回内容记录');
  change({ suspended: true });
  await answer('放弃并离开');
  await press('返回内容记录');
  await press('重新加载内容');
  expect([openDialog(), titleField().readOnly, onBack.mock.calls]).toEqual([null, true, []]);

  change({ suspended: false });
  await press('返回内容记录');
  await answer('放弃并离开');
  expect(onBack).toHaveBeenCalledOnce();
});

test.each([{ postId: '' }, { expectedScope: { accountId: 'a', communityId: 'b' } }])(
  'with %j nothing of a post shows',
  async (props) => {
    await showEditor(props);
    expect([isEnabled('重新读取内容'), screen.queryByPlaceholderText('内容标题')]).toEqual([true, null]);
  },
);
