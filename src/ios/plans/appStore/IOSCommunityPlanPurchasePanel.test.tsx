import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, isEnabled, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppStore } from '../../../platform/appStore.node';
import { noAppStore } from '../../../platform/noAppStore';
import { setOpenPaths } from '../../../platform/shutPaths.web';
import type { StorePurchaseContext } from '../../store/storePurchases';
import { StorePurchases } from '../../store/useStorePurchases';
import { appStoreClient, planId, planScope, scriptedStore } from '../../testing/planBuyer';
import { IOSCommunityPlanPurchasePanel } from './IOSCommunityPlanPurchasePanel';
import { planStorePort } from './planStorePort';

const PRICE = '查看专业版购买价格';
const QUERY = '查询购买与生效状态';
const workspace = {
  currentPlan: { id: planId('growth'), rank: 1 },
  plans: [
    { id: planId('professional'), name: '专业版', rank: 2, priceMinor: 1, active: true, current: false },
  ],
};

async function owner() {
  const sandbox = connectSandbox();
  const scope = planScope(sandbox.world, await sandbox.signIn());
  const store = scriptedStore(scope.accountId);
  const onRefresh = vi.fn();
  function show(props = {}) {
    const context: Partial<StorePurchaseContext> = {
      ownerUserId: scope.accountId,
      connected: true,
      pending: store.pending,
      getPending: () => store.pending,
    };
    return render(
      <StorePurchases value={context as StorePurchaseContext}>
        <IOSCommunityPlanPurchasePanel
          {...{ ...scope, workspace, onRefresh }}
          owner
          paused={false}
          {...props}
        />
      </StorePurchases>,
    );
  }
  return { ...sandbox, scope, store, onRefresh, show };
}

test('switched off, an owner can press nothing, and a member sees no button', async () => {
  const { show } = await owner();
  const { unmount } = show();
  await screen.findByText(/^年度方案暂时无法购买，当前无法付款/);
  expect([PRICE, QUERY, '查询 App Store 付款记录'].filter(isEnabled)).toEqual([]);
  unmount();
  show({ owner: false });
  await screen.findByText('仅当前社群主可购买年度方案或查询相关购买记录。');
  expect(screen.queryByText(QUERY)).toBeNull();
});

test('switched on, a no writes nothing, and a yes ends at the guard with a record that can be queried', async () => {
  setOpenPaths(['iosCommunityPlanPurchaseEnabled']);
  const { show, sent, onRefresh } = await owner();
  show();
  await press(PRICE);
  await answer('取消');
  await press(PRICE);
  await answer('继续查看价格');
  await screen.findByText(/^已有购买记录，当前暂不能开始另一笔购买/);
  await press(QUERY);
  await screen.findByText(/^暂未找到这次购买的订单/);
  await waitFor(() => expect(isEnabled(QUERY)).toBe(true));
  expect([isEnabled(PRICE), sent('POST').length]).toEqual([false, 0]);
  expect(onRefresh).toHaveBeenCalledOnce();
});

test('a payment that was cancelled inside the app is offered again, but not where the panel only queries', async () => {
  setOpenPaths(['iosCommunityPlanPurchaseEnabled']);
  const { show, world, scope, store, faults } = await owner();
  store.cancels = true;
  await expect(
    appStoreClient(world, scope.token, { store: store.port }).purchase(new AbortController().signal),
  ).rejects.toThrow();
  const { unmount } = show({ recoveryOnly: true });
  await screen.findByText(/^这笔购买在 App 内取消/);
  expect(screen.queryByText('继续这笔付款')).toBeNull();
  unmount();

  show();
  faults.once('GET /communities/{id}/plan', { change: 'plans.2.adminSeats', to: 1 });
  await press(await screen.findByText('继续这笔付款'));
  await screen.findByText('暂时无法确认社群版本或有效期，请刷新后重试。');
});

test('the port takes a product only when the App Store has exactly one of that id', async () => {
  const { product } = scriptedStore('');
  const found = async (...products: (typeof product)[]) => {
    setAppStore({ ...noAppStore, products: async () => products });
    return planStorePort(
      () => null,
      () => true,
    ).loadProduct(product.id);
  };
  expect(await found({ ...product, platform: 'android' }, product)).toBe(product);
  expect(await found(product, product)).toBeNull();
});
