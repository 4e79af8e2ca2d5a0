import { act, render, screen, waitFor } from '@testing-library/react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';

import { leaveAndReturn } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppState } from '../../../platform/appLifecycle.node';
import { setOpenPaths } from '../../../platform/shutPaths.web';
import { StorePurchaseProvider } from '../../store/StorePurchaseProvider';
import { connectStore } from '../../testing/connectStore';
import { IOSDiamondMarketplaceProvider, useIOSDiamondMarketplace } from './IOSDiamondMarketplaceProvider';

const PACKS = 'GET /apple-account-sandbox/diamond-packs';

function Offer() {
  const { packs, prices, error } = useIOSDiamondMarketplace();
  return <Text>{`${packs.length}/${prices.size}/${error}`}</Text>;
}

function show({ hasStore = true, isSandbox = true }) {
  const sandbox = connectSandbox();
  const { accounts, sessions } = sandbox.world;
  if (hasStore) connectStore();
  setOpenPaths([], isSandbox ? { platform: 'ios', diamondMode: 'account-sandbox' } : {});
  render(
    <StorePurchaseProvider
      token={sessions.open(accounts.lin)}
      userId={accounts.lin.id}
      onCompleted={() => {}}
    >
      <IOSDiamondMarketplaceProvider>
        <Offer />
      </IOSDiamondMarketplaceProvider>
    </StorePurchaseProvider>,
  );
  return sandbox;
}

test.each([
  [{ isSandbox: false }, '当前版本暂不支持 Apple Sandbox 测试充值'],
  [{ hasStore: false }, 'App Store 已断开，请等待重新连接'],
])('with %j nothing is offered or asked', async (phone, sentence) => {
  const { log } = show(phone);
  await screen.findByText(`0/0/${sentence}`);
  expect(log.filter(({ path }) => path.includes('diamond-packs'))).toEqual([]);
});

test('packs and prices are read anew at each return, and an abandoned read offers nothing', async () => {
  const { faults, sent } = show({});
  await screen.findByText('4/4/');

  faults.once(PACKS, { change: '0.iosProductId', to: 'com.zentrova.unknown' });
  await leaveAndReturn();
  await screen.findByText('4/3/部分商品尚未由 App Store 返回，请稍后重新进入');

  const release = faults.hold(PACKS);
  const asked = sent(PACKS).length;
  await leaveAndReturn();
  screen.getByText('0/0/正在重新核对 App Store 套餐…');
  await waitFor(() => expect(sent(PACKS)).toHaveLength(asked + 1));
  await act(async () => setAppState('background'));
  screen.getByText('0/0/返回 App 后将重新核对 App Store 套餐');

  const failed = '0/0/测试充值暂不可用，请稍后再试；不影响正式账户登录及钱包查询。';
  faults.once(PACKS, { change: '0.active', to: false });
  await act(async () => setAppState('active'));
  await screen.findByText(failed);
  await act(async () => release());
  screen.getByText(failed);
});
