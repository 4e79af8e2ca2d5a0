import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { isEnabled, press, pullDown, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { openedUrls } from '../../platform/links.node';
import { savedFiles, willSave } from '../../platform/saveDialog.node';
import { DialogHost } from '../../ui/DialogHost';
import { AndroidAfterSalesScreen } from '../afterSales/AndroidAfterSalesScreen';
import { createAndroidAfterSalesReadClient } from '../afterSales/createAndroidAfterSalesReadClient';
import { openAfterSalesReadClient, openOrderReadClient } from '../orders/openOrderClients';
import { AndroidMyInvoicesScreen } from './AndroidMyInvoicesScreen';
import { openInvoiceDocumentClient } from './openInvoiceClients';
import { AndroidConsumerInvoicePanel } from './request/AndroidConsumerInvoicePanel';
import { invoiceScene } from '../testing/invoiceScene';

const GRANT = 'GET /invoices/documents/invoices/{id}/download';

async function showInvoice(title: string) {
  const sandbox = connectSandbox();
  const { session, orderId } = invoiceScene(sandbox, await sandbox.signIn(), title);
  const { invoices } = sandbox.world;
  invoices.all.splice(0, Infinity, invoices.ofOrder(orderId)!);
  const client = openAfterSalesReadClient(session);
  const clients = {
    client,
    orderClient: openOrderReadClient(session),
    documentClient: openInvoiceDocumentClient(session, client),
  };
  render(
    <>
      <AndroidMyInvoicesScreen {...clients} navigate={vi.fn()} onBack={vi.fn()} />
      <DialogHost />
    </>,
  );
  await screen.findByText('已显示 1 / 1 条 · 已加载 1 / 1 页');
  return sandbox;
}

async function pressAndAnswer(button: string, answer: string) {
  await press(button);
  await press(answer);
}

test('a save outlasts its picker and a new reading of the list, and is called saved only when the file is there', async () => {
  const { faults, sent } = await showInvoice('周末木工体验');
  willSave('disk full');
  await pressAndAnswer('保存原票到文件', 'PDF');
  await screen.findByText('原票未保存或结果未确认，请核对原记录与所选位置后重试。');
  willSave('cancel', { leavesApp: true });
  await pressAndAnswer('保存原票到文件', 'PDF');
  await screen.findByText('已取消保存。');
  willSave('save', { leavesApp: true });
  const download = faults.hold('GET /{...key}');
  await pressAndAnswer('保存原票到文件', 'PDF');
  await vi.waitFor(() => expect(sent('GET /{...key}')).toHaveLength(2));
  await pullDown();
  download();
  await screen.findByText('原票已保存到所选位置。');
  expect(savedFiles).toHaveLength(1);
});

test('leaving the app during the download saves nothing, and the list is read again on return', async () => {
  const sandbox = await showInvoice('周末木工体验');
  const answer = sandbox.faults.hold('GET /{...key}');
  willSave('save');
  await pressAndAnswer('保存原票到文件', 'PDF');
  await vi.waitFor(() => expect(sandbox.sent('GET /{...key}')).toHaveLength(1));
  act(() => setAppState('background'));
  screen.getByText('返回后将重新核对发票记录。');
  answer();
  act(() => setAppState('active'));
  await screen.findByText('保存原票到文件');
  expect(savedFiles).toEqual([]);
});

test('the provider is offered only when no file is stored, and a refusal empties the list', async () => {
  const sandbox = await showInvoice('年度会员纪念册');
  for (let times = 0; times < 2; times++) {
    await pullDown();
    expect(screen.queryByText('向开票服务领取原票')).toBeNull();
    await pressAndAnswer('查看电子发票', '继续查看');
    await screen.findByText('电子票据尚未准备好，请稍后刷新再试。');
  }
  await pressAndAnswer('向开票服务领取原票', '确认领取');
  await screen.findByText('已交由浏览器打开，请在浏览器中查看结果。');
  expect(openedUrls).toHaveLength(1);
  sandbox.faults.once(GRANT, { refuse: 403 });
  await pressAndAnswer('查看电子发票', '继续查看');
  await screen.findByText('当前账号无权查看这些发票。');
  expect(screen.queryByText('年度会员纪念册')).toBeNull();
});

test('the list without pages opens the paper of a write-down, and a refusal empties it too', async () => {
  const sandbox = connectSandbox();
  const { session } = invoiceScene(sandbox, await sandbox.signIn());
  const unpaged = { sessionId: 'unpaged', request: apiRequest, invoicePaginationEnabled: false };
  const client = createAndroidAfterSalesReadClient({ ...session, ...unpaged });
  const clients = {
    client,
    orderClient: openOrderReadClient(session),
    documentClient: openInvoiceDocumentClient(session, client),
  };
  render(
    <>
      <AndroidAfterSalesScreen mode="invoices" {...clients} navigate={vi.fn()} onBack={vi.fn()} />
      <DialogHost />
    </>,
  );
  const paper = 'GET /invoices/documents/invoice-adjustments/{id}/download';
  const [button] = await screen.findAllByText('查看冲减票据 1');
  fireEvent.click(button!);
  await press('继续查看');
  await screen.findByText('已交由浏览器打开，请在浏览器中查看结果。');
  expect(sandbox.sent(paper)).toHaveLength(1);
  sandbox.faults.once(paper, { refuse: 403 });
  fireEvent.click(button!);
  await press('继续查看');
  await screen.findByText('当前账号无权查看这些发票。');
  expect(screen.queryByText('查看冲减票据 1')).toBeNull();
});

async function showForm() {
  const sandbox = connectSandbox();
  const client = invoiceScene(sandbox, await sandbox.signIn()).openClient();
  const page = (shown: boolean) => (
    <>
      <AndroidConsumerInvoicePanel client={client} shown={shown} />
      <DialogHost />
    </>
  );
  const { rerender } = render(page(true));
  await press('申请或查看本单发票');
  const untilRead = () => vi.waitFor(() => expect(isEnabled('提交发票申请')).toBe(true));
  await untilRead();
  return { sandbox, showAgain: () => (rerender(page(false)), rerender(page(true)), untilRead()) };
}

test('a special invoice is checked, summed up and confirmed', async () => {
  await showForm();
  await press('增值税专用发票');
  expect(isEnabled('个人抬头')).toBe(false);
  type('发票抬头', '城南书店');
  type('纳税人识别号', '91330100');
  await press('提交发票申请');
  screen.getByText('专票须使用单位抬头，并完整填写税号、地址电话和开户行账号');
  type('注册地址及电话', '梧桐巷一号');
  type('开户行及账号', '城南支行');
  await pressAndAnswer('重新核对原申请', '继续编辑');
  for (let times = 0; times < 2; times++) await press('提交发票申请');
  expect(openDialog()?.message).toBe(
    '发票由原订单实际经营主体开具。\n类型：增值税专用发票\n抬头：城南书店\n税号：91330100\n注册地址及电话：梧桐巷一号\n开户行及账号：城南支行\n请核对后提交。',
  );
  await press('确认提交');
  expect(openDialog()).toBeNull();
  await screen.findByText('发票申请已由服务端确认，可查看开票进度。');
  screen.getByText('票面金额：¥99.00');
});

test('a saved draft is there when the order was read again, and hidden from someone refused', async () => {
  const { sandbox, showAgain } = await showForm();
  type('发票抬头', '林小满');
  await press('保存本机开票草稿');
  await screen.findByText('开票草稿已保存在本机，尚未提交申请。');
  await showAgain();
  screen.getByDisplayValue('林小满');
  sandbox.faults.once('GET /invoices/orders/{id}', { refuse: 403 });
  await press('重新核对原申请');
  await vi.waitFor(() => expect(screen.queryByPlaceholderText('发票抬头')).toBeNull());
  await press('重新核对原申请');
  await screen.findByDisplayValue('林小满');
});

test('after a lost reply the invoice shows, but not as the outcome of the request', async () => {
  const { sandbox } = await showForm();
  type('发票抬头', '林小满');
  sandbox.faults.once('POST /invoices/orders/{id}', { lost: 'after' });
  await pressAndAnswer('提交发票申请', '确认提交');
  await pressAndAnswer('重新核对原申请', '重新读取');
  await screen.findByText('原申请结果尚未确认；当前发票仅供查看，不代表本次申请已确认。不会重复提交。');
  screen.getByText('原申请抬头：林小满');
  expect(screen.queryByText('提交发票申请')).toBeNull();
});
