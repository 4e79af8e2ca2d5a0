/*
 * Has an owner make batches of redemption codes and disable one code. `openForm` restarts the app
 * at the community's management page, and `confirmBatch` needs the form to be open. It stops right
 * after the confirmation, because the outcome differs: first an unknown result, later a plain
 * success.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const BASE = '/communities/{id}/redemption-codes';
/**
 * Faults and the request log go by the route's pattern, with its placeholders left in.
 */
const CREATE = `POST ${BASE}/batch-operations`;

async function openForm() {
  await phone.restart(`#management/${world.communities.reading.id}`);
  await button('兑换码管理').click();
  await button('准备兑换码批次').click();
}

async function confirmBatch(quantity: string) {
  await phone.page.getByRole('radio', { name: '活动' }).click();
  await button('旧书交换日').click();
  await button(/^票种：/)
    .first()
    .click();
  await phone.page.getByLabel('生成数量（1–500）').fill(quantity);
  await button('预览本次操作').click();
  await button('确认本次生成').click();
}

test('an owner creates one batch though the reply is lost and the app killed, disables a code, and sees the next batch made', async () => {
  await phone.signIn();
  await openForm();
  faults.once(CREATE, { lost: 'after' });
  // The app could look the lost result up by its request key. Losing that answer too leaves it
  // unconfirmed until the app is started again.
  faults.once(`GET ${BASE}/operations/{requestKey}`, { lost: 'before' });
  await confirmBatch('3');
  await text('处理结果暂未确认，请先查看结果，不要重复提交').waitFor();

  await openForm();
  await text('生成成功，共 3 张兑换码').waitFor();
  expect(sent(CREATE)).toHaveLength(1);
  await phone.back();
  await button('准备兑换码批次').waitFor();

  const [code] = world.redemptions.batches[0]!.codes;
  await button('查看本批兑换码').first().click();
  await button('选择兑换码停用').click();
  // The list shows the last four characters of a code, so one ending in 7K2Q reads ····7K2Q.
  await button(`兑换码 ····${code!.code.slice(-4)}（可用）`).click();
  await button('预览本次操作').click();
  await button('确认本次停用').click();
  await text('停用成功').waitFor();
  await phone.page.getByRole('dialog').getByRole('button', { name: '刷新记录' }).click();
  await text('已停用').waitFor();
  await phone.back();
  // The list has to be gone before the button on the page beneath is pressed.
  await phone.heading('兑换码列表').waitFor({ state: 'hidden' });

  await button('准备兑换码批次').click();
  await confirmBatch('2');
  await phone.waitUntilInSight('生成成功，共 2 张兑换码');
});
