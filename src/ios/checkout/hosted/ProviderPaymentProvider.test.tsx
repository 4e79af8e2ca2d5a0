import { render, renderHook, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unpaidHostedOrder } from '../../testing/unpaidHostedOrder';
import { ProviderPaymentProvider } from './ProviderPaymentProvider';
import { type ProviderPaymentContext, useProviderPayments } from './useProviderPayments';

const STATUS = 'GET /payments/yeepay/orders/{id}';

async function showUnpaid() {
  const sandbox = connectSandbox();
  const { accounts, sessions } = sandbox.world;
  const { stored, pay } = unpaidHostedOrder(sandbox.world);
  for (const [key, text] of Object.entries(stored)) await storage.write(key, text);
  const onCompleted = vi.fn(async () => {});
  let payments!: ProviderPaymentContext;
  function Inside() {
    payments = useProviderPayments();
    return null;
  }
  const tree = (account = accounts.lin) => (
    <ProviderPaymentProvider token={sessions.open(account)} userId={account.id} onCompleted={onCompleted}>
      <Inside />
    </ProviderPaymentProvider>
  );
  const { rerender } = render(tree());
  await screen.findByText('付款结果还没确认，请查询原订单，先不要重复付款');
  return {
    ...sandbox,
    pay,
    onCompleted,
    payments: () => payments,
    switchAccount: () => rerender(tree(accounts.chen)),
  };
}

test('a payment from an earlier life is asked about at each return, until it is confirmed', async () => {
  const { pay, faults, onCompleted, payments } = await showUnpaid();
  pay();
  faults.once(STATUS, { refuse: 403 });
  await leaveAndReturn();
  await screen.findByText('当前账号不能执行此操作，请确认账号或联系管理员');
  expect(onCompleted).not.toHaveBeenCalled();

  await press('核验状态');
  await screen.findByText('支付已确认，社群会员已开通');
  expect(onCompleted.mock.calls).toEqual([[payments().lastCompleted]]);
  await press('知道了');
  expect(screen.queryByText('支付已确认，社群会员已开通')).toBeNull();
});

test("another account can neither pay nor ask about the first one's order", async () => {
  const { switchAccount, payments, sent } = await showUnpaid();
  switchAccount();
  await leaveAndReturn();
  await press('核验状态');
  const intent = { order: { id: 'o' }, payment: { id: 'p', channel: 'wechat' } };
  await expect(
    payments().startProviderPayment({ intent, successMessage: '好', targetScreen: 'plaza' }),
  ).rejects.toThrow('其他账号存在未完成支付，请切换回原账号处理');
  expect(sent(STATUS)).toHaveLength(1);
});

test('outside the provider there are no payments', () => {
  expect(() => renderHook(useProviderPayments)).toThrow(
    'useProviderPayments 必须在 ProviderPaymentProvider 内使用',
  );
});
