import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Account } from '../../../sandbox/world/accounts';
import { isEnabled, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { useAndroidCommerceAvailability } from '../commerceAvailability/useAndroidCommerceAvailability';
import { AndroidDiamondEntry, type AndroidDiamondEntryProps } from './AndroidDiamondEntry';

/** As the shell shows the page: whether money may move changes whenever WeChat covers the app. */
function Shell(props: AndroidDiamondEntryProps) {
  const enabled = useAndroidCommerceAvailability(props.accountId, props.token);
  return <AndroidDiamondEntry {...props} transactionsEnabled={enabled} />;
}

type Sandbox = ReturnType<typeof connectSandbox>;

async function open(prepare: (sandbox: Sandbox) => Account | void = () => {}) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  connectWechat();
  const account = prepare(sandbox) ?? sandbox.world.accounts.lin;
  const token = await sandbox.signIn(account);
  const navigate = vi.fn();
  const page = (more: Partial<AndroidDiamondEntryProps> = {}) => (
    <Shell accountId={account.id} token={token} navigate={navigate} {...more} />
  );
  const { rerender } = render(page());
  return { ...sandbox, navigate, rerender, page };
}

const line = (text: string) => screen.findByText((_, element) => element?.textContent === text);

test('shows what a member has, every movement and what was bought', async () => {
  const { navigate } = await open();
  await screen.findByText('7214');
  screen.getByText('累计充值：8000 钻 · 累计打赏：86 钻');
  await line('付费图文解锁 · -500 钻');
  await line('课程退钻 · +1280 钻');
  await screen.findByText('周末木工体验');

  expect(screen.queryByText('年度会员纪念册')).toBeNull();
  await press('更多订单');
  await screen.findByText('年度会员纪念册');
  expect(screen.queryByRole('button', { name: '更多订单' })).toBeNull();

  for (const name of ['返回', '查看我的订单', '收益与提现记录']) await press(name);
  expect(navigate.mock.calls).toEqual([['account'], ['orders'], ['earnings']]);
});

test('a recharge is seen credited without a tap, once', async () => {
  const { world, sent } = await open();
  await screen.findByText('7214');
  await press('¥10.00 · 1000 钻');
  await press('微信充值');
  await screen.findByRole('button', { name: '充值暂未开放' });
  world.cashier.decide(world.cashier.openings[0]!, 'pay');

  await screen.findByText('已确认到账');
  await screen.findByText('8214');
  await line('钻石充值 · +1000 钻');
  expect(world.cashier.payments).toBe(1);
  expect(sent('GET /me/diamonds/transactions/page')).toHaveLength(3);
  expect(sent('GET /orders/mine/page')).toHaveLength(2);
  // The amount that was chosen is still there.
  screen.getByText('目录金额 ¥10.00 · 1000 钻；最终金额和钻数以确认页面为准。');
});

test.each([
  ['POST /payment-orders/{id}/attempts', 0, '继续原单支付'],
  ['GET /payment-orders/{id}', 1, '已确认到账'],
])(
  'a recharge whose page is left during %s goes no further until it is back',
  async (route, payments, text) => {
    const { faults, sent, log, rerender, page, world } = await open();
    const answer = faults.hold(route);
    world.cashier.next = ['pay'];
    await press('¥10.00 · 1000 钻');
    await press('微信充值');
    await waitFor(() => expect(sent(route)).toHaveLength(1));
    const { length } = log;
    rerender(<></>);
    answer();
    await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
    expect([log.length, world.cashier.payments]).toEqual([length, payments]);

    rerender(page());
    await screen.findByText(text);
  },
);

test('nothing can be bought before the account is known to be free, nor while no money may move', async () => {
  const { faults, rerender, page } = await open((sandbox) =>
    sandbox.faults.once('GET /me/diamonds', { answer: '{"userId":""}' }),
  );
  await screen.findByText('余额信息暂不完整，请重新加载');
  screen.getByText('账户未确认或受限，暂不可充值。');
  faults.once('GET /me/diamonds', { change: 'accountRestricted', to: true });
  await press('重新加载余额');
  await screen.findByText('账户受限，充值及消费不可用。');
  screen.getByRole('button', { name: '充值暂未开放' });
  await press('刷新账户');
  await screen.findByRole('button', { name: '微信充值' });

  rerender(<AndroidDiamondEntry {...page().props} />);
  await screen.findByText('7214');
  await press('¥10.00 · 1000 钻');
  expect(isEnabled('充值暂未开放')).toBe(false);
});

test.each([
  ['a page that does not fit is read with all before it', { change: 'page', to: 1 } as const, '1'],
  ['a page that got lost is asked for again', { refuse: 409 } as const, '2'],
])('%s', async (_, fault, page) => {
  const { faults, log } = await open();
  await line('付费图文解锁 · -500 钻');
  faults.once('GET /me/diamonds/transactions/page', fault);
  await press('更多流水');
  const retry = await screen.findByText('重新加载');
  expect(screen.queryByText('刷新未完成，以下为上次加载的内容')).toBeNull();
  log.length = 0;
  await press(retry);
  await line('付费图文解锁 · -500 钻');
  expect(log.map(({ query }) => new URLSearchParams(query).get('page'))).toEqual([page]);
});

test('a newcomer finds empty lists', async () => {
  await open(({ world }) => world.accounts.zhou);
  await screen.findByText('暂无钻石流水');
  await screen.findByText('暂无消费订单');
});

test('another session begins anew', async () => {
  const { page, rerender, signIn, world } = await open();
  await screen.findByText('7214');
  const { zhou } = world.accounts;
  rerender(page({ accountId: zhou.id, token: await signIn(zhou) }));
  expect(screen.queryByText('7214')).toBeNull();
  await screen.findByText('累计充值：0 钻 · 累计打赏：0 钻');
  rerender(page({ earnings: true }));
  await screen.findByText('收益方认证');
});
