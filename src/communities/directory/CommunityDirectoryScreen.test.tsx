import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { apiRequest } from '../../core/api';
import { press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { ReturnSceneContext } from '../../navigation/returnScene';
import { pressFarBelow } from '../../ui/testing/pressFarBelow';
import { CommunityDirectoryScreen } from './CommunityDirectoryScreen';

drawLowRows();

const ACCESS = 'GET /account/access-context';

/** A revision above 0 is a return to the page; the fault strikes when it then asks for the access. */
async function openDirectory(revision = 0, fault?: Fault, others = 0) {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  for (let i = 1; i <= others; i++) {
    communities.all.push({ ...communities.film, id: `other ${i}`, name: `远方${i}` });
  }
  const token = await sandbox.signIn();
  const query = `?communityId=${communities.reading.id}`;
  const access = (await apiRequest(`/account/access-context${query}`, {}, token)) as AccessContext;
  if (fault) sandbox.faults.once(ACCESS, fault);
  const navigate = vi.fn();
  const onSelectCommunity = vi.fn(async () => true);
  const pageAt = (times: number) => (
    <ReturnSceneContext.Provider value={{ visible: true, revision: times }}>
      <CommunityDirectoryScreen
        accountId={accounts.lin.id}
        token={token}
        access={access}
        navigate={navigate}
        onSelectCommunity={onSelectCommunity}
        onRefreshAccess={async () => null}
        showBack
      />
    </ReturnSceneContext.Provider>
  );
  const { rerender } = render(pageAt(revision));
  return { ...sandbox, navigate, onSelectCommunity, comeBack: () => rerender(pageAt(revision + 1)) };
}

/** In the list of all communities, below the own ones. */
const openCard = (name: string) => press(screen.getAllByText(name).at(-1)!);
const searchField = () => screen.findByPlaceholderText('输入社群名称、介绍或社群 ID');
const search = async (text: string) => fireEvent.change(await searchField(), { target: { value: text } });

test('the filter narrows what there is to find, and never the own communities', async () => {
  await openDirectory();
  await screen.findByText('胶片冲洗间');
  screen.getByText('共 4 个 · 当前显示 4 个 · 每批 10 个');
  expect(screen.getAllByText('山野徒步社')).toHaveLength(2);
  await search('胶片');
  await screen.findByText('共 15 个 · 当前显示 1 个 · 每批 10 个');
  expect(await screen.findAllByText('山野徒步社')).toHaveLength(1);
  await search('没有的');
  await screen.findByText('没有找到相关社群');
});

test('the filter finds a community however far down the list it is', async () => {
  await openDirectory(0, undefined, 40);
  await search('远方40');
  await screen.findByText('远方40');
});

test('an own community opens as the current one, any other as it is', async () => {
  const { world, navigate, onSelectCommunity } = await openDirectory();
  const { hiking, film } = world.communities;
  await screen.findByText(film.name);
  await openCard(film.name);
  expect(onSelectCommunity).not.toHaveBeenCalled();
  await openCard(hiking.name);
  expect(onSelectCommunity.mock.calls).toEqual([[hiking.id]]);
  expect(navigate.mock.calls).toEqual([
    ['community', film.id],
    ['community', hiking.id],
  ]);

  onSelectCommunity.mockResolvedValue(false);
  expect(await pressFarBelow(hiking.name, '服务端未确认该社群成员身份，请刷新后重试')).toBe(0);
  expect(navigate).toHaveBeenCalledTimes(2);
});

test('who types while a community opens stays', async () => {
  const { navigate, onSelectCommunity } = await openDirectory();
  await screen.findByText('胶片冲洗间');
  let select = (_: boolean) => {};
  onSelectCommunity.mockReturnValue(new Promise((resolve) => (select = resolve)));
  await openCard('山野徒步社');
  await search('茶');
  await act(async () => select(true));
  expect(navigate).not.toHaveBeenCalled();
});

test.each<[string, Fault]>([
  ['has other rights', { change: 'currentCommunity.capabilities', to: ['content.publish'] }],
  ['has another role', { change: 'currentCommunity.membershipRole', to: 'member' }],
  ['is someone else', { change: 'userId', to: 'other' }],
  ["can't be asked about", { refuse: 503 }],
])('a member who comes back and %s finds the page closed', async (_, fault) => {
  const { log } = await openDirectory(2, fault);
  screen.getByText('正在重新核对社群权限…');
  await screen.findByText('请重新核对社群权限，或返回当前社群后重新进入。');
  expect(log.at(-1)?.route).toBe(ACCESS);
  await press('重新核对社群权限');
  await searchField();
});

test('without a connection, who comes back finds no button for more that does nothing', async () => {
  const { faults, comeBack } = await openDirectory();
  const PAGE = 'GET /communities/page';
  faults.once(PAGE, { late: 0 });
  for (let times = 0; times < 2; times++) faults.once(PAGE, { refuse: 503 });
  await screen.findByText('重新加载');
  for (let times = 0; times < 4; times++) faults.once(ACCESS, { refuse: 503 });
  comeBack();
  await screen.findByText('重新核对社群权限');
  expect(screen.queryByText('重新加载')).toBeNull();
});
