import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;

test('a member buys diamonds at the cashier, and again when WeChat never comes back', async () => {
  const { accounts, cashier, diamonds } = phone.sandbox.world;
  const { availableDiamonds: before } = diamonds.of(accounts.lin.id);
  const balance = (bought: number) => text(String(before + bought));
  await phone.signIn();
  await phone.restart('#diamonds');
  await balance(0).waitFor();

  await button('¥30.00 · 3000 钻').click();
  const opened = phone.page.waitForEvent('popup');
  await button('微信充值').click();
  const beside = await opened;
  await button('充值暂未开放').waitFor();
  await beside.getByRole('button', { name: '付款', exact: true }).click();
  await text('已确认到账').waitFor();
  await balance(3000).waitFor();

  await button('微信充值').click();
  await beside.getByRole('button', { name: '失联，尚未付款' }).click();
  await beside.getByRole('button', { name: '补付' }).click();
  await phone.restart('#diamonds');
  await text('已确认到账').waitFor();
  await balance(6000).waitFor();
  expect([cashier.payments, cashier.refusedPayments]).toEqual([2, 0]);
});
