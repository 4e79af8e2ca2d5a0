import { expect, test } from 'vitest';

import { pdfOf } from '../sandbox/documents/pdf';
import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { openMine, openWithdrawal } = commonSteps(phone);
const type = (label: string, text: string) => phone.page.getByLabel(label, { exact: true }).fill(text);

test('a creator withdraws 150 yuan, kills the app on the way and finds the one withdrawal', async () => {
  const { faults, sent } = phone.sandbox;
  await phone.signIn();
  await openWithdrawal('个人提现');
  await type('税前申请金额（元）', '150');
  const release = faults.hold('POST /me/personal-withdrawals');
  await phone.button('申请个人提现').click();
  await phone.button('确认申请').click();
  await expect.poll(() => sent('POST /me/personal-withdrawals')).toHaveLength(1);
  await phone.restart();
  release();

  await openWithdrawal('个人提现');
  await phone.text('待管理员审核').waitFor();
  await phone.screenshot('earnings-personal-original');
  await phone.back();
  await phone.text(/^共 6 条/).waitFor();
  expect(sent('POST /me/personal-withdrawals')).toMatchObject([{ body: { amountMinor: 15_000 } }]);
});

test('another kind of withdrawals is chosen where its buttons are', async () => {
  await phone.signIn();
  await openMine('收益与提现记录');
  const place = async () => (await phone.button('企业提现').boundingBox())!.y;
  await phone.scrollTo(phone.button('企业提现'));
  const before = await place();
  for (const kind of ['个人提现', '企业提现', '历史记录']) {
    await phone.button(kind).click();
    await phone.rest();
    expect(Math.abs((await place()) - before)).toBeLessThan(2);
  }
});

test('a company applies, uploads its invoice, submits it once and reads it page by page', async () => {
  const { faults, sent, world } = phone.sandbox;
  await phone.signIn(world.accounts.chen);
  await openWithdrawal('企业提现');
  await type('企业提现金额', '888.88');
  await phone.button('申请企业提现').click();
  phone.willPick([{ name: '发票.pdf', content: pdfOf([['电子发票', '价税合计：888.88 元'], ['服务清单']]) }]);
  await phone.button('选择并上传PDF发票').click();
  await type('企业发票号码', '26332000000000418899');
  await phone.screenshot('earnings-company-invoice');
  faults.once('POST /me/corporate-withdrawals/{id}/invoice', { lost: 'after' });
  await phone.button('提交企业发票审核').click();
  await phone.text('发票提交结果未知，只查询原单，不会重复提交。').waitFor();
  await phone.button('查询原企业提现').click();
  await phone.text('企业发票待审核').waitFor();

  await phone.button('查看本单发票').click();
  await phone.text('第 1 / 2 页').scrollIntoViewIfNeeded();
  await phone.screenshot('earnings-company-preview');
  await phone.button('下一页材料').click();
  await phone.text('第 2 / 2 页').waitFor();
  await phone.button('结束本机原单处理').click();
  await phone.button('申请企业提现').waitFor();
  expect(sent('POST /me/corporate-withdrawals/{id}/invoice')).toHaveLength(1);
});
