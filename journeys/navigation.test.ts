import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { back, button, communitySwitcher, field, heading, tab, text } = phone;
const { posts } = phone.sandbox.world;
const first = posts.titled('旧书店要关了');
const second = posts.titled('水的故事');

const selected = (name: string) => expect.poll(() => tab(name).getAttribute('aria-selected')).toBe('true');

async function swipe(fromX: number, toX: number) {
  const session = await phone.page.context().newCDPSession(phone.page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...at: number[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: at.map((x) => ({ x, y: 500 })) });
  await touch('touchStart', fromX);
  for (const part of [0.2, 0.4, 0.6, 0.8, 1]) await touch('touchMove', fromX + part * (toX - fromX));
  await touch('touchEnd');
}

test('a swipe walks through the tabs, and from the left edge it goes back', async () => {
  await phone.signIn();
  await tab('动态').click();
  await selected('全部');
  await swipe(300, 100);
  await expect.poll(() => tab('全部').getAttribute('aria-selected')).toBe('false');
  await selected('动态');
  await tab('系统').click();
  await swipe(300, 100);
  await selected('我的');
  await swipe(100, 300);
  await selected('动态');

  await phone.openLink(`posts/${first.id}`);
  await heading(first.title).waitFor();
  await swipe(200, 380);
  await heading(first.title).waitFor();
  await swipe(5, 200);
  await expect.poll(() => heading(first.title).count()).toBe(0);
});

test('back leads through the places of the way, and asks before it drops what was written', async () => {
  await phone.openLink(`posts/${first.id}`);
  await button(/^回复/).first().click();
  await field('写下你的评论…').fill('还没写完');
  await back();
  await button('继续编辑').click();
  expect(await field('写下你的评论…').inputValue()).toBe('还没写完');

  await tab('社群').click();
  await button('放弃并离开').click();
  await selected('社群');
  await expect.poll(() => field('写下你的评论…').count()).toBe(0);
});

test('a screen that cannot load takes down nothing but itself, and comes at the next try', async () => {
  await phone.restart();
  await phone.page.route('**/AndroidPostDetailEntry-*.js', (route) => route.abort());
  await tab('广场').waitFor();
  await phone.openLink(`posts/${second.id}`);
  await text(/^这个页面暂时无法显示。/).waitFor();
  await phone.page.unroute('**/AndroidPostDetailEntry-*.js');
  await button('重试').click();
  await heading(second.title).waitFor();
  await back();
  await selected('广场');

  await phone.page.route('**/AndroidCommunityRankingsScreen-*.js', (route) => route.abort());
  await communitySwitcher().click();
  await button('排行榜').click();
  await text(/^这个页面暂时无法显示。/).waitFor();
  await tab('社群').click();
  await button('发现更多').waitFor();
});
