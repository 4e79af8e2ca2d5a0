/*
 * Drives the member's invoice screen against a sandbox server, finding and pressing things by
 * their Chinese text. Each test signs in through one helper, which picks a past order by title and
 * returns a function to render the screen, so a test can unmount and render again to see what
 * storage kept. Faults injected into single routes stand for lost, held or refused replies. The
 * count and bodies of the requests sent show that an invoice is never asked for twice in these
 * cases.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { API_URL } from '../../../core/api';
import { keySlug } from '../../../core/journal/keySpellings';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { isEnabled, leaveAndReturn, press, type } from '../../../core/testing/hands';
import { drawLowRows } from '../../../core/testing/lowRows';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { openedUrls } from '../../../platform/links.node';
import { IOSCustomerInvoices } from './IOSCustomerInvoices';

drawLowRows();

const REQUEST = 'POST /invoices/orders/{id}';
const WITHOUT_INVOICE = '二十四节气小课·夏';
/**
 * Shown while a stored request has no known outcome; the form must not send another.
 */
const PENDING = '原申请结果尚待确认，不会重复提交；请刷新本订单发票记录。';

/**
 * Without a title no order matches, so initialOrderId is undefined and the screen opens at the
 * list; with one it opens at that order's details. Invoice requests are off unless show is given
 * true.
 */
async function setUp(title?: string) {
  const sandbox = connectSandbox();
  const { accounts, pastOrders } = sandbox.world;
  const scope = { accountId: accounts.lin.id, token: await sandbox.signIn(), request: unguardedRequest };
  const orderId = pastOrders.find(({ subjectTitle }) => subjectTitle === title)?.id;
  const onExit = vi.fn();
  const show = (operationsEnabled = false) =>
    render(<IOSCustomerInvoices initialOrderId={orderId} {...{ scope, onExit, operationsEnabled }} />);
  return { ...sandbox, scope, orderId: orderId ?? '', onExit, show };
}

/**
 * Takes the form up to the last step but doesn't send: the first wait is needed because the check
 * button is disabled until the order and records have been read.
 */
async function confirmDraft() {
  await waitFor(() => expect(isEnabled('核对发票申请资料')).toBe(true));
  type('发票抬头', '林小满');
  await press('核对发票申请资料');
  await press('确认发票抬头及接收资料');
}

test('the filter outlasts the details, whose red-letter document opens until the invoice changes', async () => {
  const { show, world } = await setUp();
  show();
  await screen.findByText('周末木工体验');
  await press('退款红冲');
  expect(screen.queryByText('周末木工体验')).toBeNull();
  const invoice = world.invoices.all.find(({ itemName }) => itemName === '春日徒步装备团购')!;
  await press(`查看发票 ${invoice.invoiceRequestNo}`);
  await screen.findByText('红冲金额：¥59.90');
  await press('获取红字发票');
  await press('打开红字发票');
  await screen.findByText('已交给系统打开，不代表文件已保存到设备');
  expect(openedUrls).toEqual([
    expect.stringContaining(world.invoices.adjustments.find(({ invoiceId }) => invoiceId === invoice.id)!.id),
  ]);

  // The change sets no field, yet it is enough for the link already fetched to be refused on the
  // next press, so the count of opened addresses stays at 1.
  world.invoices.change(invoice, {});
  await press('打开红字发票');
  await screen.findByText('当前链接无法安全打开，请先核对发票状态');
  expect(screen.queryByText('打开红字发票')).toBeNull();
  expect(openedUrls).toHaveLength(1);

  // Back at the list, the refund filter must still hide the ordinary invoice, since the filter is
  // kept outside the details.
  await press('返回');
  await screen.findByText('初秋溯溪一日');
  expect(screen.queryByText('周末木工体验')).toBeNull();
});

test('a link goes when the app does, and when it expires', async () => {
  const { show } = await setUp('周末木工体验');
  show();
  await press('获取电子发票');
  await screen.findByText('打开电子发票');
  await leaveAndReturn();
  await screen.findByText('获取电子发票');
  expect(screen.queryByText('打开电子发票')).toBeNull();

  await press('获取电子发票');
  await screen.findByText('打开电子发票');
  // 61 seconds later is past the one minute that a link is held at most, so the press opens
  // nothing.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000);
  await press('打开电子发票');
  now.mockRestore();
  await screen.findByText('下载链接已过期，请重新获取发票文件');
  expect(openedUrls).toEqual([]);
});

