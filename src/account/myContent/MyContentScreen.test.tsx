import { render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, pullDown } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { MyContentScreen } from './MyContentScreen';

drawLowRows();

test('a tab narrows the loaded posts, and one that is not published can only be edited', async () => {
  const { signIn, world } = connectSandbox();
  world.posts.all.length = 0;
  const navigate = vi.fn();
  render(<MyContentScreen token={await signIn()} navigate={navigate} />);
  await screen.findAllByText('城南读书会');
  await press(screen.getByRole('tab', { name: '草稿' }));
  screen.getByText('共 6 条 · 当前加载 6 条 · 当前显示 4 条 · 每批 10 条');
  expect(screen.queryByText('查看')).toBeNull();

  const { id } = world.unpublishedPosts.find(({ title }) => title === '')!;
  const card = within(screen.getByTestId(`own-post-${id}`));
  card.getByText('未命名内容');
  await press(card.getByText('继续编辑'));
  expect(navigate.mock.calls).toEqual([['postEdit', id]]);
});

test('the posts show though the names of their communities cannot be read', async () => {
  const { signIn, world, faults } = connectSandbox();
  faults.once('GET /me/communities/page', { refuse: 403 });
  render(<MyContentScreen token={await signIn(world.accounts.chen)} navigate={vi.fn()} />);
  await screen.findByText('进山带哪本书');
  await screen.findByText(/权限|授权|不能/);
  expect([screen.getAllByText('历史社群').length, screen.getAllByText('查看').length]).toEqual([4, 4]);
});

test('after a pull a new post stands at the top', async () => {
  const { signIn, world } = connectSandbox();
  render(<MyContentScreen token={await signIn()} navigate={vi.fn()} />);
  await screen.findByText(/^共 11 条/);
  const [post] = world.unpublishedPosts;
  world.unpublishedPosts.push({ ...post!, id: 'new', createdAt: world.timestamp() });
  await pullDown();
  await screen.findByText(/^共 12 条/);
  expect(screen.getAllByTestId(/^own-post-/)[0]!.dataset.testid).toBe('own-post-new');
});
