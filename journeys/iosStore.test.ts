import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults } = phone.sandbox;
const BENCH = '#ios-open/bench/store';

const enabled = (name: string) => button(name).and(phone.page.locator(':not([aria-disabled=true])'));
const balance = () => world.diamonds.of(world.accounts.lin.id).availableDiamonds;

test("diamonds paid at the store's sheet are credited once, though the app is killed there and a reply is lost", async () => {
  const before = balance();
  await phone.signIn();
  await phone.restart(BENCH);
  const sheet = await phone.cashierAfter(enabled('420 钻 · ¥6.00'));
  await sheet.button('购买，重启后通知').click();
  await sheet.text(/已扣款 1 次/).waitFor();
  expect(balance()).toBe(before);

  faults.once('POST /me/apple-purchases/confirm-apple', { lost: 'after' });
  await phone.restart(BENCH);
  await expect.poll(balance, { timeout: 20_000 }).toBe(before + 420);

  await phone.restart(BENCH);
  await expect.poll(() => world.appStore.charges, { timeout: 20_000 }).toMatchObject([{ finished: true }]);

  await phone.restart(BENCH);
  await enabled('420 钻 · ¥6.00').waitFor();
  await text('pending: none').waitFor();
  expect(balance()).toBe(before + 420);
});

test('a purchase that the store reports twice is credited once', async () => {
  await phone.wipe({});
  await phone.signIn();
  await phone.restart(BENCH);
  const before = balance();
  const sheet = await phone.cashierAfter(enabled('2100 钻 · ¥30.00'));
  await sheet.leaveBy('购买，通知两次');
  await text('lastCompleted: 2100 钻').waitFor();
  await text('ledger revision: 1').waitFor();
  expect(balance()).toBe(before + 2100);
});
