import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { drawLowRows } from '../../core/testing/lowRows';
import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { pressFarBelow } from '../../ui/testing/pressFarBelow';
import { AndroidCommunityRankingsScreen } from './AndroidCommunityRankingsScreen';
import { IOSCommunityRankingsScreen } from './IOSCommunityRankingsScreen';

drawLowRows();

async function openRankings(Screen = AndroidCommunityRankingsScreen) {
  const sandbox = connectSandbox();
  const { hiking } = sandbox.world.communities;
  const token = await sandbox.signIn();
  const access = { communities: [{ communityId: hiking.id }] } as unknown as AccessContext;
  const navigate = vi.fn();
  const onSelectCommunity = vi.fn(async () => true);
  const props = { token, access, navigate, onSelectCommunity };
  return { ...sandbox, navigate, onSelectCommunity, show: () => render(<Screen {...props} />) };
}

test('an own community is entered as the current one, any other as it is', async () => {
  const { world, faults, navigate, onSelectCommunity, show } = await openRankings();
  const { running, hiking } = world.communities;
  faults.once('GET /communities/rankings', { change: 'items.1.community.memberCount', to: undefined });
  show();
  await screen.findByText('近 30 天 · 共 14 个社群');
  screen.getByText('48232 位成员 · 26800 有效活跃分');
  screen.getByText(/^\d+ 有效活跃分$/);
  await press('查看社群 · 晨跑打卡群');
  await press('查看社群 · 山野徒步社');
  expect(onSelectCommunity.mock.calls).toEqual([[hiking.id]]);
  expect(navigate.mock.calls).toEqual([
    ['community', running.id],
    ['community', hiking.id],
  ]);

  onSelectCommunity.mockResolvedValue(false);
  expect(await pressFarBelow('查看社群 · 山野徒步社', '社群切换失败，请重试')).toBe(0);
  expect(navigate).toHaveBeenCalledTimes(2);
});

test.each([AndroidCommunityRankingsScreen, IOSCommunityRankingsScreen])(
  'without enough data there is no ranking, only its method and the way back',
  async (Screen) => {
    const { faults, navigate, show } = await openRankings(Screen);
    // Two pages: the end of such a short one is reached at once.
    for (const _ of [1, 2]) faults.once('GET /communities/rankings', { change: 'coldStart', to: true });
    show();
    await screen.findByText('暂无符合条件的社群，暂不生成排名');
    await screen.findByText(/。 仅展示公开汇总指标，不展示社群私域金额。$/);
    expect(screen.queryByText(/^查看社群/)).toBeNull();
    await press('返回社群');
    expect(navigate).toHaveBeenCalledWith('communities');
  },
);
