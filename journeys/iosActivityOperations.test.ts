import { expect, test } from 'vitest';

import { register } from '../sandbox/world/registrations';
import { fakeCamera } from './fakeCamera';
import { startPhone } from './phone';

const camera = fakeCamera();
const phone = startPhone(camera.flags);
const { button, field, text } = phone;
const { world, faults, sent } = phone.sandbox;
const CHECKIN = 'POST /activity-registrations/{id}/checkin';

/** A click doesn't wait for a button that is only marked as disabled. */
const press = (name: string) => button(name).and(phone.page.locator(':not([aria-disabled=true])')).click();

async function manage(title: string): Promise<void> {
  await phone.scrollTo(button(`经营 ${title}`));
  await press(`经营 ${title}`);
  await text(/共 \d+ 条报名/).waitFor();
}

test('an organiser postpones, checks members in by code and by camera, exports and writes the recap', async () => {
  const activity = world.activities.titled('旧书交换日');
  activity.createdAt = world.timestamp();
  const [scanned, typed] = [world.accounts.zhou, world.accounts.chen].map((who) =>
    register(world, who, activity),
  );
  await phone.signIn();
  await phone.restart('#ios/bench/activities');
  await manage(activity.title);

  await field('操作原因或发送给报名者的说明').fill('大厅检修，改到二楼');
  await phone.page.getByLabel('新的活动地点').fill('城南图书馆二楼');
  faults.once('POST /activities/{id}/postpone', { lost: 'after' });
  await press('保存时间地点并通知');
  await text('操作结果尚未确认，请刷新原活动核对，不要重复提交').waitFor();
  await press('返回活动列表');
  await press('离开');
  await manage(activity.title);
  await text(/^已延期 · 已上架 · 共/).waitFor();
  expect(sent('POST /activities/{id}/postpone')).toHaveLength(1);

  async function scan(code: string): Promise<void> {
    camera.willSee(code);
    await press('开启相机扫码');
  }
  await press('扫码签到');
  await scan('https://example.com/');
  await text('请扫描Zentrova活动票券二维码').waitFor();
  await scan(`ztv-ticket:v1:${scanned!.id}:${scanned!.checkinCode}`);
  await text(`报名人：${scanned!.attendeeName}`).waitFor();
  await press('确认此票券签到');
  await text('签到状态已核对，凭证不能重复核销').waitFor();
  expect(scanned!.status).toBe('checked_in');

  await phone.scrollTo(button(`核销 ${typed!.attendeeName}`));
  await press(`核销 ${typed!.attendeeName}`);
  const refusal = text('请输入有效签到码或粘贴完整签到凭证');
  await expect.poll(async () => (await refusal.boundingBox())?.y).toBeGreaterThanOrEqual(0);
  await phone.scrollTo(button(`核销 ${typed!.attendeeName}`));
  await phone.page.getByLabel(`签到码 ${typed!.attendeeName}`).fill(typed!.checkinCode!);
  await press(`核销 ${typed!.attendeeName}`);
  await expect.poll(() => typed!.status).toBe('checked_in');
  expect(sent(CHECKIN)).toHaveLength(2);

  await phone.willShare('shared');
  await press('导出报名与签到CSV');
  await text('已将报名与签到文件交给系统分享，请在接收位置确认。').waitFor();
  expect((await phone.sharedTexts())[0]).toContain(`"${scanned!.attendeePhone}","入场","checked_in"`);

  await press('编辑活动回顾');
  await field('回顾标题').fill('换出去三百本书');
  await field('回顾正文').fill('最抢手的是一套旧版的县志。');
  await press('保存回顾草稿');
  await text('回顾草稿已保存并核对状态').waitFor();
});
