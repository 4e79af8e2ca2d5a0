import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { securePaymentStorage as storage } from '../../core/session/sessionStorage';
import { answer, leaveAndReturn, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { dialogs, openDialog } from '../../platform/dialogs';
import { pendingPurchaseKey } from './provider/pendingStorage';
import { StorePurchaseProvider } from './StorePurchaseProvider';
import type { StorePurchaseContext } from './storePurchases';
import { connectStore } from '../testing/connectStore';
import { sale } from '../testing/olderPurchases';
import { useStorePurchases } from './useStorePurchases';

const CANCELLED = '已取消本次购买，未发放任何权益';
const LEGACY_KEY = 'zentrova_pending_store_purchase_v2';
const order = { ...sale, kind: 'commerce', googleObfuscatedAccountId: 'g' } as const;

async function show(stored: (userId: string) => Record<string, string> = () => ({})) {
  const sandbox = connectSandbox();
  const { lin } = sandbox.world.accounts;
  for (const [key, text] of Object.entries(stored(lin.id))) await storage.write(key, text);
  connectStore();
  let store!: StorePurchaseContext;
  const onCompleted = vi.fn();
  function Inside() {
    store = useStorePurchases();
    return null;
  }
  const tree = (account: typeof lin) => (
    <StorePurchaseProvider
      token={sandbox.world.sessions.open(account)}
      userId={account.id}
      onCompleted={onCompleted}
    >
      <Inside />
    </StorePurchaseProvider>
  );
  const { rerender } = render(tree(lin));
  const checkout = () => store.applePurchaseV2!.getSnapshot();
  await waitFor(() => expect([checkout().prices.size > 0, checkout().busy]).toEqual([true, false]));
  return {
    ...sandbox,
    onCompleted,
    checkout,
    key: pendingPurchaseKey(lin.id),
    store: () => store,
    restart() {
      rerender(null);
      rerender(tree(lin));
    },
    switchTo: (account: typeof lin) => rerender(tree(account)),
    buyDiamonds: () => act(() => store.applePurchaseV2!.start(checkout().packs[0]!)),
    async startOrder() {
      const started = store.startPurchase(order).catch((error: unknown) => error);
      await waitFor(() => expect(openDialog()).toBeTruthy());
      return { started };
    },
  };
}

test('a declined price leaves no record', async () => {
  const { startOrder, key, world } = await show();
  await startOrder();
  expect(openDialog()).toMatchObject({
    title: '确认 Google Play 购买',
    message:
      '420 钻\nGoogle Play 本地化价格：¥6.00\n付款完成后仍须由Zentrova服务器验签，验签成功才会发放权益。',
  });
  await answer('取消');
  await screen.findByText(CANCELLED);
  await press('知道了');
  expect([screen.queryByText(CANCELLED), await storage.read(key), world.appStore.sheets]).toEqual([
    null,
    null,
    [],
  ]);
});

test('a payment whose confirmation the guard refuses stays unfinished, and blocks other orders', async () => {
  const { startOrder, store, world, sent } = await show();
  await startOrder();
  await answer('继续购买');
  const asking = await screen.findByText('请在 Google Play 系统窗口完成付款');
  const retried = store().retryPending();
  await waitFor(() => expect(openDialog()).toBeTruthy());
  await answer('继续购买');
  await act(() => retried);
  const [second, first] = world.appStore.sheets;
  world.appStore.decide(first!, 'buy');
  await waitFor(() => expect(asking.textContent).not.toContain('系统窗口'));
  // The other sheet of a paid order is cancelled, and the order looked at again.
  world.appStore.decide(second!, 'cancel');
  await act(() => store().retryPending());
  screen.getByText('继续处理');
  await expect(store().startPurchase({ ...order, recordId: 'other' })).rejects.toThrow(
    '已有一笔未完成购买，请先完成或恢复该订单',
  );
  expect(world.appStore.charges).toMatchObject([{ finished: false }]);
  expect(sent('POST')).toEqual([]);
});

test("a price that is accepted after a change of account isn't charged, and its record waits for its owner", async () => {
  const { startOrder, switchTo, world, store } = await show();
  const { started } = await startOrder();
  switchTo(world.accounts.chen);
  await answer('继续购买');
  expect(await started).toMatchObject({ message: 'IOS_PURCHASE_SESSION_CHANGED' });
  expect([store().pending, world.appStore.sheets]).toEqual([null, []]);
  switchTo(world.accounts.lin);
  await screen.findByText('正在恢复上次未完成的平台购买…');
});

test("the phone's old record moves to its owner, and leads to what was bought", async () => {
  const { onCompleted, key } = await show((ownerUserId) => ({
    [LEGACY_KEY]: JSON.stringify({ ...order, version: 2, ownerUserId, platform: 'android', confirmed: true }),
  }));
  await press('继续处理');
  await press('立即使用');
  expect(onCompleted).toHaveBeenCalledWith(expect.objectContaining({ targetScreen: 'diamonds' }));
  expect([await storage.read(LEGACY_KEY), await storage.read(key)]).toEqual([null, null]);
});

test("a stored record that can't be read keeps diamonds off the store, and outlives their cancelling", async () => {
  const { buyDiamonds, world, key } = await show();
  await storage.write(key, '{');
  await buyDiamonds();
  expect(world.appStore.sheets).toEqual([]);
  await storage.remove(key);
  await buyDiamonds();
  await storage.write(key, '{');
  world.appStore.decide(world.appStore.sheets[0]!, 'cancel');
  await screen.findByText(CANCELLED);
  expect(await storage.read(key)).toBe('{');
});

test('diamonds that were left pending and approved later are credited at the return to the app', async () => {
  const { buyDiamonds, world, store, checkout } = await show();
  world.appStore.next = ['leave pending'];
  await buyDiamonds();
  await screen.findByText('知道了');
  world.appStore.charge(world.appStore.sheets[0]!);
  await leaveAndReturn();
  await waitFor(() => expect(store().iosLedgerRevision).toBe(1));
  expect(checkout()).toMatchObject({ pending: null, message: '原交易已核验，请以账户余额和流水为准' });
});

test('diamonds that the store reports at the next start are credited, and the packs are on sale again', async () => {
  const { buyDiamonds, world, restart, store, checkout } = await show();
  world.appStore.next = ['deliver after a restart'];
  await buyDiamonds();
  restart();
  await waitFor(() => expect([store().iosLedgerRevision, checkout().prices.size > 0]).toEqual([1, true]));
  expect(world.appStore.charges).toMatchObject([{ finished: true }]);
});

test('diamonds that were paid are credited on a phone that has no record of them', async () => {
  const { buyDiamonds, world, store } = await show();
  world.appStore.next = ['deliver after a restart'];
  await buyDiamonds();
  await storage.remove(`zentrova_apple_checkout_v2_api_zentrova_example_${store().ownerUserId}`);
  await leaveAndReturn();
  await waitFor(() => expect(store().iosLedgerRevision).toBe(1));
  expect(world.appStore.charges).toMatchObject([{ finished: true }]);
});

test("an order that is paid but not confirmed doesn't go to the store again", async () => {
  const { startOrder, store, world } = await show();
  world.appStore.next = ['deliver after a restart'];
  const { started } = await startOrder();
  await answer('继续购买');
  await started;
  await act(() => store().startPurchase(order));
  expect([openDialog(), world.appStore.sheets.length]).toEqual([null, 1]);
});

test.each(['继续购买', '取消'])(
  'a payment that comes while the price is asked again is neither repeated nor forgotten by %s',
  async (choice) => {
    const { startOrder, store, world, key } = await show();
    await startOrder();
    await answer('继续购买');
    const banner = await screen.findByText('请在 Google Play 系统窗口完成付款');
    const retried = store().retryPending();
    await waitFor(() => expect(openDialog()).toBeTruthy());
    world.appStore.decide(world.appStore.sheets[0]!, 'buy');
    await waitFor(() => expect(banner.textContent).not.toContain('系统窗口'));
    await answer(choice);
    await act(() => retried);
    expect([world.appStore.sheets.length, await storage.read(key)]).toEqual([1, expect.any(String)]);
  },
);

test('a double tap on an unpaid order opens one sheet', async () => {
  const { world, store } = await show((ownerUserId) => ({
    [pendingPurchaseKey(ownerUserId)]: JSON.stringify({
      ...order,
      version: 3,
      ownerUserId,
      platform: 'android',
    }),
  }));
  vi.spyOn(dialogs, 'show').mockResolvedValue(1);
  await act(() => Promise.all([store().retryPending(), store().retryPending()]));
  expect(world.appStore.sheets).toHaveLength(1);
});
