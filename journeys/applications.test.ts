import { expect, test } from 'vitest';

import { membershipOf } from '../sandbox/world/communities';
import { startPhone } from './phone';

const REVIEW = 'POST /communities/{id}/join-applications/{application}/review';

const phone = startPhone();
const { button, text } = phone;

test('an owner approves an application whose reply is lost, and looks at the plan', async () => {
  const { faults, sent, world } = phone.sandbox;
  const { hiking } = world.communities;
  const applicant = world.accounts.byId(world.joinApplications.at(-1)!.applicantId)!;
  async function openApplications() {
    await phone.tab('我的').click();
    await button('社群管理').click();
    await button('社群成员').click();
    await button('入群申请').click();
  }
  await phone.signIn(world.accounts.chen);
  await phone.switchCommunity(hiking.name);
  await openApplications();

  faults.once(REVIEW, { lost: 'after' });
  await button(`通过 ${applicant.nickname}`).click();
  await button('确认').click();
  await button('确认提交').click();
  await text('审核结果尚未确认，说明已保留；请核对原申请，不要重复审核').waitFor();

  await phone.restart();
  await openApplications();
  await button(`核对 ${applicant.nickname} 的审核结果`).click();
  await text('已查到原申请当前处理结果；无法确认是否由本次请求完成').waitFor();
  await text(`${applicant.nickname} · 核对时状态：已通过`).waitFor();
  expect(sent(REVIEW)).toHaveLength(1);
  expect(membershipOf(hiking, applicant.id)?.role).toBe('member');

  await phone.back();
  await text(/^共 \d+ 位成员/).waitFor();
  await phone.back();
  await button('云资源与扩容').click();
  await text('最近订购记录：专业版').waitFor();
  await phone.scrollTo(button('查看年费购买方式'));
  await button('查看年费购买方式').click();
  await button('查看付款信息').waitFor();
});
