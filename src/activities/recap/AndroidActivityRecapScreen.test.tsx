import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { mediaPlayers } from '../../platform/mediaPlayer.node';
import { AndroidActivityRecapScreen } from './AndroidActivityRecapScreen';

async function open(activityId?: string) {
  const sandbox = connectSandbox();
  const { accounts, activities, recaps } = sandbox.world;
  const recap = recaps.of(activities.titled('净山行动').id)!;
  recap.body = '一\n二\n\n三\n\n\n四';
  const member = { accountId: accounts.lin.id, token: await sandbox.signIn() };
  render(
    <AndroidActivityRecapScreen {...member} activityId={activityId ?? recap.activityId} onBack={vi.fn()} />,
  );
  return { ...sandbox, recap };
}

test('a video waits to be opened, and leaving the app ends it and folds it', async () => {
  const { recap } = await open();
  await screen.findByText('一 二');
  screen.getByText('四');
  expect(mediaPlayers).toEqual([]);
  await press('查看回顾视频');
  const player = mediaPlayers[0]!;
  expect(player.state).toMatchObject({ source: { uri: recap.media[1]!.url }, isPlaying: false });
  player.play();

  act(() => setAppState('background'));
  screen.getByText('返回前台后重新加载活动回顾。');
  expect([player.state.isPlaying, mediaPlayers, screen.queryByText(recap.title)]).toEqual([false, [], null]);
  act(() => setAppState('active'));
  await screen.findByText('查看回顾视频');
});

test('a video that fails leaves the rest of the recap', async () => {
  const { recap } = await open();
  await screen.findByText(recap.title);
  await press('查看回顾视频');
  act(() => mediaPlayers[0]!.reportStatus('error'));
  screen.getByText('回顾视频暂时无法播放，请刷新回顾重试。');
  screen.getByText(recap.title);
});

test.each([
  [{ refuse: 404 }, '活动回顾尚未发布，或活动暂不可查看。'],
  [{ refuse: 403 }, '未获得授权，请联系管理员或社群主'],
  [{ lost: 'before' }, '网络连接不稳定，请检查网络后重试'],
  [{ change: 'status', to: 'draft' }, '活动回顾暂时无法加载，请重试。'],
] as const)('after %o only "%s" shows', async (fault, sentence) => {
  const { faults, recap } = await open();
  await screen.findByText(recap.title);
  faults.once('GET /activities/{id}/recap', fault);
  await press('刷新活动回顾');
  await screen.findByText(sentence);
  expect(screen.queryByText(recap.title)).toBeNull();
});

test('nothing is asked about a malformed id', async () => {
  const { sent } = await open('any');
  screen.getByText('活动资料暂不完整，请返回重新打开。');
  expect(sent('GET /activities/{id}/recap')).toEqual([]);
});
