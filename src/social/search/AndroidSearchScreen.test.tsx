import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidSearchScreen } from './AndroidSearchScreen';

async function openSearch() {
  const sandbox = connectSandbox();
  const navigate = vi.fn();
  const accountId = sandbox.world.accounts.lin.id;
  const token = await sandbox.signIn();
  render(<AndroidSearchScreen accountId={accountId} token={token} access={null} navigate={navigate} />);
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText('搜索关键词'), { target: { value } });
  return { ...sandbox, navigate, type };
}

test('each kind of result opens its own page', async () => {
  const { navigate, type } = await openSearch();
  type('读书');
  await press('搜索');
  for (const kind of ['图文', '活动', '课程', '社群', '用户']) {
    await press(screen.getByLabelText(`搜索${kind}`));
    await press((await screen.findAllByTestId('search-result'))[0]!);
  }
  const screens = navigate.mock.calls.map(([name]) => name);
  expect(screens).toEqual(['postDetail', 'activities', 'courseDetail', 'community', 'author']);
});

test('a search that is too short or fails says so, and an emptied field ends it', async () => {
  const { type, faults, log } = await openSearch();
  type(' 书 ');
  await press('搜索');
  screen.getByText('请输入 2 至 80 字关键词');
  expect(log).toEqual([]);

  faults.once('GET /search', { change: 'items.0.id', to: '7' });
  type('读书');
  await press('搜索');
  await screen.findByText('暂时无法打开这项内容，请返回后重试');
  expect(screen.queryAllByTestId('search-result')).toEqual([]);
  await press('重新搜索');
  await screen.findAllByTestId('search-result');

  type(' ');
  screen.getByText('输入关键词后搜索');
  expect(screen.queryAllByTestId('search-result')).toEqual([]);
});
