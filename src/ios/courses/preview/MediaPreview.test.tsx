import { act, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { apiRequest } from '../../../core/api';
import { recordOf } from '../../../core/json';
import { isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { uploadScene } from '../../../courses/testing/uploadScene';
import { mediaPlayers } from '../../../platform/mediaPlayer.node';
import { pdfFrames } from '../../../platform/pdfFrame.node';
import { webFrames } from '../../../platform/webFrame.node';
import { MediaPreview } from './MediaPreview';

const PREVIEW = 'GET /courses/{id}/lessons/{lessonId}/author-preview';
const REFERENCES = { audio: 'oss://朗读.mp3', file: 'oss://讲义.PDF', video: 'vod://video-1' };

async function savedLesson(type: keyof typeof REFERENCES, contentUrl = REFERENCES[type]) {
  const sandbox = connectSandbox();
  const { context, lesson, course } = uploadScene(sandbox, await sandbox.signIn(), type);
  Object.assign(lesson, { type, contentUrl });
  const objectKey = contentUrl.slice('oss://'.length);
  sandbox.world.storage.keep({ objectKey, mimeType: 'application/octet-stream' }, Buffer.from('内容'));
  const managed = recordOf(await apiRequest(`/courses/${course.id}/manage`, {}, context.token));
  const expected = {
    communityId: course.communityId,
    editVersion: String(managed.editVersion),
    contentUrl,
    type,
  };
  const show = () => render(<MediaPreview {...{ context, expected }} lessonId={lesson.id} />);
  return { ...sandbox, course, show };
}

test('audio plays on command, and after a trip to the background only when asked for again', async () => {
  const { show, sent } = await savedLesson('audio');
  show();
  await press(await screen.findByText('1.25倍速'));
  await press('播放预览');
  const { state } = mediaPlayers.at(-1)!;
  expect(state).toMatchObject({ isPlaying: true, rate: 1.25 });

  await leaveAndReturn();
  screen.getByText('请重新核验后继续预览');
  expect(state).toMatchObject({ isPlaying: false, source: null });
  expect(sent(PREVIEW)).toHaveLength(1);
  await press('重新核验预览');
  await screen.findByText('播放预览');
  expect(state.source).not.toBeNull();
});

test('a grant that expires stops the playback', async () => {
  const { show } = await savedLesson('audio');
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  show();
  await press(await screen.findByText('播放预览'));
  await act(() => vi.advanceTimersByTimeAsync(2 * 60 * 60_000));
  screen.getByText('课件预览授权已到期，请重新核验');
  expect(mediaPlayers.at(-1)!.state).toMatchObject({ isPlaying: false, source: null });
});

test('a cloud video takes commands once its page is ready, and is destroyed when it fails', async () => {
  (await savedLesson('video')).show();
  await screen.findByText('正在启动 ZTV 私有加密播放器…');
  expect(isEnabled('播放预览')).toBe(false);
  const { props, scripts } = webFrames.at(-1)!;
  const page = { channel: 'ztv-native-private-player', nonce: /"nonce":"(\w+)"/.exec(props.html)![1] };
  const say = (type: string) =>
    act(() => props.onMessage({ data: JSON.stringify({ ...page, type }), url: props.baseUrl }));
  for (const type of ['toggle-requested', 'ready', 'toggle-requested', 'playing', 'toggle-requested'])
    say(type);
  say('credential-expired');
  screen.getByText('课件预览暂不可用，请重新核验');
  expect(scripts.slice(0, 3).map((script) => /"type":"(\w+)"/.exec(script)![1])).toEqual([
    'play',
    'pause',
    'destroy',
  ]);
});

test('a PDF may load nothing but itself', async () => {
  (await savedLesson('file')).show();
  await vi.waitFor(() => expect(pdfFrames).toHaveLength(1));
  const { url, allowNavigation, onError } = pdfFrames[0]!;
  expect([url, 'https://elsewhere.example/'].map(allowNavigation)).toEqual([true, false]);
  act(onError);
  screen.getByText('课件预览暂不可用，请重新核验');
  expect(allowNavigation(url)).toBe(false);
});

test('another document is not opened', async () => {
  (await savedLesson('file', 'oss://讲义.docx')).show();
  await screen.findByText('此文件格式暂不支持站内预览，不会自动下载或导出。');
  expect(screen.queryByText('播放预览')).toBeNull();
});

test('a course that is saved elsewhere while the grant is on its way shows nothing', async () => {
  const { show, course, faults, sent } = await savedLesson('audio');
  const release = faults.hold(PREVIEW);
  show();
  await vi.waitFor(() => expect(sent(PREVIEW)).toHaveLength(1));
  course.title = '改过的课';
  release();
  await screen.findByText('课件预览暂不可用，请返回编辑页核对');
  expect(mediaPlayers.at(-1)!.state.source).toBeNull();
});

test('an expired login is reported', async () => {
  const { show, faults } = await savedLesson('audio');
  const expired = watchSessionExpiry();
  faults.once(PREVIEW, { refuse: 401 });
  show();
  await screen.findByText('登录已过期，请重新登录');
  expect(expired).toHaveBeenCalledOnce();
});
