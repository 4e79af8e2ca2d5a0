import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidAuthorScreen } from './AndroidAuthorScreen';

async function openAuthor(nickname: string, id?: string) {
  const sandbox = connectSandbox();
  const { accounts } = sandbox.world;
  const author = accounts.all.find((account) => account.nickname === nickname)!;
  const token = await sandbox.signIn();
  const navigate = vi.fn();
  const open = () =>
    render(
      <AndroidAuthorScreen
        accountId={accounts.lin.id}
        token={token}
        authorId={id ?? author.id}
        navigate={navigate}
      />,
    );
  return { ...sandbox, author, navigate, open };
}

test('each kind of work opens its own page', async () => {
  const { open, navigate } = await openAuthor('沈砚秋');
  open();
  await screen.findByText('沈砚秋');
  for (const kind of ['图文', '活动', '课程']) {
    await press(kind);
    await press((await screen.findAllByText(new RegExp(`^${kind} · `)))[0]!);
  }
  const screens = navigate.mock.calls.map(([name]) => name);
  expect(screens).toEqual(['postDetail', 'activityDetail', 'courseDetail']);
});

test('a profile that can’t be read leaves the works alone, and is asked for again', async () => {
  const { open, faults } = await openAuthor('大雁南飞');
  faults.once('GET /search/people/{id}', { change: 'nickname', to: ' ' });
  open();
  await screen.findByText('作者资料与请求不匹配');
  await screen.findAllByTestId('author-work');
  await press('重新读取作者资料');
  await screen.findByText('这位同行者还没有填写个人简介。');
  expect(screen.queryByText('作者资料与请求不匹配')).toBeNull();
  await press('课程');
  await screen.findByText('暂无可公开查看的课程');
});

test('an address that names nobody asks the server nothing', async () => {
  const { open, log, navigate } = await openAuthor('沈砚秋', 'someone');
  open();
  screen.getByText('暂时无法打开作者资料，请返回后重试');
  await press('返回');
  expect(navigate).toHaveBeenCalledWith('plaza');
  expect(log).toEqual([]);
});
