import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { communities, posts } = phone.sandbox.world;
const [first, second] = posts.of(communities.reading.id);

const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true });
const selected = (name: string) => expect.poll(() => tab(name).getAttribute('aria-selected')).toBe('true');
const title = (post = first) => phone.page.getByRole('heading', { name: post!.title });
const back = () => phone.page.evaluate(() => window.device!.pressBack());
const openLink = async (url: string) => {
  await tab('广场').waitFor();
  await phone.page.evaluate((to) => window.device!.openLink(to), url);
};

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
  await selected('动态');
  await swipe(300, 100);
  await selected('我的');
  await swipe(100, 300);
  await selected('动态');

  await openLink(`zentrova://posts/${first!.id}`);
  await title().waitFor();
  await swipe(200, 380);
  await title().waitFor();
  await swipe(5, 200);
  await expect.poll(() => title().count()).toBe(0);
});

test('back leads through the places of the way, and asks before it drops what was written', async () => {
  await openLink(`zentrova://posts/${first!.id}`);
  await phone.page.getByRole('button', { name: /^回复/ }).first().click();
  await phone.page.getByPlaceholder('写下你的评论…').fill('还没写完');
  await back();
  await phone.page.getByRole('button', { name: '继续编辑' }).click();
  expect(await phone.page.getByPlaceholder('写下你的评论…').inputValue()).toBe('还没写完');

  await tab('社群').click();
  await phone.page.getByRole('button', { name: '放弃并离开' }).click();
  await selected('社群');
  await expect.poll(() => phone.page.getByPlaceholder('写下你的评论…').count()).toBe(0);
});

test('a screen that cannot load takes down nothing but itself, and comes at the next try', async () => {
  await phone.restart();
  await phone.page.route('**/AndroidPostDetailEntry-*.js', (route) => route.abort());
  await openLink(`zentrova://posts/${second!.id}`);
  await phone.page.getByText('这个页面暂时无法显示。').waitFor();
  await phone.page.unroute('**/AndroidPostDetailEntry-*.js');
  await phone.page.getByRole('button', { name: '重试' }).click();
  await title(second).waitFor();
  await back();
  await selected('广场');

  await phone.page.route('**/AndroidCommunityRankingsScreen-*.js', (route) => route.abort());
  await phone.page.getByTestId('community-switcher-trigger').click();
  await phone.page.getByRole('button', { name: '排行榜' }).click();
  await phone.page.getByText('这个页面暂时无法显示。').waitFor();
  await tab('社群').click();
  await phone.page.getByText('发现更多').waitFor();
});
