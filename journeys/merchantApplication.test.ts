import { expect, test } from 'vitest';

import { merchantSteps } from './merchantSteps';
import { startPhone } from './phone';

const phone = startPhone();
const { button, tab, text } = phone;
const { fill, confirm, fillApplication, submitApplication, signAtWechat } = merchantSteps(phone);
const SUBMIT = 'POST /merchant-payment-profiles/communities/{id}/wechat-partner/application/submit';

test('an owner applies for a merchant account, is rejected, corrects the application and signs', async () => {
  const { world } = phone.sandbox;
  const { birds } = world.communities;
  await phone.signIn(world.accounts.named('苇间'));
  await tab('我的').click();
  await button('社群管理').click();
  await button(/收款开通/).click();
  await text('尚未建立商户资料').waitFor();
  await button('填写或补充申请资料').click();
  await text('沙盒替身：浏览器无法阻止截屏，手机上会阻止').waitFor();

  await fillApplication('观鸟测试');
  await submitApplication();
  world.later.decide('merchant application');
  await confirm('查询微信最新状态', '当前微信申请：微信审核未通过');

  await tab('经营信息').click();
  await fill({ 微信支付页商户简称: '湿地观鸟' });
  await submitApplication();
  world.later.decide('merchant application');
  await confirm('查询微信最新状态', '当前微信申请：需要完成微信确认');

  await signAtWechat();
  expect(world.merchants.of(birds.id)).not.toBeNull();
});

test('a submission whose reply is lost shows as it stands after a restart, and is not sent again', async () => {
  const { world, faults, sent } = phone.sandbox;
  const { reading } = world.communities;
  world.merchantApplications.of(reading).application!.status = 'draft';
  const earlier = sent(SUBMIT).length;
  await phone.signIn();
  await phone.restart(`#merchant/${reading.id}`);
  await button('填写或补充申请资料').click();
  faults.once(SUBMIT, { lost: 'after' });
  await confirm('提交微信审核', '办理结果尚未确认，请查询原申请；不会自动重提或创建新申请');

  await phone.restart(`#merchant/${reading.id}`);
  await button('填写或补充申请资料').click();
  await text('上次办理结果未确认，仅查询原申请，不自动重提；请联系支持人员核对原请求').waitFor();
  await text('当前微信申请：微信审核中').waitFor();
  expect(await button('提交微信审核').isDisabled()).toBe(true);
  expect(sent(SUBMIT)).toHaveLength(earlier + 1);
});
