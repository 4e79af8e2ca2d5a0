import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { courses, plaza } = phone.sandbox.world;
const text = (shown: string | RegExp) => phone.page.getByText(shown, { exact: true });
const lesson = (title: string) => phone.page.getByRole('button', { name: title });
const heading = (name: string) => phone.page.getByRole('heading', { name });

test('a member comes back from an article to the place they left, also when the phone slept meanwhile', async () => {
  const { id, title } = courses.titled('阳台种菜第一年');
  plaza.all.sort((a, b) => Number(b.subjectId === id) - Number(a.subjectId === id));
  await phone.signIn();
  await text(title).first().click();
  await lesson('留种').scrollIntoViewIfNeeded();
  await phone.page.mouse.move(195, 500);
  await phone.page.mouse.wheel(0, 60);
  const place = async () => Math.round((await lesson('留种').boundingBox())!.y);
  await expect.poll(place).toBeLessThan(700);
  const left = await place();

  await lesson('留种').click();
  await text(/^挑最好的那棵/).waitFor();
  const reads = () => phone.sandbox.log.filter(({ route }) => route === 'GET /courses/{id}/progress').length;
  const before = reads();
  await phone.page.evaluate(() => window.device!.setAppState('background'));
  await phone.page.evaluate(() => window.device!.setAppState('active'));
  await expect.poll(reads).toBe(before + 1);
  await phone.page.evaluate(() => window.device!.pressBack());
  await expect.poll(place).toBe(left);
});

test('a link to a locked lesson leads on to its course, and back from there out of it', async () => {
  const { id, chapters } = courses.titled('家常菜的十二个关键动作');
  const locked = chapters[0]!.lessons[2]!;
  const url = `zentrova://learn/${id}/${locked.id}`;
  await phone.page.evaluate((to) => window.device!.openLink(to), url);
  await heading(locked.title).waitFor();
  await text('当前课节需要有效课程权益，请核对课程详情').waitFor();
  await phone.page.getByRole('button', { name: '查看课程详情' }).click();
  await heading('家常菜的十二个关键动作').waitFor();
  await lesson('擦干').click();
  await text('这节视频暂时还不能在这里播放。').waitFor();
  await phone.page.evaluate(() => window.device!.pressBack());
  await phone.page.getByRole('button', { name: '返回', exact: true }).click();
  await text('发现社群正在创造价值！').waitFor();
});
