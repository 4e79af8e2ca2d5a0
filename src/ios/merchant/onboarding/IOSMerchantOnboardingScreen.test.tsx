import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { accountScopedKey, securePaymentStorage } from '../../../core/session/sessionStorage';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { JOURNEY } from '../../../merchant/testing/applicant';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { beforeApplying, merchantOwner } from '../../testing/merchantOwner';
import { IOSMerchantOnboardingScreen } from './IOSMerchantOnboardingScreen';
import { communitySlug, type MerchantContext } from './merchantAccess';

const ACCESS = 'GET /account/access-context';
const VIEWER = '当前只可查看已获授权的申请状态，未显示本机商家准备资料。';
const AGREE = /^同意商户入网及结算协议/;

const loaded = () => screen.findByText('当前申请与主体');

async function open(context: MerchantContext, uploadsEnabled?: boolean) {
  const onExit = vi.fn();
  render(<IOSMerchantOnboardingScreen {...{ context, onExit, uploadsEnabled }} />);
  await loaded();
  return onExit;
}

async function pickLicence(): Promise<void> {
  willPickFiles([{ name: '执照.pdf', content: '%PDF-1.7' }]);
  await press('选择办理材料');
  await screen.findByText('执照.pdf · 1 KB · 尚未上传');
}

test('an open merchant collects directly, and a failed read of that leaves the journey standing', async () => {
  const { context, faults } = await merchantOwner();
  await open(context);
  screen.getByText('已读取到本社群微信 APP 直接收款能力');
  screen.getByText('当前环节：开户流程完成');
  faults.once('GET /merchant-payment-capabilities/communities/{id}', { refuse: 500 });
  await press('刷新商家办理状态');
  await screen.findByText('收款能力暂未读取成功');
});

test.each([
  ['currentCommunity.membershipRole', 'admin', 1],
  ['currentCommunity.capabilities', ['merchant.manage'], 0],
])('with %s %j the owner’s forms stay away', async (change, to, cards) => {
  const { context, faults } = await merchantOwner();
  for (const _ of ['before', 'after']) faults.once(ACCESS, { change, to });
  render(<IOSMerchantOnboardingScreen context={context} onExit={vi.fn()} />);
  await screen.findByText(cards ? '当前申请与主体' : '当前账号没有这项商家办理权限');
  screen.getByText(VIEWER);
  expect(screen.queryByText('仅保存在本机的准备资料')).toBeNull();
});

test('typed text outlasts another app and a dropped connection, and isn’t left without a question', async () => {
  const { context, faults } = await merchantOwner();
  const onExit = await open(context);
  fill('商户简称', '读书会');
  await press('检查本机基础资料');
  // Beside its button, and not at the top of the long page.
  const last = screen.getByText('清除本机准备资料');
  expect(last.compareDocumentPosition(screen.getByText('请填写完整基础资料'))).toBe(
    Node.DOCUMENT_POSITION_FOLLOWING,
  );
  await leaveAndReturn();
  await loaded();
  faults.once(ACCESS, { lost: 'before' });
  await press('保留本机准备资料');
  await screen.findByText(VIEWER);
  await press('返回商户服务');
  await answer('继续准备');
  await press('刷新商家办理状态');
  await screen.findByDisplayValue('读书会');
  await press('清除本机准备资料');
  await answer('清除本机资料');
  await screen.findByText('本机准备资料已清除，已有商家申请未改变');
  expect(onExit).not.toHaveBeenCalled();
  await press('返回商户服务');
  expect(onExit).toHaveBeenCalledOnce();
});

test('as shipped a material is picked but not sent, and a refresh drops it', async () => {
  await open((await merchantOwner()).context);
  await pickLicence();
  expect(isEnabled('上传所选材料')).toBe(false);
  await press('刷新商家办理状态');
  await loaded();
  expect(screen.queryByText(/执照\.pdf/)).toBeNull();
});

test('an uploaded material stays pending after a restart, and closes what could replace it', async () => {
  const { context } = beforeApplying(await merchantOwner());
  await open(context, true);
  await pickLicence();
  await press('上传所选材料');
  await screen.findByText(/^材料已传送，等待核验/);
  cleanup();
  await open(context, true);
  screen.getByText('材料传送已完成，等待核验；尚未提交申请');
  screen.getByText('文件类型：PDF · 文件大小：1 KB');
  expect(['选择办理材料', '上传所选材料', '清除本机准备资料'].filter(isEnabled)).toEqual([]);
});

