import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { IOSWithdrawalScreen } from './IOSWithdrawalScreen';

const NO_PROFILE = '当前账号尚未登记收益方实名资料，不代表可以申请提现。';

async function open(who: 'chen' | 'zhou', submissionEnabled?: boolean) {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const props = { accountId: account.id, token: await sandbox.signIn(account), navigate: vi.fn() };
  const { rerender } = render(<IOSWithdrawalScreen {...props} submissionEnabled={submissionEnabled} />);
  return { ...sandbox, showAsShipped: () => rerender(<IOSWithdrawalScreen {...props} />) };
}

async function openApplication(): Promise<void> {
  await press('企业提现记录');
  await press('准备企业提现申请');
  await screen.findByText('当前申请条件');
  await waitFor(() => expect(isEnabled('提交前核对')).toBe(true));
  fill('提现申请金额', '1500');
}

async function checkAndConfirm(): Promise<void> {
  await press('提交前核对');
  await screen.findByText('申请金额：¥1500.00');
  for (const button of screen.getAllByText(/^请确认：/)) await press(button);
}

test('a failed read of the profile isn’t taken for none', async () => {
  const { faults } = await open('zhou');
  await screen.findByText(NO_PROFILE);
  faults.once('GET /me/kyc', { refuse: 403 });
  await press('重新读取实名资料');
  await screen.findByText(/^当前账号不能执行此操作/);
  expect(screen.queryByText(NO_PROFILE)).toBeNull();
});

test('as shipped an application ends at its check, and an unsaved amount isn’t left without a question', async () => {
  const { sent } = await open('chen');
  await openApplication();
  await checkAndConfirm();
  expect(isEnabled('确认提交申请')).toBe(false);
  fill('提现申请金额', '1600');
  expect(screen.queryByText('逐项确认')).toBeNull();
  await press('返回收益与提现');
  await answer('继续准备');
  await press('返回收益与提现');
  await answer('离开');
  screen.getByText('准备企业提现申请');
  expect(sent('POST')).toEqual([]);
});

test('a company applies, and what it types for the invoice outlasts a look at another app', async () => {
  const { showAsShipped } = await open('chen', true);
  await openApplication();
  await checkAndConfirm();
  await press('确认提交申请');
  await press('准备本单企业发票');
  await waitFor(() => expect(isEnabled('选择发票PDF')).toBe(true));
  fill('发票号码', '12345678');
  await leaveAndReturn();
  await screen.findByText('待上传企业发票');
  screen.getByDisplayValue('12345678');
  screen.getByDisplayValue('1500.00');
  showAsShipped();
  await screen.findByText('本版可准备票据并保存本机草稿，实际上传和提交尚未开放。');
});

test('an application that meets an expired session leads to sign-in', async () => {
  const { faults } = await open('chen', true);
  const expired = watchSessionExpiry();
  await openApplication();
  await checkAndConfirm();
  faults.once('POST /me/corporate-withdrawals', { refuse: 401 });
  await press('确认提交申请');
  await screen.findByText('登录已过期，请重新登录');
  expect(expired).toHaveBeenCalledOnce();
});