test('as shipped a draft is checked and kept, and can’t be sent', async () => {
  const { show, onExit } = await setUp(WITHOUT_INVOICE);
  const { unmount } = show();
  await confirmDraft();
  expect(isEnabled('确认申请发票')).toBe(false);
  // An edit after the confirmation takes the send button away, so what is sent is what was
  // confirmed.
  type('接收邮箱（可选）', 'lin@');
  expect(screen.queryByText('确认申请发票')).toBeNull();
  await press('返回');
  // The screen was opened for one order, so there is no list to go back to and the first press
  // leaves.
  expect(onExit).toHaveBeenCalledOnce();
  unmount();
  show();
  await screen.findByDisplayValue('林小满');
});

test('a request is sent once and its invoice takes the place of the form', async () => {
  const { show, sent } = await setUp(WITHOUT_INVOICE);
  show(true);
  await confirmDraft();
  await press('确认申请发票');
  await screen.findByText('已取得本订单发票申请，请以原申请记录为准；本地填写不会覆盖已有发票');
  await screen.findByText('文件尚未准备好，请查询开票进度。');
  // Optional fields left blank are absent from the body, not sent as empty strings.
  expect(sent(REQUEST).map(({ body }) => body)).toEqual([
    { invoiceKind: 'ordinary', titleType: 'individual', purchaserName: '林小满' },
  ]);
});

test('after a lost reply the form is locked, until a re-read finds the invoice', async () => {
  const { show, sent, faults } = await setUp(WITHOUT_INVOICE);
  show(true);
  await confirmDraft();
  // The server carries out the request and only its reply is lost, so the invoice exists although
  // the screen sees a network error.
  faults.once(REQUEST, { lost: 'after' });
  await press('确认申请发票');
  await screen.findByText('网络连接不稳定，请检查网络后重试');
  screen.getByText(PENDING);
  expect(['保存发票草稿', '核对发票申请资料', '确认申请发票'].filter(isEnabled)).toEqual([]);
  // Returning to the app reads the records again; the invoice found there settles the pending
  // request without a second POST.
  await leaveAndReturn();
  await screen.findByText('抬头：林小满');
  expect(sent(REQUEST)).toHaveLength(1);
});

test('a stop keeps the request pending, and sends nothing after it', async () => {
  const { show, sent, faults } = await setUp(WITHOUT_INVOICE);
  const { unmount } = show(true);
  await confirmDraft();
  // Counted beforehand, because the screen has already read the order for display. One read more
  // means that the submission has started.
  const reads = sent('GET /orders/{id}').length;
  const release = faults.hold('GET /orders/{id}');
  await press('确认申请发票');
  await waitFor(() => expect(sent('GET /orders/{id}')).toHaveLength(reads + 1));
  await press('停止本次申请处理');
  // The order read comes before the POST. Letting it finish after the stop must not carry the
  // submission on.
  await act(async () => release());
  screen.getByText('已停止等待，原申请结果仍需查询，不代表撤销申请');
  unmount();
  // The fresh render learns of the pending request from storage, as the component state went with
  // the unmount.
  show(true);
  await screen.findByText(PENDING);
  await screen.findByText('原订单开票参考');
  expect(sent(REQUEST)).toEqual([]);
});

test('a damaged record locks the form and stays', async () => {
  const { show, scope, orderId } = await setUp(WITHOUT_INVOICE);
  // Has to spell the key just as the journal does, with server, order and account, or the screen
  // would find no record at all.
  const key = `consumer_invoice_${keySlug(API_URL)}_${orderId}_${scope.accountId}`;
  await securePaymentStorage.write(key, '{"version":2}');
  show(true);
  await screen.findByText('本机原申请无法读取，请保留资料并联系支持');
  await screen.findByText('原订单开票参考');
  expect(['保存发票草稿', '核对发票申请资料'].filter(isEnabled)).toEqual([]);
  // The unreadable record is left byte for byte, since it may be the last trace of a request
  // already sent.
  expect(await securePaymentStorage.read(key)).toBe('{"version":2}');
});

test('of an order’s two invoices the member chooses', async () => {
  const { show, world, orderId } = await setUp('周末木工体验');
  // The copy leaves out the id, so that the two invoices of the order don't share one.
  const { id: _, ...first } = world.invoices.ofOrder(orderId)!;
  world.invoices.add({ ...first, invoiceRequestNo: 'FP2', purchaserName: '第二张' });
  show();
  await press('查看原发票 FP2');
  await screen.findByText('抬头：第二张');
  await screen.findByText('本次查询未返回该发票的红冲记录。');
});

// Losing the right to either read replaces the whole screen, including parts whose own read
// succeeded.
test.each(['GET /invoices/me/adjustments', 'GET /orders/{id}'])(
  'a 403 of %s takes everything away',
  async (route) => {
    const { show, faults } = await setUp('周末木工体验');
    faults.once(route, { refuse: 403 });
    show();
    await screen.findByText(/^发票查看权限已失效/);
    expect(screen.queryByText('消费者发票记录')).toBeNull();
  },
);
