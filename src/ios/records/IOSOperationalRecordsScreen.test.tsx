/*
 * Drives the records screen against a sandbox server, from the access checks through the lists to
 * buying a yearly plan with diamonds. Each test calls `owner` to sign in, may inject a fault, and
 * then calls `show` to render one route. The tests look at the sentences on screen and also at the
 * requests that went out, since several of them are about a request that must not be sent.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { answer, isEnabled, leaveAndReturn, press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { IOS_RELEASE, setOpenPaths } from '../../platform/shutPaths.web';
import { appStoreClient, planScope } from '../testing/planBuyer';
import { IOSOperationalRecordsScreen, type OperationalRecordsProps } from './IOSOperationalRecordsScreen';

drawLowRows();

/**
 * The two sentences are button titles. The two routes below serve both to inject faults and to
 * look up the requests sent.
 */
const QUOTE = '查看专业版钻石报价';
const CONFIRM = '确认钻石购买年度方案';
const BUY = 'POST /communities/{id}/plan-diamond-purchases';
const FEES = 'GET /invoices/communities/{id}/platform-fees';

/**
 * Signing in happens before anything is rendered, so a test can still set faults or change the
 * world between `owner` and `show`.
 */
async function owner() {
  const sandbox = connectSandbox();
  const { token, accountId, communityId } = planScope(sandbox.world, await sandbox.signIn());
  const navigate = vi.fn();
  // The defaults describe an active owner with the finance capability only. `community` overrides
  // single fields of the current community, while `context` is spread last and can replace that
  // community altogether, even with null.
  function show(route: OperationalRecordsProps['screen'], community = {}, context = {}) {
    const currentCommunity: AccessContext['currentCommunity'] = {
      communityId,
      name: '城南读书会',
      membershipRole: 'owner',
      status: 'active',
      capabilities: ['finance.manage'],
      ...community,
    };
    const access: AccessContext = {
      userId: accountId,
      contextVersion: '1',
      communities: [],
      currentCommunity,
      ...context,
    };
    render(<IOSOperationalRecordsScreen screen={route} {...{ token, accountId, access, navigate }} />);
  }
  return { ...sandbox, token, navigate, show };
}

/**
 * For buttons that appear only after a reply has come in.
 */
const pressWhenShown = async (text: string) => press(await screen.findByText(text));

// The cases follow the order of the screen's checks: wrong account, no community, missing
// capability. The last one needs no override, because the default capability doesn't open the
// merchant route.
test.each([
  ['finance', { userId: 'another' }, '正在同步当前账号权限，请稍后重试。'],
  ['finance', { currentCommunity: null }, '请先选择当前社群。'],
  ['merchant', {}, '当前社群未授予此项读取权限。'],
] as const)('%s with the access %j stays closed and reads nothing', async (route, context, sentence) => {
  const { show, log } = await owner();
  show(route, {}, context);
  await screen.findByText(sentence);
  expect(log).toEqual([]);
});

test("the merchant's status leads into the onboarding", async () => {
  const { show } = await owner();
  show('merchant', { capabilities: ['merchant.manage'] });
  await screen.findByText('当前社群商户申请');
  await press('准备商家办理资料');
  await screen.findByText('当前申请与主体');
});

test('bills fail on their own, and stay while the workspace is open', async () => {
  const { show, faults, sent } = await owner();
  // Only the bills are refused, so the invoices must still appear.
  faults.once(FEES, { refuse: 403 });
  show('finance');
  await screen.findByText('服务费账单读取失败：暂时无法加载，请稍后刷新重试');
  await screen.findAllByText(/^票据状态：/);
  // A total of 999 exceeds the rows on the first page, which makes the button for more rows
  // appear. Pressing it must ask for page 2 with the size of 10.
  faults.once(FEES, { change: 'total', to: 999 });
  await press('重新读取服务费账单');
  await pressWhenShown('更多服务费账单');
  await waitFor(() => expect(sent(FEES).at(-1)?.query).toBe('?page=2&pageSize=10'));

  // Counted before the workspace opens, so that a single extra read after closing it fails the
  // test.
  const reads = sent(FEES).length;
  await press('查看订单、退款与结算');
  await pressWhenShown('返回账单与票据');
  await screen.findAllByText('平台服务费记录');
  expect(sent(FEES)).toHaveLength(reads);
});

test('as shipped, the plans show without the quota that failed, and only the recharge can be pressed', async () => {
  const { show, faults, navigate } = await owner();
  // An unknown status fails the quota's check, while the plans come from another request and still
  // show.
  faults.once('GET /communities/{id}/resources', { change: 'status', to: 'odd' });
  show('resources');
  await screen.findByText('当前额度读取失败，请重试');
  screen.getByText('成长版 · 当前');
  screen.getByText(/^钻石购买年度方案暂未开放/);
  expect(isEnabled(QUOTE)).toBe(false);
  await press('查看钻石账户与充值');
  expect(navigate).toHaveBeenCalledWith('diamonds');

  // The fault applied once, so the reading after the return succeeds.
  await leaveAndReturn();
  await screen.findByText(/^资源配置版本 · /);
});

test('the owner of a suspended community is offered no plan', async () => {
  const { show } = await owner();
  // Ownership alone isn't enough: the screen passes `owner` only for an active community.
  show('resources', { status: 'suspended' });
  await screen.findByText(/^仅当前社群主可发起年度购买/);
  expect(screen.queryByText(QUOTE)).toBeNull();
});

test('a purchase that never arrived locks the quotes until the owner has it closed', async () => {
  setOpenPaths('all', IOS_RELEASE);
  const { show, faults } = await owner();
  show('resources');
  await pressWhenShown('查看旗舰版钻石报价');
  await screen.findByText('钻石不足，去充值');
  await press(QUOTE);
  await pressWhenShown(CONFIRM);
  // The purchase is lost before it arrives, so the result stays open and the quotes locked until
  // the check is confirmed.
  faults.once(BUY, { lost: 'before' });
  await answer('确认扣钻');
  await pressWhenShown('查询原年度扣钻结果');
  await screen.findByText(/^原购买结果尚未确认，请继续查询/);
  await press('核对未完成的年度购买');
  expect(isEnabled(QUOTE)).toBe(false);
  await answer('确认核对');
  await screen.findByText('原请求已确认关闭，记录已保留。');
  await waitFor(() => expect(isEnabled(QUOTE)).toBe(true));
});

test('a yes to a quote that has expired meanwhile does nothing', async () => {
  // Fakes only the clock and the timeouts. They also run on by themselves, so that waiting for
  // elements doesn't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  // Registered at once, so the real clock returns even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  setOpenPaths('all', IOS_RELEASE);
  const { show, sent } = await owner();
  show('resources');
  await pressWhenShown(QUOTE);
  await pressWhenShown(CONFIRM);
  // Eleven minutes, 660,000 ms, pass while the confirmation is open.
  await act(() => vi.advanceTimersByTimeAsync(11 * 60_000));
  await answer('确认扣钻');
  screen.getByText('年度报价已过期，请重新获取并确认。');
  expect([screen.queryByText(CONFIRM), sent(BUY)]).toEqual([null, []]);
});

test('an open order for the App Store brings the panel that queries it', async () => {
  setOpenPaths('all', IOS_RELEASE);
  const { show, world, token } = await owner();
  // The order has to exist before the screen opens, because the quote is to run into it.
  await appStoreClient(world, token).purchase(new AbortController().signal);
  show('resources');
  await pressWhenShown(QUOTE);
  await screen.findByText(/^已有年费订单尚未确认/);
  await screen.findByText('历史年费订单查询');
});
