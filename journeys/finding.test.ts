import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { accounts, communities, courses, posts } = phone.sandbox.world;

const button = (name: string | RegExp) =>
  phone.page.getByRole('button', { name, exact: true }).filter({ visible: true });
const heading = (name: string) => phone.page.getByRole('heading', { name }).filter({ visible: true });
const back = () => phone.page.evaluate(() => window.device!.pressBack());
const openLink = (url: string) => phone.page.evaluate((to) => window.device!.openLink(to), url);

/** Rows far down are only there once the member has come near them. */
async function scrollTo(row: Locator) {
  await phone.page.mouse.move(195, 500);
  await expect
    .poll(async () => {
      if (await row.isVisible()) return true;
      await phone.page.mouse.wheel(0, 400);
      return false;
    })
    .toBe(true);
}

/** The height at which something is on the screen, once it stands still. */
async function placeOf(element: Locator): Promise<number> {
  let place = Number.NaN;
  await expect
    .poll(async () => {
      const last = place;
      place = (await element.boundingBox())?.y ?? Number.NaN;
      return place === last;
    })
    .toBe(true);
  return place;
}

/** Opens it from the middle of the screen; answers whether it's there again afterwards. */
async function open(element: Locator) {
  await scrollTo(element);
  await element.evaluate((row) => row.scrollIntoView({ block: 'center' }));
  const place = await placeOf(element);
  await element.click();
  return () => expect.poll(async () => Math.abs((await placeOf(element)) - place)).toBeLessThan(2);
}

test('a member finds a post and its author, and comes back to the same place in the results', async () => {
  await phone.signIn();
  const { page } = phone;
  await button('搜索内容、社群和用户').click();
  await page.getByPlaceholder('搜索内容、社群、用户').fill('一个');
  await button('搜索').click();
  await page.getByRole('tab', { name: '搜索图文' }).click();
  await page.getByTestId('search-result').nth(5).waitFor();

  const post = posts.titled('跑步的时候想通了一个问题');
  const result = page.getByTestId('search-result').filter({ hasText: post.title });
  const isBackAtPlace = await open(result);
  const author = accounts.byId(post.authorId)!;
  await button(`查看作者 ${author.nickname}`).click();
  await heading(author.nickname).waitFor();
  await button('图文').click();
  const other = posts.titled('读一个三百行的小库，学到的比读框架多');
  await page.getByTestId('author-work').filter({ hasText: other.title }).click();
  await heading(other.title).waitFor();
  await back();
  await expect.poll(() => button('图文').getAttribute('aria-pressed')).toBe('true');
  await back();
  await back();
  await isBackAtPlace();
});

test('a member looks at an activity from the results', async () => {
  const { page } = phone;
  await page.getByRole('tab', { name: '搜索活动' }).click();
  const result = page.getByTestId('search-result').filter({ hasText: '带一个问题来天文馆' });
  const isBackAtPlace = await open(result);
  await result.waitFor({ state: 'hidden' });
  await back();
  await isBackAtPlace();
});

test('a member narrows the catalogue and comes back to the same place in it', async () => {
  const { page } = phone;
  await openLink(`zentrova://courses/${courses.all[0]!.id}`);
  await heading(courses.all[0]!.title).waitFor();
  await back();
  const isBackAtPlace = await open(button('查看课程目录：七天学会一杯好喝的手冲'));
  await heading('七天学会一杯好喝的手冲').waitFor();
  await back();
  await isBackAtPlace();

  await page.mouse.wheel(0, -9999);
  await button('筛选社群：全部社群').click();
  const { hiking } = communities;
  await page.getByRole('radio', { name: `筛选 ${hiking.name}` }).click();
  const [first] = courses.of(hiking.id);
  await button(`查看课程目录：${first!.title}`).click();
  await heading(first!.title).waitFor();
  await back();
  await button(`筛选社群：${hiking.name}`).waitFor();
  await button('返回上一页').click();
  await heading(courses.all[0]!.title).waitFor();
});

test('a picture that does not load can be asked for again', async () => {
  phone.sandbox.faults.once('GET /pictures/{kind}/{seed}', { refuse: 503 });
  await openLink(`zentrova://people/${accounts.lin.id}`);
  await phone.page.getByLabel('林小满的头像占位').waitFor();
  await button('重试头像').click();
  await phone.page.getByLabel('林小满的头像', { exact: true }).waitFor();
});
