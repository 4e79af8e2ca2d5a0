import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { startPhone } from './phone';

const phone = startPhone();
const button = (name: string) => phone.page.getByRole('button', { name });

/** Kills the app, and starts it again with the page on show. */
async function startAtDiamonds() {
  await phone.page.goto('about:blank');
  await phone.page.goto(`${PRODUCTION_WEB_ORIGIN}/#diamonds`);
}

test('a member buys diamonds at the cashier, and again when WeChat never comes back', async () => {
  const { accounts, cashier, diamonds } = phone.sandbox.world;
  const { availableDiamonds: before } = diamonds.of(accounts.lin.id);
  const balance = (bought: number) => phone.page.getByText(String(before + bought), { exact: true });
  await phone.signIn();
  await startAtDiamonds();
  await balance(0).waitFor();

  await button('¥30.00 · 3000 钻').click();
  const opened = phone.page.waitForEvent('popup');
  await button('微信充值').click();
  const beside = await opened;
  await button('充值暂未开放').waitFor();
  await beside.getByRole('button', { name: '付款', exact: true }).click();
  await phone.page.getByText('已确认到账').waitFor();
  await balance(3000).waitFor();

  await button('微信充值').click();
  await beside.getByRole('button', { name: '失联，尚未付款' }).click();
  await beside.getByRole('button', { name: '补付' }).click();
  await startAtDiamonds();
  await phone.page.getByText('已确认到账').waitFor();
  await balance(6000).waitFor();
  expect([cashier.payments, cashier.refusedPayments]).toEqual([2, 0]);
});
