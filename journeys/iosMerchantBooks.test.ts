/*
 * Covers the books of a merchant community: reading the workspace, checking an invoice file on the
 * phone and saving the invoicing policy. The first test signs in, and the second goes on with that
 * session. With the switches on, the policy's reply is lost, and the restarted page finds out by
 * itself that it was saved.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
const { id } = world.communities.reading;
const SAVE = 'PUT /invoice-management/communities/{id}/policy';

test('an owner reads the workspace and checks a PDF', async () => {
  const { all } = world.invoices;
  const waiting = all.find(
    ({ communityId, issuerType, status }) =>
      communityId === id && issuerType === 'community_merchant' && status === 'requested',
  )!;
  // Empties the array in place, so that whoever holds it sees the change, and puts back just the
  // one waiting request.
  all.splice(0, Infinity, waiting);
  world.invoices.adjustments.length = 0;
  await phone.signIn();
  await phone.restart('#ios/finance');
  await button('查看订单、退款与结算').click();
  await text('平台账目').waitFor();
  await button('渠道与限制').click();
  await text('商户直接收款').waitFor();
  await button('票据与开票策略').click();
  await button('准备已有电子发票').click();
  // The wait has to begin before the press, or the chooser could open with nobody listening.
  const chooser = phone.page.waitForEvent('filechooser');
  await button('选择并核对 PDF 发票').click();
  await (
    await chooser
  ).setFiles({ name: '发票.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.7') });
  await text('PDF已在本机核对，尚未上传。').waitFor();
  expect(await button('上传已有电子发票').isDisabled()).toBe(true);
});

test('switched on, a policy whose reply was lost is looked up after a restart', async () => {
  const address = `#ios-open/bench/merchantInvoices/${id}`;
  await phone.restart(address);
  await button('选择申请后自动开票').click();
  await button('已选：申请后自动开票').waitFor();
  await button('保存商户开票策略').click();
  faults.once(SAVE, { lost: 'after' });
  await button('确认').click();
  await button('核对上次保存结果').waitFor();
  await phone.restart(address);
  await text('这次设置已保存').waitFor();
  await text('当前策略：申请后自动开票；版本 4').waitFor();
  // However often the save went out, it must carry one and the same key. A second key would make
  // it a separate change.
  expect(new Set(sent(SAVE).map(({ key }) => key)).size).toBe(1);
});