test('damaged records close the forms and the saves, and the journey still shows', async () => {
  const { context } = await merchantOwner();
  const keyOf = (kind: string) =>
    accountScopedKey(`ios_merchant_${kind}${communitySlug(context)}`, context.accountId);
  for (const kind of ['', 'profile_', 'application_']) await securePaymentStorage.write(keyOf(kind), '{');
  await open(context);
  screen.getByText(/^本机准备资料暂时无法读取/);
  expect(isEnabled('保留本机准备资料')).toBe(false);
  await securePaymentStorage.remove(keyOf(''));
  await press('刷新商家办理状态');
  await screen.findByText(/^原主体保存记录无法读取/);
  await screen.findByText(/^原开户保存记录无法读取/);
  expect(isEnabled('读取平台开户草稿')).toBe(false);
});

test('an edit takes the agreement back; the form is kept before the subject is sent; a saved subject reloads the page', async () => {
  setOpenPaths(['merchantSubjectWriteEnabled']);
  const { context, onboarding, sent } = beforeApplying(await merchantOwner());
  await open(context);
  await press('引用已认证主体');
  await press(AGREE);
  fill('经营地址', '杭州市学院路 9 号');
  screen.getByText('同意商户入网及结算协议 · 未选');
  await press(AGREE);
  vi.spyOn(securePaymentStorage, 'write').mockRejectedValueOnce(new Error('full'));
  await press('保存主体资料草稿');
  await answer('确认保存主体草稿');
  await screen.findByText('主体资料操作未完成，请查询当前平台主体后核对');
  expect(sent('PUT')).toEqual([]);
  await press('保存主体资料草稿');
  await answer('确认保存主体草稿');
  await waitFor(() => expect(onboarding.profile?.businessAddress).toBe('杭州市学院路 9 号'));
  await waitFor(() => expect(sent(JOURNEY)).toHaveLength(3));
  await screen.findByText('同意商户入网及结算协议 · 未选');
  await waitFor(() => expect(isEnabled(AGREE)).toBe(true));
  cleanup();
  onboarding.profile!.businessAddress = '杭州市文一路 1 号';
  await open(context);
  screen.getByDisplayValue('杭州市文一路 1 号');
});

test('an address that was taken over follows the platform, and one that was typed stays', async () => {
  const { context, onboarding } = beforeApplying(await merchantOwner());
  const moveTo = (address: string) => (onboarding.profile!.businessAddress = address);
  await open(context);
  await press('清除本机准备资料');
  await answer('清除本机资料');
  await screen.findByText('本机准备资料已清除，已有商家申请未改变');
  await press('引用已认证主体');
  await press('保留本机准备资料');
  await screen.findByText('商家准备资料已保留在本机，未提交平台或微信审核');
  cleanup();
  moveTo('杭州市文一路 1 号');
  const onExit = await open(context);
  screen.getByDisplayValue('杭州市文一路 1 号');
  await press('返回商户服务');
  expect(onExit).toHaveBeenCalledOnce();
  fill('经营地址', '杭州市学院路 9 号');
  moveTo('杭州市文二路 2 号');
  await press('刷新商家办理状态');
  await screen.findByDisplayValue('杭州市学院路 9 号');
});

test('the platform’s base draft is adopted after a question, and can’t be saved even with the flag on', async () => {
  setOpenPaths(['merchantApplicationWriteEnabled']);
  const { context, onboarding, sent, faults } = await merchantOwner();
  onboarding.application!.status = 'draft';
  await open(context);
  await press('读取平台开户草稿');
  await screen.findByText('已读取平台开户草稿；本机填写尚未改变');
  await press('将平台简称与经营范围填入本机');
  await answer('采用');
  screen.getByDisplayValue('城南读书会');
  await press('确认本次开户意愿');
  await press('保存平台开户基础草稿');
  await answer('确认保存草稿');
  await screen.findByText('开户草稿操作未完成，请稍后查询');
  expect(sent('PUT')).toEqual([]);

  faults.once(ACCESS, { refuse: 403 });
  await press('读取平台开户草稿');
  await screen.findByText(VIEWER);
});
