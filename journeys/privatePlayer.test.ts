import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, onTestFinished, test } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { htmlPage, openRoutes, under } from '../sandbox/route';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { createPrivateVODDocument } from '../src/courses/preview/player/playerDocument';
import {
  createPrivateVODCommandScript,
  parsePrivateVODEvent,
} from '../src/courses/preview/player/playerProtocol';
import { resolvePrivateVODAuthorPreview } from '../src/courses/preview/player/playerSession';
import type { PrivatePlayerCommand } from '../src/courses/preview/player/playerTypes';
import { launchBrowser, PHONE } from './browser';

/**
 * Document, commands and events have to agree on this value. The forged command further down uses
 * another of the same length, so that just the content differs.
 */
const NONCE = 'c'.repeat(32);
/**
 * Read by the route at each request, so it has to be filled before a page is opened.
 */
let html = '';
const sandbox = createSandbox({
  routes: under(
    PRODUCTION_WEB_ORIGIN,
    openRoutes({ 'GET /__ztv_private_player__/index.html': () => htmlPage(html) }),
  ),
});
let server: Awaited<ReturnType<typeof serve>>;
let browser: Browser;

beforeAll(async () => {
  server = await serve(sandbox, exportedApp(inject('app')));
  browser = await launchBrowser(phoneFlags(server));
});
afterAll(async () => {
  // Either may be undefined if `beforeAll` failed halfway, and the other still has to be closed.
  await browser?.close();
  await server?.close();
});

/** The player's page alone, with the sandbox's player in it. The test is the app. */
async function openPlayer({ rules = {}, text = '林小满', permitted = 'sunrise' }) {
  // Ten minutes from now. The permit and the source get the same instant, so both run out
  // together.
  const expiry = Date.now() + 600_000;
  // The source below names 'sunrise' whatever is permitted here, so any other value makes a
  // credential that doesn't fit its video.
  const playAuth = sandbox.world.playPermits.grant(permitted, expiry);
  const expiresAt = new Date(expiry).toISOString();
  const source = {
    type: 'aliyun_vod',
    url: null,
    videoId: 'sunrise',
    playAuth,
    sdkVersion: '2.39.0',
    expiresAt,
  };
  const policy = {
    recordsProgress: false,
    canDownload: false,
    canCast: false,
    canBackgroundPlay: false,
    ...rules,
  };
  const grant = { mode: 'author_preview', source, policy, watermark: { text } };
  const session = resolvePrivateVODAuthorPreview(grant, PRODUCTION_WEB_ORIGIN)!;

  const page = await browser.newPage(PHONE);
  onTestFinished(() => page.close());
  const heard: (string | undefined)[] = [];
  // Has to come before the page loads, so that the player's timers run on the clock that a test
  // can move forward.
  await page.clock.install();
  await page.exposeFunction('hear', (data: string) => {
    const event = parsePrivateVODEvent(data, NONCE);
    // An error is noted by its code. What doesn't parse under the nonce is noted as undefined,
    // which no test waits for.
    heard.push(event?.type === 'error' ? event.code : event?.type);
  });
  // An init script runs before the page's own scripts, so even the first event finds the bridge.
  await page.addInitScript('window.ReactNativeWebView = { postMessage: (data) => hear(data) }');
  html = createPrivateVODDocument(session, NONCE, false);
  await page.goto(session.baseUrl);
  return {
    page,
    // The list keeps all events since the page opened, so one that came before this call counts
    // too. It can't tell a second event of a type from the first.
    hears: (type: string) => expect.poll(() => heard, { timeout: 10_000 }).toContain(type),
    send: (command: PrivatePlayerCommand, nonce = NONCE) =>
      page.evaluate(createPrivateVODCommandScript(command, nonce)),
    // Read from the element itself, so a check doesn't depend on what the player reports.
    video: () =>
      page.locator('video').evaluate(({ paused, currentTime, playbackRate }: HTMLVideoElement) => ({
        paused,
        currentTime,
        playbackRate,
      })),
  };
}

test('a trial starts where it was left, ends at its limit and stays ended', async () => {
  const { hears, send, video } = await openPlayer({ rules: { resumeSeconds: 2, trialSeconds: 2.5 } });
  await hears('ready');
  expect((await video()).currentTime).toBe(2);
  await send({ type: 'play' });
  await hears('trial-ended');
  // Both commands carry the right nonce and 5 lies beyond the limit of 2.5, so it's the ended
  // trial that has to hold the video at 2.5.
  await send({ type: 'seek', positionSeconds: 5 });
  await send({ type: 'play' });
  expect(await video()).toMatchObject({ paused: true, currentTime: 2.5 });
});

test('a watermark stays text, and forged or forbidden commands do nothing', async () => {
  // Put into an inline script as it is, this would close the script and add an image. Equal text
  // content shows that it stayed plain characters.
  const text = '</script><img src=x onerror=alert(1)>';
  const { page, hears, send, video } = await openPlayer({ text, rules: { canSeek: false } });
  await hears('ready');
  expect(await page.locator('#ztv-watermark').textContent()).toBe(text);
  await send({ type: 'play' }, 'd'.repeat(32));
  await send({ type: 'seek', positionSeconds: 3 });
  // Of the two rates, 2 is taken and 8 isn't, which is why the last check expects 2.
  await send({ type: 'rate', rate: 2 });
  await send({ type: 'rate', rate: 8 });
  await page.getByRole('button', { name: '播放' }).click();
  // The page's button merely asks the app to toggle. The test doesn't answer, so the video stays
  // paused.
  await hears('toggle-requested');
  expect(await video()).toEqual({ paused: true, currentTime: 0, playbackRate: 2 });
});

test('the video goes when its credential expires', async () => {
  const { page, hears, send } = await openPlayer({});
  await hears('ready');
  await send({ type: 'play' });
  await hears('playing');
  // One second more than the ten minutes that the credential lasts.
  await page.clock.fastForward(601_000);
  await hears('credential-expired');
  expect(await page.locator('video').count()).toBe(0);
});

test("another video's credential plays nothing", async () => {
  await (await openPlayer({ permitted: 'another' })).hears('player-error');
});
