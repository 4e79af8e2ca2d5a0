/*
 * Buys diamonds through the app and a cashier's window, which a test can pay in, leave, or close.
 * `openWallet` fixes the balance at the start and returns a finder for later balances, so the
 * tests don't depend on what the member already owns. The second test works on a single order and
 * opens the cashier for it again and again.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text, cashierAfter } = phone;
const { accounts, cashier, diamonds } = phone.sandbox.world;

/** Opens the wallet; the answer finds its balance once it has grown by so much. */
async function openWallet() {
  // Read once, before buying. With 500 at the start, `balance(3000)` looks for "3500" and
  // `balance(6000)` for "6500", both counted from the same start.
  const { availableDiamonds: before } = diamonds.of(accounts.lin.id);
  const balance = (bought: number) => text(String(before + bought));
  await phone.signIn();
  await phone.restart('#diamonds');
  await balance(0).waitFor();
  await button('¥30.00 · 3000 钻').click();
  return balance;
}

const payAgain = () => cashierAfter(button('继续原单支付'));

test('a member buys diamonds at the cashier, and again when WeChat never comes back', async () => {
  const balance = await openWallet();
  const first = await cashierAfter(button('微信充值'));
  await button('充值暂未开放').waitFor();
  await first.leaveBy('付款');
  await text('已确认到账').waitFor();
  await balance(3000).waitFor();

  const second = await cashierAfter(button('微信充值'));
  await second.button('失联，尚未付款').click();
  expect(await text('已确认到账').count()).toBe(0);
  // The payment arrives without the cashier leading back to the app, so the wallet has to learn of
  // it after the restart.
  await second.button('补付').click();
  await second.text(/^收到 2 笔付款/).waitFor();
  await phone.restart('#diamonds');
  await text('已确认到账').waitFor();
  await balance(6000).waitFor();
  // Two orders, each paid once, and no payment turned away.
  expect([cashier.payments, cashier.refusedPayments]).toEqual([2, 0]);
  await phone.tab('动态').click();
  await expect.poll(() => text(/已支付 ¥30\.00。$/).count()).toBe(2);
});

test("a purchase whose reply is lost is found again, and outlives the closing of the cashier's window", async () => {
  const { faults, sent } = phone.sandbox;
  const purchase = 'POST /me/diamonds/purchases';
  // The test above has bought as well, so requests are counted from here.
  const before = sent(purchase).length;
  const balance = await openWallet();
  faults.once(purchase, { lost: 'after' });
  await button('微信充值').click();
  await expect.poll(() => sent(purchase).length).toBe(before + 1);
  await button('查询原充值单').click();
  await text('原单报价 ¥30.00 · 3000 钻').waitFor();

  await (await payAgain()).close();
  const lost = await payAgain();
  await lost.button('失联，尚未付款').click();
  await lost.button('补付').waitFor();
  await lost.close();
  // The third window for the same order is the first that pays: the balance grows by 3000 once,
  // from one purchase request.
  await (await payAgain()).leaveBy('付款');
  await balance(3000).waitFor();
  expect(sent(purchase)).toHaveLength(before + 1);
});
