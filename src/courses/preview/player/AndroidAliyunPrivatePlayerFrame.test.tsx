/*
 * Renders the Android frame for a fixed cloud video and plays the part of its page by handing
 * messages to the web frame's props. It follows one page into a failure, reloads, and then lets
 * both the old and the new page speak to see which one counts.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../../core/testing/hands';
import { webFrames } from '../../../platform/webFrame.node';
import { AndroidAliyunPrivatePlayerFrame } from './AndroidAliyunPrivatePlayerFrame';
import { resolveAndroidAliyunPrivatePlayerDocument } from './playerSession';

function latestPage() {
  // Takes the newest frame recorded so far, so it has to be called after the render in question.
  // The returned sayReady keeps that page's own nonce and handler, which lets an old page speak
  // after it has been replaced.
  const { html, baseUrl, onMessage } = webFrames.at(-1)!.props;
  const nonce = /"nonce":"(\w+)"/.exec(html)![1];
  const data = JSON.stringify({ channel: 'ztv-native-private-player', nonce, type: 'ready' });
  return { nonce, sayReady: (url = baseUrl) => act(() => onMessage({ data, url })) };
}

test('a failed page is reported once, and a reload brings another that alone is heard', async () => {
  const source = {
    type: 'aliyun_vod',
    url: null,
    videoId: 'video-1',
    playAuth: 'credential',
    sdkVersion: '2.39.0',
    expiresAt: '2999-01-01T00:00:00Z',
  };
  const onReady = vi.fn();
  const onError = vi.fn();
  const unheard = () => {};
  render(
    <AndroidAliyunPrivatePlayerFrame
      previewDocument={resolveAndroidAliyunPrivatePlayerDocument({ source }, 'https://web.example')!}
      previewKey="1"
      onReady={onReady}
      onError={onError}
      onCommandSink={unheard}
      onPlaying={unheard}
      onPaused={unheard}
      onTime={unheard}
      onEnded={unheard}
      onTrialEnded={unheard}
      onCredentialExpired={unheard}
    />,
  );
  const first = latestPage();
  // The nonce is right but the address isn't, so the first message fails the page. The second
  // shows that a failed page reports nothing more.
  first.sayReady('https://other.example');
  first.sayReady('https://other.example');
  expect(onError.mock.calls).toEqual([['message-source-invalid']]);

  await press('重新加载视频');
  const second = latestPage();
  expect(second.nonce).not.toBe(first.nonce);
  // The loading text that is still there shows that the old page's message didn't make the new one
  // ready.
  first.sayReady();
  screen.getByText('正在准备视频…');
  second.sayReady();
  expect(onReady).toHaveBeenCalledOnce();
  expect(screen.queryByText('正在准备视频…')).toBeNull();
});
