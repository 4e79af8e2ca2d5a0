/*
 * Follows an owner through promotion, redemption codes and contributions, in one long test whose
 * steps feed each other. A code made in the management pages is redeemed on the phone, and a
 * contribution the owner submits is the one reviewed. The review and the second batch of codes
 * both lose their replies and are settled by a query.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const CREATE = 'POST /communities/{id}/redemption-codes/batch-operations';
const REVIEW = 'POST /growth/contribution/events/{id}/review';
const DONE = '操作结果已通过当前账号记录核对。';
const PENDING = '这次提交的结果还没确认，请先查询，不要重复提交。';

/** A click doesn't wait for a button that is only marked as disabled. */
const enabled = () => phone.page.locator(':not([aria-disabled=true])');
/**
 * Several buttons can share a name, and a plain click would fail on more than one match, so this
 * takes the first that is enabled.
 */
const press = (name: string | RegExp) => button(name).and(enabled()).first().click();

/**
 * Serves the three forms that share the same two steps, a preview and then the confirmation. The
 * outcome is passed in because the contribution ends with a sentence of its own.
 */
async function submit(inputs: Record<string, string>, outcome: string): Promise<void> {
  for (const [label, value] of Object.entries(inputs)) await phone.field(label).fill(value);
  await press('预览并核对');
  await press('确认提交');
  await text(outcome).waitFor();
}

test('an owner binds, redeems and contributes, then reviews and makes codes though both replies are lost', async () => {
  await phone.signIn();
  await phone.restart('#ios/growth');
  await submit({ 推广码: world.growth.promoters[0]!.inviteCode }, DONE);

  const { reading } = world.communities;
  world.registrations.all.length = 0;
  await phone.restart(`#management/${reading.id}`);
  await press('兑换码管理');
  await press('准备兑换码批次');
  await phone.page.getByRole('radio', { name: '活动' }).and(enabled()).click();
  await press('旧书交换日');
  await press(/^票种：/);
  await press('预览本次操作');
  await press('确认本次生成');
  await text('生成成功，共 1 张兑换码').waitFor();
  await phone.restart('#ios/redemption');
  // The code can be read only here, since the batch came into being a few steps earlier. The batch
  // just made has to be at index 0.
  await submit({ 兑换码: world.redemptions.batches[0]!.codes[0]!.code }, DONE);
  await text('结果：权益已发放').waitFor();

  await phone.restart('#ios-open/contributions');
  await press('《河流记》共读期');
  await submit(
    { 贡献说明: '整理了第四章的年表', 可核对的证据网址: 'https://example.cn/notes', 申报积分: '30' },
    '贡献提交已核对，仍需等待审核，不代表获得奖励。',
  );
  await phone.scrollTo(text('整理了第四章的年表'));
  await press('审核此贡献');
  await phone.field('审核说明').fill('年表清楚');
  await press('核对审核信息');
  faults.once(REVIEW, { lost: 'after' });
  await press('确认提交审核结果');
  await text(PENDING).waitFor();
  await press('查询审核结果');
  await text('审核结果已更新，请查看贡献记录。').waitFor();

  await phone.restart('#ios-open/redemption');
  // The result of the earlier redemption is shown again after a restart. Waiting for it lets the
  // page finish loading what it kept before the next press.
  await text('结果：权益已发放').waitFor();
  await press('核对生成信息');
  faults.once(CREATE, { lost: 'after' });
  await press('确认生成兑换码');
  await text(PENDING).waitFor();
  await phone.restart('#ios-open/redemption');
  await text('结果：权益已发放').waitFor();
  await press('查询生成结果');
  await text('已查到新生成的兑换码，请查看批次记录。').waitFor();
  // One code, one available and none redeemed: this tells the new batch from the first, whose only
  // code was redeemed above.
  await text('共 1 个 · 可用 1 个 · 已兑换 0 个').waitFor();
  await press('查看此批次状态');
  await press('管理此兑换码');
  await press('核对停用信息');
  await press('确认停用兑换码');
  await text('已停用').waitFor();
  expect(world.redemptions.of(reading.id)[0]!.codes[0]!.status).toBe('disabled');
  // The review went out once. Codes were created twice, once in the management pages and once
  // here, so neither query repeated its request.
  expect([sent(REVIEW).length, sent(CREATE).length]).toEqual([1, 2]);
});
