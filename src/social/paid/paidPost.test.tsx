/*
 * Drives the page of a post on sale through its buttons and checks what a member would see, with a
 * sandbox as the server. Each test begins with an empty secure store and a new sandbox, and
 * arranges balances, faults or app state around opening the post. Dialogs are answered separately,
 * with the window's focus taken away and given back. The requests sent and the purchases held by
 * the sandbox show whether a debit was attempted or repeated.
 */
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../core/testing/hands';
import { postOnSale } from '../../core/testing/postOnSale';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { connectWechat } from '../../core/testing/wechat';
import { setAppState, setWindowFocus } from '../../platform/appLifecycle.node';
import { openedUrls } from '../../platform/links.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { AndroidPostDetailEntry } from '../posts/AndroidPostDetailEntry';

const PURCHASE = 'POST /posts/{id}/diamond-purchase';
const PAID = '已确认购买结果，正在按最新查看权限显示内容。';
const DOWNLOAD = '下载 行程卡模板.txt';
const SECRET = /只走走过的路/;

let sandbox: ReturnType<typeof connectSandbox>;
const navigate = vi.fn();

beforeEach(() => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  connectWechat();
});

/**
 * Returns the sandbox's own object, so assigning to a field changes what the server reports on the
 * next read.
 */
const wallet = () => sandbox.world.diamonds.of(sandbox.world.accounts.lin.id);
const offer = () => postOnSale(sandbox).post.paid!;

/**
 * Waits only for the heading of the paid part, in its locked or authorised wording. The wallet may
 * still be loading then, so tests that depend on the balance wait for it themselves.
 */
async function openPost(paidContentEnabled = true) {
  const member = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn(), navigate };
  const postId = postOnSale(sandbox).post.id;
  render(<AndroidPostDetailEntry {...member} postId={postId} paidContentEnabled={paidContentEnabled} />);
  await screen.findByText(/^(付费|已授权)内容$/);
}

/** As on a phone, the dialog has the window's focus while it's open. */
async function confirm(button: string, yes = '确认', meanwhile = () => {}) {
  await press(screen.getByRole('button', { name: button }));
  act(() => setWindowFocus(false));
  // Runs while the dialog is open, between the press and the answer, so a test can change the
  // world under a pending question.
  await act(async () => meanwhile());
  await act(async () => pressDialogButton(yes));
  act(() => setWindowFocus(true));
}

async function unlock() {
  await openPost();
  await confirm('钻石支付');
  await screen.findByText(PAID);
}

// The post costs 300 diamonds, so a balance of exactly 300 is enough and leaves 0.
test('a member with just enough diamonds unlocks a post and opens its file', async () => {
  wallet().availableDiamonds = 300;
  await unlock();
  screen.getByText(SECRET);
  expect(wallet().availableDiamonds).toBe(0);
  await confirm(DOWNLOAD, '确认下载');
  await screen.findByText('已打开浏览器，请在浏览器中查看下载结果。再次下载会重新确认权限。');
  expect(openedUrls.at(-1)).toContain('/paid-files/');
});

// Each row breaks one condition and leaves the others met. In the first, 299 diamonds fall one
// short of the price of 300.
test.each<[string, boolean, () => unknown]>([
  ['钻石余额不足，请到钻石账户核对充值能力。', true, () => (wallet().availableDiamonds = 299)],
  ['钻石账户暂被限制，请联系平台客服。', true, () => (wallet().accountRestricted = true)],
  ['当前内部包可核对真实余额与报价，真实扣钻尚未开放。', false, () => {}],
  [
    '此内容暂不支持钻石支付。',
    true,
    () =>
      sandbox.faults.once('GET /posts/paid-capabilities', { change: 'diamondPaymentsEnabled', to: false }),
  ],
])('nothing can be paid: %s', async (status, enabled, arrange) => {
  // Has to come before the page opens, because the page reads the account and capabilities on
  // opening.
  arrange();
  await openPost(enabled);
  await screen.findByText(/^可用余额/);
  screen.getByText(status);
  expect([isEnabled('钻石支付'), screen.queryByText(SECRET)]).toEqual([false, null]);
  // The way to the diamond account is shown for a shortage only; more diamonds would not help in
  // the other cases.
  expect(screen.queryByText('前往钻石账户') !== null).toBe(status.includes('余额不足'));
});

test('an account that could not be read is read again, and a 401 leads to sign-in', async () => {
  const expired = watchSessionExpiry();
  // Refuses a single read, so pressing the button to read again succeeds.
  sandbox.faults.once('GET /me/diamonds', { refuse: 401 });
  await openPost();
  await screen.findByText('钻石余额尚未读取');
  expect([isEnabled('钻石支付'), expired.mock.calls.length]).toEqual([false, 1]);
  await press('重新读取账户');
  await waitFor(() => expect(isEnabled('钻石支付')).toBe(true));
});

