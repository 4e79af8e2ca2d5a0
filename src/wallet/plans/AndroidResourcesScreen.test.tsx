import { act, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { membershipOf } from '../../../sandbox/world/communities';
import { PLANS } from '../../../sandbox/world/plans';
import { apiRequest } from '../../core/api';
import { accessContextPath } from '../../core/session/memberAccess';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import type { AccessContext } from '../../navigation/access';
import { setAppState } from '../../platform/appLifecycle.node';
import { nativeCommerceStorageKey } from '../nativeCommerce/nativeOrderJournal';
import { AndroidResourcesScreen, type AndroidResourcesScreenProps } from './AndroidResourcesScreen';

drawLowRows();

let sandbox: ReturnType<typeof connectSandbox>;
let props: AndroidResourcesScreenProps & { communityId: string };
beforeEach(async () => {
  sandbox = connectSandbox();
  connectWechat();
  const token = await sandbox.signIn();
  const communityId = sandbox.world.communities.reading.id;
  const access = (await apiRequest(accessContextPath(communityId), {}, token)) as AccessContext;
  props = { accountId: sandbox.world.accounts.lin.id, token, communityId, access, navigate: vi.fn() };
});

const show = () => render(<AndroidResourcesScreen {...props} />);
const upgrades = () => screen.getAllByLabelText('查看年费购买方式');
/**
 * One flag per upgrade button, in the order of the screen: `[true, false]` means that just the
 * first can be pressed.
 */
const pressable = () => upgrades().map((button) => button.getAttribute('aria-disabled') !== 'true');
/**
 * The rank serves as an index into `PLANS`; account, product and community together make the
 * journal's key.
 */
const keyOf = (rank: number) =>
  nativeCommerceStorageKey(props.accountId, {
    productType: 'community_plan',
    productId: PLANS[rank]!.id,
    communityId: props.communityId,
  });

test('a section that fails has its own reload, and a full community has no places left', async () => {
  // 20,000 others are more than the 10000 members shown below, yet the places left read 0 and not
  // a negative number.
  sandbox.world.communities.reading.otherMembers = 20_000;
  // Fails the quota read just once: the plan section still loads, and the section's own reload
  // button then succeeds.
  sandbox.faults.once('GET /communities/{id}/resources', { refuse: 500 });
  show();
  await screen.findByText('最近订购记录：成长版');
  await press('重新加载资源');
  await screen.findByText('版本包含成员：10000 · 剩余成员：0');
  screen.getByText('存储空间：150.00 GB');
});

test('a right that was taken away clears the page at the next read, which asks for nothing else', async () => {
  show();
  await screen.findByText('存储扩容包 100GB');
  membershipOf(sandbox.world.communities.reading, props.accountId)!.capabilities = [];
  // Empties the log, so that the set of routes below holds the requests of the refresh alone.
  sandbox.log.length = 0;
  await press('刷新版本与资源');
  await waitFor(() =>
    expect(screen.getAllByText('未获得资源管理授权，请联系管理员或社群主')).toHaveLength(3),
  );
  expect(screen.queryByText(/成长版|存储扩容包/)).toBeNull();
  // Each of the three sections asks for the access first and stops there, so no request for a
  // plan, quota or add-on follows. That also accounts for the three notices above.
  expect(new Set(sandbox.log.map(({ route }) => route))).toEqual(new Set(['GET /account/access-context']));
});

test('an order that this build refuses to send chooses its plan at the next visit', async () => {
  const first = show();
  await waitFor(() => expect(pressable()).toEqual([true, true]));
  // In the background no purchase can be started; coming back opens the buttons again.
  act(() => setAppState('background'));
  expect(pressable()).toEqual([false, false]);
  act(() => setAppState('active'));
  await press(upgrades()[0]!);
  await press('查看付款信息');
  await screen.findByText('原订单尚未确认付款，可重新核对付款信息；请勿重复下单。');
  // The order is noted in the storage although nothing was posted, and that note is what the next
  // visit finds.
  expect(sandbox.sent('POST')).toEqual([]);
  first.unmount();

  const second = show();
  await screen.findByText('查询原订单');
  // The noted plan stays open for its own order, while the other is shut to prevent a second
  // purchase.
  await waitFor(() => expect(pressable()).toEqual([true, false]));
  second.unmount();

  const record = (await securePaymentStorage.read(keyOf(2)))!;
  // Copies the record to the other plan with its product id swapped. With two records neither can
  // be singled out, so both buttons shut.
  await securePaymentStorage.write(keyOf(3), record.replaceAll(PLANS[2]!.id, PLANS[3]!.id));
  show();
  await screen.findByText('存在多份原年费记录，请先查看原订单，不要重复购买。');
  await waitFor(() => expect(pressable()).toEqual([false, false]));
});

test('a record that cannot be read shuts every purchase', async () => {
  // A lone brace isn't valid JSON. An order might lie behind the record, so it must not count as
  // no record.
  await securePaymentStorage.write(keyOf(3), '{');
  show();
  await screen.findByText('原年费记录暂未核对，请重新加载或查看原订单，不要重复购买。');
  await waitFor(() => expect(pressable()).toEqual([false, false]));
});
