import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, heading, text } = phone;
const { courses } = phone.sandbox.world;

test('a member comes back from an article to the place they left, also when the phone slept meanwhile', async () => {
  const { id, title } = courses.titled('阳台种菜第一年');
  await phone.signIn();
  await phone.openLink(`courses/${id}`);
  await phone.seeCourse(title);
  await button(/^查看购买/).waitFor();
  const isBackAtPlace = await phone.openRow(button(/留种/));
  await text(/^挑最好的那棵/).waitFor();
  const reads = () => phone.sandbox.sent('GET /courses/{id}/progress').length;
  const before = reads();
  await phone.setAppState('background');
  await phone.setAppState('active');
  await expect.poll(reads).toBe(before + 1);
  await phone.back();
  await isBackAtPlace();
});

test('a link to a locked lesson leads on to its course, and back from there out of it', async () => {
  const { id, chapters, title } = courses.titled('家常菜的十二个关键动作');
  const locked = chapters[0]!.lessons[2]!;
  await phone.openLink(`learn/${id}/${locked.id}`);
  await heading(locked.title).waitFor();
  await text('当前课节需要有效课程权益，请核对课程详情').waitFor();
  await button('查看课程详情').click();
  await phone.seeCourse(title);
  await button(/擦干/).click();
  await text('这节视频暂时还不能在这里播放。').waitFor();
  await phone.back();
  await button('返回').click();
  await text('发现社群正在创造价值！').waitFor();
});
