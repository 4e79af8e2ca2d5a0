import { expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
const labelled = (label: string | RegExp) => phone.page.getByLabel(label);

test('a member withdraws 150 yuan, then changes the verification and settles it after a lost reply', async () => {
  const member = world.accounts.named('暗房老徐');
  await phone.signIn(member);
  await phone.restart('#ios-open/bench/withdrawal');
  await button('个人提现记录').click();
  await button('准备个人提现申请').click();
  await text('当前申请条件').waitFor();
  await labelled('提现申请金额').fill('150');
  await button('提交前核对').click();
  for (const start of ['确认使用', '理解税务', '仅处理']) {
    await button(new RegExp(`^请确认：${start}`)).click();
    await button(new RegExp(`^已确认：${start}`)).waitFor();
  }
  await button('确认提交申请').click();
  await text('待管理员审核').waitFor();
  expect(sent('POST /me/personal-withdrawals')).toMatchObject([{ body: { amountMinor: 15_000 } }]);

  await button('返回收益与提现').click();
  await button('收益与实名资料').click();
  await text('收益方实名认证').waitFor();
  await button('准备实名或收款资料').click();
  await button('申请变更实名与收款资料').click();
  await labelled('实名姓名或主体全称').fill('徐向东');
  await labelled('实名证件编号').fill('330106196001011234');
  await labelled('实名收款账户').fill('6222021202012345');
  await labelled('实名资料变更原因').fill('原来的收款账户已经注销了。');
  await labelled(/^确认变更审核期间/).click();
  await labelled(/^我确认资料真实有效/).click();
  for (const side of ['身份证件正面', '身份证件反面']) {
    phone.willPick([samplePicture()]);
    await button(`选择${side}`).click();
    await text(/^本机材料类型与内容已检查/).waitFor();
    await button(`传送${side}`).click();
    await text(/^材料已传送，安全检测/).waitFor();
  }
  await button('核对实名准备资料').click();
  await text(/^本次资料已核对/).waitFor();
  faults.once('POST /me/kyc/submissions', { lost: 'after' });
  faults.once('GET /me/kyc/submissions/{requestId}', { refuse: 503 });
  await button('确认提交实名资料变更').click();
  await text(/^原请求结果尚未确认/).waitFor();

  await button('核对原认证申请').click();
  await text('原申请回执：已受理待审核，不代表审核通过。').waitFor();
  await text('实名资料变更待审核，不代表已生效').waitFor();
  expect(sent('POST /me/kyc/submissions')).toHaveLength(1);
});
