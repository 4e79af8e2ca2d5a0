/*
 * Works through the whole account application of a merchant: the subject saved to the platform,
 * four drafts kept on the phone, and a check that joins them. The check runs once where saving is
 * closed and once where it is open. The final save loses its reply, and a query after another
 * restart confirms it.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
const SAVE = 'PUT /merchant-payment-profiles/communities/{id}/wechat-partner/application/draft-v1';

/** A click doesn't wait for a button that is only marked as disabled. */
const press = (name: string | RegExp) =>
  button(name).and(phone.page.locator(':not([aria-disabled=true])')).click();
const fill = (label: string, typed: string) => phone.page.getByLabel(label, { exact: true }).fill(typed);

/**
 * Each form confirms its draft with its own sentence. Waiting for it makes sure the draft is
 * stored before the next form or a restart.
 */
async function keep(name: string, sentence: RegExp): Promise<void> {
  await press(name);
  await text(sentence).waitFor();
}

test('an owner saves the subject, fills in the forms, restarts and passes the check; then saves, loses the reply and looks it up', async () => {
  const bench = `bench/onboarding/${world.communities.birds.id}`;
  await phone.signIn(world.accounts.named('苇间'));
  await phone.restart(`#ios-open/${bench}`);
  await press('经营范围：社群线下服务');
  await fill('法定代表人姓名', '沈苇');
  await fill('经营地址', '杭州市西溪路 518 号');
  await fill('商户简称', '观鸟笔记');
  await press('同意商户入网及结算协议 · 未选');
  await press('保存主体资料草稿');
  // The subject goes to the platform first. The forms below belong to it, and the app later reads
  // their drafts back for this subject.
  await press('确认保存主体草稿');

  await press('填写联系人与开户行');
  await fill('超级管理员邮箱', 'xu@example.com');
  await fill('开户银行名称', '杭州银行');
  await keep('保留联系人与开户行草稿', /^本机草稿已安全保留/);

  await press('填写证件与经营资料');
  await press('负责人证件类型：请选择');
  await press('中国大陆居民身份证');
  await press('负责人证件截止日：长期');
  await fill('负责人证件号码', '33010619800101123x');
  await fill('负责人证件住址', '杭州市西湖区');
  // A real date, since 2020 is a leap year, so the form has to accept it.
  await fill('负责人证件起始日', '2020-02-29');
  await press('确认所选经营范围及开户意愿');
  await keep('保留证件与经营草稿', /^本机证件草稿已安全保留/);

  await press('填写最终受益人资料');
  await press('负责人是唯一最终受益人');
  await keep('保留最终受益人草稿', /^本机受益人草稿已安全保留/);
  await press('准备其他办理材料');
  await keep('保留其他材料草稿', /^本机补充材料草稿已安全保留/);

  // Restarts first, so the check works from the stored drafts and not from what the forms still
  // hold. The prefix decides whether the saving of the full application is open.
  async function check(stage: string): Promise<void> {
    await phone.restart(`${stage}/${bench}`);
    await text(/^已读取此主体的本机补充材料/).waitFor();
    await press('检查完整开户资料');
    await text(/^完整资料已在本机核对/).waitFor();
  }
  await check('#ios');
  await text(/^平台资料保存尚未开放/).waitFor();

  await check('#ios-open');
  faults.once(SAVE, { lost: 'after' });
  await press('保存完整开户资料到平台');
  await press('确认保存');
  await text(/^原保存结果暂未确认/).waitFor();
  // Goes back to the address where saving is closed. An earlier save must still be open to a query
  // there.
  await phone.restart(`#ios/${bench}`);
  await text(/^已读取此主体的本机补充材料/).waitFor();
  await press('查询原资料保存结果');
  await text(/^完整资料已保存到平台/).waitFor();
  // One save in all, and its draft contains the short name that was typed in the subject's form.
  expect(sent(SAVE)).toMatchObject([{ body: { draft: { merchantShortName: '观鸟笔记' } } }]);
});
