import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { fill, isEnabled, press } from '../../../core/testing/hands';
import { IOSRouteContext } from '../../../ui/ios/routeContext';
import { signedInAuthor } from '../../testing/signedInAuthor';
import { PostEditIOS } from './PostEditIOS';

async function editingPaidDraft() {
  const author = await signedInAuthor();
  const post = author.world.unpublishedPosts.find(({ paid }) => paid)!;
  const route = { native: true, focused: true, setTitle: vi.fn(), setUnsaved: vi.fn() };
  const navigate = vi.fn();
  const editor = (inputs = author.inputs) => (
    <IOSRouteContext.Provider value={route}>
      <PostEditIOS {...inputs} postId={post.id} navigate={navigate} />
    </IOSRouteContext.Provider>
  );
  const { rerender } = render(editor());
  await screen.findByText('继续编辑草稿');
  return {
    ...author,
    ...route,
    post,
    navigate,
    show: (inputs: typeof author.inputs) => rerender(editor(inputs)),
  };
}

test('a paid draft is unchanged until something is typed, outlives a conflict and is published', async () => {
  const { setUnsaved, faults, navigate, post, world } = await editingPaidDraft();
  expect(setUnsaved).not.toHaveBeenCalledWith(true);
  fill('标题', '改过的标题');
  expect(setUnsaved).toHaveBeenLastCalledWith(true);
  fill('免费预览', '  ');
  expect(isEnabled('保存并发布')).toBe(false);
  fill('免费预览', ' 先看这一段 ');
  expect(setUnsaved).toHaveBeenLastCalledWith(true);
  faults.once('PATCH /posts/{id}', { refuse: 409 });
  await press('保存并发布');
  await screen.findByText('内容或状态已变化，请刷新查看，先不要重复提交');
  await press('保存并发布');
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('postDetail', post.id));
  expect(world.posts.all.find(({ id }) => id === post.id)?.body).toBe('先看这一段');
});

test('what was changed or published meanwhile is not undone or published again, and another account may not edit', async () => {
  const { faults, sent, inputs, show, post } = await editingPaidDraft();
  post.body = '管理员改过的正文';
  faults.once('PATCH /posts/{id}', { change: 'status', to: 'published' });
  await press('保存并发布');
  await screen.findByText('内容已保存');
  expect(post.body).toBe('管理员改过的正文');
  post.title = '管理员改过的标题';
  fill('免费预览', '先看这一段');
  await press('保存修改');
  await screen.findByDisplayValue('管理员改过的标题');
  expect(sent('PATCH /posts/{id}').at(-1)?.body).toEqual({ title: post.title, body: post.body });
  expect(sent('POST /posts/{id}/publish')).toEqual([]);
  show({ ...inputs, access: { ...inputs.access, userId: 'another' } });
  await screen.findByText('当前账号不能编辑这篇图文，请确认账号或联系社群管理员');
});
