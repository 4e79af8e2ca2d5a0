import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectManager } from '../../management/testing/connectManager';
import { setAppState } from '../../platform/appLifecycle.node';
import { AndroidMerchantOnboardingScreen } from './AndroidMerchantOnboardingScreen';
import { JOURNEY } from '../testing/applicant';

async function open() {
  const sandbox = await connectManager();
  const navigate = vi.fn();
  const page = async () => (
    <AndroidMerchantOnboardingScreen
      {...sandbox.scope}
      access={await sandbox.readAccess()}
      navigate={navigate}
    />
  );
  return { ...sandbox, navigate, page };
}

test('a right that goes during the read hides the progress, and the next context refuses the page', async () => {
  const { page, faults, sent, owner, navigate, community } = await open();
  const answer = faults.hold(JOURNEY);
  const { rerender } = render(await page());
  await waitFor(() => expect(sent(JOURNEY)).toHaveLength(1));
  owner.capabilities = ['finance.manage'];
  answer();
  await screen.findByText('未获得商户办理授权，请联系管理员或社群主');
  expect(screen.queryByText('当前商户')).toBeNull();

  rerender(await page());
  expect(screen.queryByText('填写或补充申请资料')).toBeNull();
  await press('返回社群管理');
  expect(navigate).toHaveBeenCalledWith('management', community.id);
});

test('refreshing and a return to the app read again and leave the open editor its input', async () => {
  const { page, world, community } = await open();
  const { application } = world.merchantApplications.of(community);
  render(await page());
  await screen.findByText('对公账户 · 支付机构审核中');
  await press('填写或补充申请资料');
  fireEvent.change(await screen.findByLabelText('经营类目'), { target: { value: '旧书' } });
  expect(screen.queryByText('开票主体绑定')).toBeNull();

  application!.status = 'closed';
  await press('刷新已保存进度');
  await screen.findByText('微信申请：申请已关闭');
  act(() => setAppState('background'));
  application!.status = 'reviewing';
  act(() => setAppState('active'));
  await screen.findByText('微信申请：微信审核中');
  screen.getByDisplayValue('旧书');
});

test('the binding page is left only once it is idle, and the progress is not read again', async () => {
  const { page, faults, sent } = await open();
  render(await page());
  await screen.findByText('当前商户');
  const answer = faults.hold('GET /account/access-context');
  await press('开票主体绑定');
  const back = () => press(screen.getAllByLabelText('返回收款开通')[0]!);
  await back();
  expect(screen.queryByText('当前商户')).toBeNull();
  answer();
  await waitFor(() =>
    expect(screen.getAllByLabelText('返回收款开通').at(-1)?.getAttribute('aria-disabled')).toBeNull(),
  );
  await back();
  screen.getByText('当前商户');
  expect(sent(JOURNEY)).toHaveLength(1);
});