test('a purchase that was lost is continued, but not once its offer is another', async () => {
  // The request is lost before the server makes a purchase, so the journal has a record for which
  // no receipt exists.
  sandbox.faults.once(PURCHASE, { lost: 'before' });
  await openPost();
  await confirm('钻石支付');
  await press(await screen.findByText('查询原支付记录'));
  await screen.findByText('继续原支付');
  expect(isEnabled('钻石支付')).toBe(false);

  const { offerId } = offer();
  // The post is now on sale under another offer id, while the journal still names the old one. The
  // page may neither continue that attempt nor start a new payment beside it.
  offer().offerId = sandbox.world.accounts.chen.id;
  // Only the page is unmounted. The secure store stays, so the reopened page finds the same
  // record.
  cleanup();
  await openPost();
  await screen.findByText(/^暂时无法确认这次购买的结果/);
  await screen.findByText(/^可用余额/);
  expect([screen.queryByText('继续原支付'), isEnabled('钻石支付')]).toEqual([null, false]);

  offer().offerId = offerId;
  cleanup();
  await openPost();
  await screen.findByText('继续原支付');
  await confirm('继续原支付');
  await screen.findByText(SECRET);
  // Of the two requests, the lost one and the continued one, only one became a purchase.
  expect(sandbox.world.postPurchases).toHaveLength(1);
});

test('a yes counts for nothing after the app was away', async () => {
  await openPost();
  // Only presses the button and leaves the dialog unanswered, so that the app can go away in
  // between.
  await press('钻石支付');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await screen.findByText('钻石支付');
  await waitFor(() => expect(isEnabled('钻石支付')).toBe(true));
  // The answer belongs to a question asked before the app went away, so it must not send anything.
  await act(async () => pressDialogButton('确认'));
  expect([isEnabled('钻石支付'), sandbox.sent('POST')]).toEqual([true, []]);
});

test('a purchase that the member walked away from is settled on their return', async () => {
  // Holds back the server's reply until answer is called.
  const answer = sandbox.faults.hold(PURCHASE);
  await openPost();
  await confirm('钻石支付');
  // The request must have left before the app goes to the background; otherwise this would test a
  // purchase that was never sent.
  await waitFor(() => expect(sandbox.sent(PURCHASE)).toHaveLength(1));
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  answer();
  await screen.findByText(PAID);
  expect(sandbox.sent(PURCHASE)).toHaveLength(1);
});

test('a receipt outweighs a later failure, and a revoked one hides what the post still shows', async () => {
  await unlock();
  // The receipt can't be read this time, but the paid outcome already known is kept, and the
  // message only says that the refresh failed.
  sandbox.faults.once('GET /posts/{id}/diamond-purchase', { refuse: 403 });
  await press('查询原支付记录');
  await screen.findByText('已确认购买结果，但内容或账户暂未刷新，请查询原支付记录，不要再次支付。');
  // Changes the receipt alone. The post itself still says that it is unlocked, and the revoked
  // outcome has to override that.
  sandbox.faults.once('GET /posts/{id}/diamond-purchase', { change: 'status', to: 'revoked' });
  await press('查询原支付记录');
  await screen.findByText('原购买已撤销，不再授予阅读权限，请勿重复支付。');
  expect([screen.queryByText(SECRET), isEnabled('钻石支付')]).toEqual([null, false]);
});

test('a download that finds the right gone locks the post', async () => {
  await unlock();
  // beforeEach doesn't empty this list, so the test compares its length instead of expecting none.
  const opened = openedUrls.length;
  // The right is withdrawn while the dialog is open, after the page had offered the download. The
  // refusal must therefore come from the check made when downloading.
  await confirm(DOWNLOAD, '确认下载', () => (sandbox.world.postPurchases[0]!.status = 'revoked'));
  await screen.findByText('当前价格：300 钻');
  expect([screen.queryByText(SECRET), openedUrls.length]).toEqual([null, opened]);
});

test('WeChat is offered, but this build sends no order for a post', async () => {
  await openPost();
  await press('支付与权益详情');
  screen.getByText('人民币标价：¥3.00（不代表 APP 支付已开放）');
  await press('查看付款信息');
  await screen.findByText('原订单尚未确认付款，可重新核对付款信息；请勿重复下单。');
  expect([isEnabled('钻石支付'), sandbox.sent('POST')]).toEqual([true, []]);
});

test('where money may not move, the conditions of WeChat are only told', async () => {
  // Fails one check of the conditions, so the recheck below gets a real answer.
  sandbox.faults.once('GET /commerce/app-capabilities', { refuse: 500 });
  await openPost(false);
  await press('支付与权益详情');
  await screen.findByText('暂时无法检查微信付款条件，请重新检查；不会发起付款。');
  await press('重新检查微信付款条件');
  await screen.findByText('当前为测试模式，仅核对付款条件，不会创建订单或发起付款。');
  sandbox.world.payments.closedMerchants.add(postOnSale(sandbox).post.communityId);
  // Returning to the app makes the page check again, which is how it learns that the merchant has
  // closed.
  act(() => setAppState('active'));
  await screen.findByText('此内容暂未开放微信付款，请查看已有订单或选择其他已开放方式。');
  await press('查看我的订单');
  expect(navigate).toHaveBeenCalledWith('orders');
});
