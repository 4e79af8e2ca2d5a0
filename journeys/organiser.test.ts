import { expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text, field } = phone;
const { world, faults, sent } = phone.sandbox;
const CHECKIN = 'POST /activity-registrations/{id}/checkin';

async function open(title: string) {
  await phone.restart(`#manageActivities/${world.communities.reading.id}`);
  await field('筛选已载入活动名称').fill(title);
  await button(`管理活动 ${title}`).click();
  return world.activities.titled(title);
}

async function pullDown() {
  const { mouse } = phone.page;
  await phone.page.getByTestId('virtualized-screen').evaluate((page) => (page.scrollTop = 0));
  await mouse.move(8, 200);
  await mouse.down();
  await mouse.move(8, 500, { steps: 6 });
  await mouse.up();
}

async function confirm(change: string) {
  await button('核对操作影响').click();
  await button(change).click();
  await button('确认执行').click();
}

test('an organiser checks someone in though the reply is lost, and saves the list', async () => {
  await phone.signIn();
  const [guest] = world.registrations.ofActivity((await open('旧书交换日')).id);
  await button('报名名单').click();
  await field('签到码').first().fill(guest!.checkinCode!);
  faults.once(CHECKIN, { lost: 'after' });
  await button('核销').first().click();
  await button('重新加载报名名单').click();
  await button('已签到').waitFor();
  expect(sent(CHECKIN)).toHaveLength(1);

  await phone.willSave();
  await button('导出报名资料').click();
  await phone.page.getByRole('dialog').getByRole('button').last().click();
  await button('分享已保存文件').waitFor();
  const name = `ztv-registrations-${new Date().toISOString().slice(0, 10)}.csv`;
  expect(await phone.savedText(name)).toContain(guest!.attendeeName);
});

test('a code that is too short leaves the organiser with the guest who gave it', async () => {
  const guest = world.registrations.ofActivity((await open('旧书交换日')).id).at(-1)!;
  await button('报名名单').click();
  await phone.page.getByLabel(`${guest.attendeeName}的签到码`).fill('7E0941');
  await button('核销').last().click();
  await text('请输入有效的8至64位签到码').last().waitFor();
  await phone.waitUntilInSight(guest.attendeeName);
});

test('an organiser postpones, and cancels once though the reply is lost', async () => {
  const activity = await open('夜读：关掉手机的两小时');
  await button('延期或取消活动').click();
  await phone.page.getByLabel('新活动地点').fill('城南图书馆三楼');
  await field('延期或地点变更说明').fill('书房漏水，换个地方');
  await pullDown();
  await confirm('确认延期活动');
  await text(/^活动已延期，原活动和变更记录已核对/).waitFor();
  expect(activity.location).toBe('城南图书馆三楼');

  await button('取消活动').click();
  faults.once('POST /activities/{id}/cancel', { lost: 'after' });
  await confirm('确认取消活动');
  await text(/^原操作结果尚未确认/).waitFor();
  await button('收起主办方操作').click();
  await text('已取消 · 线下').waitFor();
  activity.title = '夜读（已取消）';
  await pullDown();
  await phone.heading(activity.title).waitFor();

  await open(activity.title);
  await button('延期或取消活动').click();
  await text('原操作：取消活动 · 书房漏水，换个地方').waitFor();
  expect(sent('POST /activities/{id}/cancel')).toHaveLength(1);
});

test('an organiser writes a recap with a picture, and members can read it', async () => {
  const { id } = await open('冬日旧书市集');
  await button('编辑活动回顾').click();
  await phone.page.getByLabel('回顾正文').fill('二十三个摊位，收摊时只剩一箱书。');
  phone.willPick([samplePicture()]);
  await button('从相册上传回顾图片').click();
  await phone.page.getByLabel('媒体说明1').fill('收摊前');
  await phone.back();
  await button('继续编辑').click();
  await button('公开发布回顾').click();
  await button('确认公开发布').click();
  await text('活动回顾已公开发布，并已核对回执。').waitFor();

  await phone.restart(`#activityDetail/${id}`);
  await button('查看活动回顾').click();
  await text('二十三个摊位，收摊时只剩一箱书。').waitFor();
  const picture = phone.page.getByAltText('收摊前');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
});

test('the search stays in sight while an organiser types in it', async () => {
  await phone.restart(`#manageActivities/${world.communities.reading.id}`);
  await text(/^共 [1-9]/).waitFor();
  const search = field('筛选已载入活动名称');
  await phone.scrollTo(search);
  await search.fill('冬日');
  await text(/共 1 场匹配/).waitFor();
  await phone.page.evaluate(async () => {
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
  });
  expect((await search.boundingBox())?.y).toBeLessThan(phone.page.viewportSize()!.height);
});
