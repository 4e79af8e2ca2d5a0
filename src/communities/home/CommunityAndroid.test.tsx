import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import type { Community } from '../../../sandbox/world/communities';
import { drawLowRows } from '../../core/testing/lowRows';
import { leaveAndReturn, press, pullDown } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { blockedAuthors } from '../../social/blockedAuthors';
import { CommunityAndroid, type CommunityHomeProps } from './CommunityAndroid';

drawLowRows();

type Sandbox = ReturnType<typeof connectSandbox>;

async function openHome(
  choose: (communities: Sandbox['world']['communities']) => Community,
  { fault, ...props }: Partial<CommunityHomeProps> & { fault?: [route: string, fault: Fault] } = {},
) {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const community = choose(communities);
  const token = await sandbox.signIn();
  if (fault) sandbox.faults.once(...fault);
  const navigate = vi.fn();
  const onSelectCommunity = vi.fn(async () => true);
  render(
    <CommunityAndroid
      accountId={accounts.lin.id}
      token={token}
      access={null}
      communityId={community.id}
      navigate={navigate}
      onSelectCommunity={onSelectCommunity}
      {...props}
    />,
  );
  return { ...sandbox, community, navigate, onSelectCommunity };
}

test('a member finds posts by column, activities and courses, and opens them', async () => {
  const { world, navigate, sent } = await openHome(({ reading }) => reading);
  await screen.findByText('共 30 条内容');
  await press('旧书店要关了');
  await press('书单');
  expect(screen.queryByText('旧书店要关了')).toBeNull();
  screen.getByText('共 30 条内容');
  await press('活动');
  await press('旧书交换日');
  await press('课堂');
  const [course] = world.courses.of(world.communities.reading.id);
  await press(course!.title);
  expect(navigate.mock.calls).toEqual([
    ['postDetail', world.posts.titled('旧书店要关了').id],
    ['activities', world.activities.titled('旧书交换日').id],
    ['courseDetail', course!.id],
  ]);
  for (const route of ['GET /activities/page', 'GET /courses/page']) expect(sent(route)).toHaveLength(1);
});

test('a community whose number the server leaves out shows all the rest', async () => {
  const { community } = await openHome(({ film }) => film, {
    fault: ['GET /communities/{id}', { change: 'numericId', to: null }],
    renderMembership: () => null,
  });
  await screen.findByText(`${community.otherMembers + community.members.length} 位成员 · 免费版`);
});

test.each([
  ['a pull', pullDown],
  ['a look at another app', leaveAndReturn],
])('after %s a new post stands at the top', async (_, act) => {
  const { world } = await openHome(({ reading }) => reading);
  const post = world.posts.titled('旧书店要关了');
  await screen.findByText(post.title);
  world.posts.all.push({ ...post, id: 'new', title: '刚刚写好的', createdAt: world.timestamp() });
  await act();
  await screen.findByText('共 31 条内容');
  const texts = document.body.textContent;
  expect(texts.indexOf('刚刚写好的')).toBeGreaterThan(0);
  expect(texts.indexOf('刚刚写好的')).toBeLessThan(texts.indexOf(post.title));
});

test('the posts of an author whom the member blocks are gone at once', async () => {
  const { world } = await openHome(({ reading }) => reading);
  const post = world.posts.titled('旧书店要关了');
  await screen.findByText(post.title);
  act(() => blockedAuthors.emit(post.authorId));
  expect(screen.queryByText(post.title)).toBeNull();
  expect(screen.queryByText('共 30 条内容')).toBeNull();
});

test('nothing is asked of a community that the reader is not in', async () => {
  const renderMembership = vi.fn(() => null);
  const { log, community } = await openHome(({ film }) => film, { renderMembership });
  await screen.findByText('加入社群后可查看社群图文、活动和课堂内容。');
  screen.getByText(
    `社群 ID ${community.numericId} · ${community.otherMembers + community.members.length} 位成员 · 免费版`,
  );
  expect(renderMembership.mock.lastCall).toMatchObject([
    { id: community.id, currentUserRole: null },
    false,
    expect.any(Function),
  ]);
  expect(new Set(log.map(({ route }) => route))).toEqual(
    new Set(['GET /communities/{id}', 'GET /account/access-context']),
  );
});

test.each<[string, string, Fault]>([
  ['another community', 'GET /communities/{id}', { change: 'id', to: 'other' }],
  ['a community without a name', 'GET /communities/{id}', { change: 'name', to: null }],
  ['another account', 'GET /account/access-context', { change: 'userId', to: 'other' }],
  ['nothing', 'GET /account/access-context', { answer: 'null' }],
])('an answer about %s shows nothing until it is read again', async (_, route, fault) => {
  await openHome(({ reading }) => reading, { fault: [route, fault] });
  await screen.findByText('暂时无法加载，请稍后刷新重试');
  screen.getByText('社群详情');
  await press('重试读取社群');
  await screen.findByText('共 30 条内容');
});

test.each([
  ['joined', '已加入社群', 1],
  ['already_member', '你已经是社群成员', 1],
  ['application_required', '暂时无法确认操作结果，请刷新查看，先不要重复提交', 0],
  ['checkout_required', '暂时无法确认操作结果，请刷新查看，先不要重复提交', 0],
  [undefined, '暂时无法确认操作结果，请刷新查看，先不要重复提交', 0],
])('joining that ends with %s', async (outcome, sentence, selections) => {
  const join = 'POST /communities/{id}/join';
  const { onSelectCommunity, sent } = await openHome(({ film }) => film, {
    androidRootPage: true,
    fault: [join, { change: 'outcome', to: outcome }],
  });
  const button = await screen.findByText('免费加入');
  fireEvent.click(button);
  fireEvent.click(button);
  await screen.findByText(sentence);
  expect(sent(join)).toHaveLength(1);
  expect(onSelectCommunity).toHaveBeenCalledTimes(selections);
});

test('in acceptance mode a paid join asks for the agreement, and is never sent', async () => {
  const { community, sent } = await openHome(({ solo }) => solo, { acceptanceSandbox: true });
  await screen.findByText('模拟加入');
  await press('模拟加入');
  await screen.findByText('购买社群会员前，请先同意社群加入协议');
  await press(`我已阅读并同意《${community.name}社群加入协议》`);
  await press('模拟加入');
  await screen.findByText('暂时无法确认操作结果，请刷新查看，先不要重复提交');
  expect(sent('POST')).toEqual([]);
});

test('in acceptance mode no content is read', async () => {
  const { sent } = await openHome(({ reading }) => reading, { acceptanceSandbox: true });
  await screen.findByText('当前栏目暂无图文');
  expect(sent('GET /courses/page')).toEqual([]);
});
