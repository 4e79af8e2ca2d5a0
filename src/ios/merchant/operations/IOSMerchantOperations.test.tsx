import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { dashboardOf } from '../../../../sandbox/world/merchantBooks';
import { fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { untouchedInvoice } from '../../../merchant/testing/connectFinance';
import { IOSRouteContext } from '../../../ui/ios/routeContext';
import { merchantOwner } from '../../testing/merchantOwner';
import { IOSMerchantOperations } from './IOSMerchantOperations';

const shownOrders = async () => (await screen.findAllByText(/^订单号：/)).length;

test('orders show by tens; a new read keeps the count, and another tab resets it', async () => {
  const { context, world } = await merchantOwner();
  const more = Math.min(20, dashboardOf(world, context.communityId).orderCount);
  render(<IOSMerchantOperations scope={context} />);
  expect(await shownOrders()).toBe(10);
  await press('显示更多订单');
  await press('重新读取经营概览');
  expect(await shownOrders()).toBe(more);
  await press('渠道与限制');
  await screen.findByText('收款方式：APP支付、二维码支付');
  await press('订单与结算');
  expect(await shownOrders()).toBe(10);
});

test('as shipped nothing can be delivered or changed among the invoices', async () => {
  render(<IOSMerchantOperations scope={(await merchantOwner()).context} />);
  await press('票据与开票策略');
  await screen.findByText('本版可准备本机资料并查询原记录，暂不执行真实上传、交付或策略变更。');
});

test('a chosen policy and a typed invoice outlive a look at another app and another tab', async () => {
  const { context, world } = await merchantOwner();
  world.invoices.all.splice(0, Infinity, untouchedInvoice(world));
  const setUnsaved = vi.fn();
  render(
    <IOSRouteContext value={{ native: true, focused: true, setTitle() {}, setUnsaved }}>
      <IOSMerchantOperations scope={context} />
    </IOSRouteContext>,
  );
  const openPanel = async () => {
    await press('准备已有电子发票');
    await waitFor(() => expect(isEnabled('保存本机票据资料')).toBe(true));
  };
  await press('票据与开票策略');
  await press('选择申请后自动开票');
  await openPanel();
  fill('商户发票号码', '24330001');
  await leaveAndReturn();
  await openPanel();
  fill('发票开具日期', '2026-03-01');
  await press('渠道与限制');
  await press('票据与开票策略');
  await openPanel();
  for (const text of ['24330001', '2026-03-01']) screen.getByDisplayValue(text);
  screen.getByText('已选：申请后自动开票');
  expect(setUnsaved).toHaveBeenLastCalledWith(true);
  await press('取消本次编辑');
  await openPanel();
  expect(screen.queryByDisplayValue('24330001')).toBeNull();
});

test('another community’s books aren’t shown', async () => {
  const { context, faults } = await merchantOwner();
  faults.once('GET /invoices/communities/{id}/finance', { change: 'communityId', to: 'other' });
  render(<IOSMerchantOperations scope={context} />);
  await screen.findByText('资料读取失败，请刷新核对；当前金额与状态尚未确认');
  expect(screen.queryByText('平台账目')).toBeNull();
});

test('the refund review takes the tabs’ place and the host’s pull, until it’s closed', async () => {
  const { context } = await merchantOwner();
  const onRefresh = vi.fn();
  render(<IOSMerchantOperations scope={context} onRefundRefreshChange={onRefresh} />);
  await press('退款待办');
  await screen.findAllByText(/^退款单 /);
  await press('准备退款审核');
  expect(screen.queryByText('订单与结算')).toBeNull();
  expect(onRefresh).toHaveBeenLastCalledWith(expect.objectContaining({ refresh: expect.any(Function) }));
  await press('返回退款记录');
  await screen.findByText(/^本次查询共/);
  expect(onRefresh).toHaveBeenLastCalledWith(null);
});
