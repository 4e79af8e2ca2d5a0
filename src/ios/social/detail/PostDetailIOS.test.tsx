import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press, type } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { connectSandbox } from '../../../core/testing/sandbox';
import { PostDetailIOS } from './PostDetailIOS';

async function openPost(title = '三十五岁，转行去做了木工，又回来了', onBlocked?: () => boolean) {
  const sandbox = connectSandbox();
  const post = sandbox.world.posts.titled(title);
  for (const { by } of [post.likes, post.saves]) by.delete(sandbox.world.accounts.lin.id);
  const navigate = vi.fn();
  const token = await sandbox.signIn();
  const view = render(<PostDetailIOS {...{ token, navigate, onBlocked }} postId={post.id} access={null} />);
  await screen.findByText('屏蔽该作者');
  return { ...sandbox, ...view, post, navigate };
}

test('saving and featuring show what the server then says', async () => {
  const { post, sent } = await openPost('整理了读书会两年来读过的二十三本书');
  await press('收藏');
  await press('取消收藏');
  await screen.findByText('已取消收藏');
  await press('设为精华（管理）');
  await press('取消精华（管理）');
  await screen.findByText('已取消精华');
  expect(post.featured).toBe(false);
  expect(sent('GET /posts/{id}/comments/page')).toEqual([]);
});

test.each([
  ['写下你的评论…', '发表评论', 'POST /posts/{id}/comments', '评论已提交'],
  ['说明举报原因和证据', '提交举报', 'POST /reports', '举报已提交，平台会及时处理'],
])(
  '%s: the draft outlives a failure, two presses send it once, and a next one goes too',
  async (field, send, route, done) => {
    const { faults, sent } = await openPost();
    type(field, '  ');
    expect(isEnabled(send)).toBe(false);
    type(field, ' 说得对 ');
    faults.once(route, { lost: 'before' });
    await press(send);
    await screen.findByText('操作结果还没确认，请刷新查看原记录，先不要重复提交');

    const answer = faults.hold(route);
    await press(send);
    await press(send);
    type(field, '还有一句');
    const answerNext = faults.hold(route);
    await press(send);
    answer();
    await screen.findByText(done);
    screen.getByDisplayValue('还有一句');
    answerNext();
    await waitFor(() => expect(isEnabled(send)).toBe(false));
    const bodies = sent(route).map(({ body }) => JSON.stringify(body));
    expect(bodies).toHaveLength(3);
    expect(bodies[1]).toContain('"说得对"');
    expect(bodies[2]).toContain('"还有一句"');
  },
);

test.each([
  ['leads to the plaza', true, false, [['plaza']]],
  ['stays when the host says so', false, false, []],
  ['leads nowhere once the reader has left', true, true, []],
])('a block %s', async (_, mayLeave, hasLeft, visits) => {
  const { faults, sent, navigate, unmount } = await openPost(undefined, () => mayLeave);
  const answer = faults.hold('POST /users/{id}/block');
  await press('屏蔽该作者');
  pressDialogButton('确认屏蔽');
  await waitFor(() => expect(sent('POST /users/{id}/block')).toHaveLength(1));
  if (hasLeft) unmount();
  answer();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(navigate.mock.calls).toEqual(visits);
});
