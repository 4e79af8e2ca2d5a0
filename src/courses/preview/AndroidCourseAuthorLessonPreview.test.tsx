import { act, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../core/testing/hands';
import { setAppState } from '../../platform/appLifecycle.node';
import { captureKeys, setCaptureAnswer } from '../../platform/captureGuard.node';
import { mediaPlayers } from '../../platform/mediaPlayer.node';
import { webFrames } from '../../platform/webFrame.node';
import { runningCourse } from '../testing/runningCourse';
import { AndroidCourseAuthorLessonPreview } from './AndroidCourseAuthorLessonPreview';

const PREVIEW = 'GET /courses/{id}/lessons/{lessonId}/author-preview';
const UNPROTECTED = '无法启用系统版权保护，课程暂不能播放。请返回后重试。';
const UNPLAYABLE = '无法播放此课件，请重新获取预览或检查课件状态。';

afterEach(() => void vi.useRealTimers());

async function open(type: string, title?: string) {
  const scene = await runningCourse(title);
  const props = { ...scene.identity, baseline: await scene.loadSaved(), lessonId: scene.lessonOf(type).id };
  return { ...scene, show: () => render(<AndroidCourseAuthorLessonPreview {...props} onClose={vi.fn()} />) };
}

test('an article shows under protection, goes in the background and needs a new grant afterwards', async () => {
  const { show, lessonOf, sent } = await open('article');
  const opening = new RegExp(lessonOf('article').articleBody!.slice(0, 6));
  const { unmount } = show();
  await screen.findByText(opening);
  expect(captureKeys.size).toBe(1);
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await screen.findByText('已停止后台预览。返回后请重新获取预览授权。');
  expect([screen.queryByText(opening), sent(PREVIEW).length]).toEqual([null, 1]);
  await press('重新获取预览');
  await screen.findByText(opening);
  unmount();
  await expect.poll(() => captureKeys.size).toBe(0);
});

test('without protection no grant is asked for', async () => {
  const { show, sent } = await open('article');
  setCaptureAnswer(() => Promise.reject(new Error('refused')));
  show();
  await screen.findByText(UNPROTECTED);
  expect(sent(PREVIEW)).toEqual([]);
});

test('protection that comes after five seconds comes too late, and is given back', async () => {
  const { show } = await open('article');
  let agree = () => {};
  setCaptureAnswer(() => new Promise((resolve) => (agree = resolve)));
  vi.useFakeTimers();
  show();
  await act(() => vi.advanceTimersByTimeAsync(4999));
  screen.getByText('正在启用课程版权保护…');
  await act(() => vi.advanceTimersByTimeAsync(1));
  await act(async () => agree());
  expect([screen.getByRole('alert').textContent, captureKeys.size]).toEqual([UNPROTECTED, 0]);
});

test('a sound plays at the chosen speed, and its player goes when it fails', async () => {
  (await open('audio')).show();
  await press('播放预览');
  await press('1.5倍');
  const player = mediaPlayers.at(-1)!;
  act(() => player.seek(7.9));
  screen.getByText('预览位置：7 秒（不记录学习进度）');
  expect(player.state).toMatchObject({ isPlaying: true, rate: 1.5 });
  act(() => player.reportStatus('error'));
  await screen.findByText(UNPLAYABLE);
  await expect.poll(() => mediaPlayers).not.toContain(player);
  expect(player.state).toMatchObject({ isPlaying: false, source: null });
});

test('a grant is dropped when it expires, also further ahead than one timer reaches', async () => {
  const { show, faults, world } = await open('audio');
  const DAY_MS = 86_400_000;
  faults.once(PREVIEW, { change: 'source.expiresAt', to: new Date(world.now() + 30 * DAY_MS).toISOString() });
  vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 5 });
  show();
  await screen.findByText('播放预览');
  await act(() => vi.advanceTimersByTimeAsync(29 * DAY_MS));
  vi.setSystemTime(Date.now() - DAY_MS); // somebody puts the clock back
  screen.getByText('播放预览');
  await act(() => vi.advanceTimersByTimeAsync(DAY_MS));
  screen.getByText('预览授权已到期，请重新获取。');
  expect(screen.queryByText('播放预览')).toBeNull();
});

test('a file that is no picture is not opened', async () => {
  const { show, faults } = await open('file', '写读书笔记：从抄一句话到写一页纸');
  faults.once(PREVIEW, { change: 'source.mimeType', to: 'application/pdf' });
  show();
  await screen.findByText('当前文件格式暂不支持应用内预览；未下载，也未打开外部链接。');
});

async function cloudPage() {
  await screen.findByText('正在准备视频…');
  const { props, scripts } = webFrames.at(-1)!;
  const nonce = /"nonce":"(\w+)"/.exec(props.html)![1];
  // The page has the phone's clock, which is hours fast here.
  expect(Date.parse(/"expiresAt":"([^"]+)"/.exec(props.html)![1]!)).toBeGreaterThan(Date.now());
  const say = (event: object, url = props.baseUrl) =>
    act(() =>
      props.onMessage({
        data: JSON.stringify({ channel: 'ztv-native-private-player', nonce, ...event }),
        url,
      }),
    );
  return { say, props, commands: () => scripts.map((script) => /"type":"(\w+)"/.exec(script)?.[1]) };
}

test('a cloud video takes commands once ready, and the page of a dropped grant is not heard', async () => {
  (await open('video')).show();
  const first = await cloudPage();
  expect([isEnabled('播放预览'), first.props.allowNavigation('https://other.example/')]).toEqual([
    false,
    false,
  ]);
  first.say({ type: 'ready' });
  await press('播放预览');
  first.say({ type: 'playing' });
  screen.getByText('暂停预览');
  first.say({ type: 'error', code: 'command-failed' });
  screen.getByText('播放预览');
  first.say({ type: 'credential-expired' });
  screen.getByText('预览授权需要更新，请重新获取。');
  expect(first.commands()).toEqual(['play', 'destroy']);

  await press('重新获取预览');
  await cloudPage();
  first.say({ type: 'ready' });
  first.say({ type: 'error', code: 'late' });
  expect(isEnabled('播放预览')).toBe(false);
});

test.each<[string, (page: Awaited<ReturnType<typeof cloudPage>>) => unknown]>([
  ['a forged nonce', ({ say }) => say({ type: 'ready', nonce: '0'.repeat(32) })],
  ['a message from elsewhere', ({ say }) => say({ type: 'ready' }, 'https://other.example')],
  ['a negative position', ({ say }) => say({ type: 'time', positionSeconds: -1, durationSeconds: 6 })],
  ['fifteen silent seconds', () => act(() => vi.advanceTimersByTimeAsync(15_000))],
])('%s ends a cloud video', async (_, happen) => {
  const { show } = await open('video');
  vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 5 });
  show();
  await happen(await cloudPage());
  screen.getByText(UNPLAYABLE);
  expect(webFrames).toEqual([]);
});

test('a credential that the player refuses shows no player', async () => {
  const { show, faults } = await open('video');
  faults.once(PREVIEW, { change: 'source.playAuth', to: 'replace-me-later' });
  show();
  await screen.findByText(UNPLAYABLE);
  expect(webFrames).toEqual([]);
});
