import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { back, button, field, heading, tab } = phone;
const { accounts, communities, courses, posts } = phone.sandbox.world;

const result = (title: string) => phone.page.getByTestId('search-result').filter({ hasText: title });

test('a member finds a post and its author, and comes back to the same place in the results', async () => {
  await phone.signIn();
  await button('搜索内容、社群和用户').click();
  await field('搜索内容、社群、用户').fill('一个');
  await button('搜索').click();
  await tab('搜索图文').click();

  const post = posts.titled('跑步的时候想通了一个问题');
  const isBackAtPlace = await phone.openRow(result(post.title));
  const author = accounts.byId(post.authorId)!;
  await button(`查看作者 ${author.nickname}`).click();
  await heading(author.nickname).waitFor();
  await button('图文').click();
  const other = posts.titled('读一个三百行的小库，学到的比读框架多');
  await phone.page.getByTestId('author-work').filter({ hasText: other.title }).click();
  await heading(other.title).waitFor();
  await back();
  await expect.poll(() => button('图文').getAttribute('aria-pressed')).toBe('true');
  await back();
  await back();
  await isBackAtPlace();
});

test('a member looks at an activity from the results', async () => {
  await tab('搜索活动').click();
  const activity = result('带一个问题来天文馆');
  const isBackAtPlace = await phone.openRow(activity);
  await activity.waitFor({ state: 'hidden' });
  await back();
  await isBackAtPlace();
});

test('a member narrows the catalogue and comes back to the same place in it', async () => {
  const [any] = courses.all;
  await phone.openLink(`courses/${any!.id}`);
  await phone.seeCourse(any!.title);
  await back();
  const isBackAtPlace = await phone.openRow(button('查看课程目录：七天学会一杯好喝的手冲'));
  await phone.seeCourse('七天学会一杯好喝的手冲');
  await back();
  await isBackAtPlace();

  await phone.page.mouse.wheel(0, -9999);
  await button('筛选社群：全部社群').click();
  const { hiking } = communities;
  await phone.page.getByRole('radio', { name: `筛选 ${hiking.name}` }).click();
  const [first] = courses.of(hiking.id);
  await button(`查看课程目录：${first!.title}`).click();
  await phone.seeCourse(first!.title);
  await back();
  await button(`筛选社群：${hiking.name}`).waitFor();
  await button('返回上一页').click();
  await heading(any!.title).waitFor();
});

test('a picture that does not load can be asked for again', async () => {
  // Not any picture: others may still be on their way.
  await phone.page.route(accounts.lin.avatarUrl!, (route) => route.abort(), { times: 1 });
  await phone.openLink(`people/${accounts.lin.id}`);
  await phone.page.getByLabel('林小满的头像占位').waitFor();
  await button('重试头像').click();
  await phone.page.getByLabel('林小满的头像', { exact: true }).waitFor();
});
