import { expect, test, vi } from 'vitest';

import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { unguardedRequest as request } from '../../core/testing/unguardedRequest';
import { openedUrls } from '../../platform/links.node';
import { createOrdersPage } from './orders/createOrdersPage';
import { createRefundsPage, type DecisionMode, type RefundTexts } from './refunds/createRefundsPage';
import { readShownRefund } from './refunds/shownRefund';

const DECISION = 'POST /refunds/{id}/owner-decision';

async function openOrder() {
  const sandbox = connectSandbox();
  const page = createOrdersPage({ token: await sandbox.signIn(), request, refreshList: () => {} });
  await page.openOrder(
    sandbox.world.pastOrders.find(({ subjectTitle }) => subjectTitle === '二十四节气小课·夏')!.id,
  );
  return { ...sandbox, page };
}

test('a refund is sent once with its reason as typed and twenty lines of evidence, and its sentence outlasts the re-read', async () => {
  const { page, sent } = await openOrder();
  const urls = Array.from({ length: 25 }, (_, line) => `https://example.cn/${line}`);
  page.edit({ amount: '12.345', reason: ' 买重了 ', evidence: urls.join(' \r\n\n') });
  await Promise.all([page.submitRefund(), page.submitRefund()]);
  const evidence = urls.slice(0, 20).map((url) => ({ type: 'url', url }));
  expect(sent('POST /orders/{id}/refunds').map(({ body }) => body)).toEqual([
    { requestedMinor: 1235, reason: ' 买重了 ', evidence },
  ]);
  expect(page.getSnapshot()).toMatchObject({ reason: '', evidence: '', refundSending: false });
  expect(page.getSnapshot().message).toMatch(/^退款申请 RF\w+ 已提交；/);
});

test('a refund that ends leaves the order alone that was opened meanwhile', async () => {
  const { page, faults, world } = await openOrder();
  page.edit({ reason: '买重了' });
  const answerNow = faults.hold('POST /orders/{id}/refunds');
  const submitting = page.submitRefund();
  const { id } = world.pastOrders.find((order) => order.id !== page.getSnapshot().detail?.id)!;
  await page.openOrder(id);
  page.edit({ reason: '来不了' });
  answerNow();
  await submitting;
  expect(page.getSnapshot()).toMatchObject({ detail: { id }, reason: '来不了' });
});

test('an invoice is requested once, and stands first among those held', async () => {
  const { page, sent } = await openOrder();
  page.edit({ purchaserName: ' 林小满 ', taxNo: '91330100', email: ' ' });
  await Promise.all([page.submitInvoice(), page.submitInvoice()]);
  expect(sent('POST /invoices/orders/{id}').map(({ body }) => body)).toEqual([
    { titleType: 'individual', purchaserName: '林小满', purchaserTaxNo: '91330100' },
  ]);
  expect(page.getSnapshot().invoices[0]).toMatchObject({
    orderId: page.getSnapshot().detail?.id,
    status: 'requested',
  });
});

test('only a plain HTTPS reference to an invoice is opened', async () => {
  const { page } = await openOrder();
  for (const reference of [
    'idoc1.abc',
    'tel:110',
    'http://example.cn/a',
    'https://lin@example.cn/a',
    'https://example.cn/a',
  ]) {
    await page.openInvoiceFile(reference);
  }
  expect(openedUrls).toEqual(['https://example.cn/a']);
  expect(page.getSnapshot().message).toBe('电子发票地址暂时无法打开，请稍后重试或联系开票方。');
  await page.load();
  expect(page.getSnapshot().message).toBe('');
});

function answered(asking: Promise<void>, button: string): Promise<void> {
  pressDialogButton(button);
  return asking;
}

async function openRefunds() {
  const sandbox = connectSandbox();
  const { refunds, communities } = sandbox.world;
  const refreshLists = vi.fn();
  const page = createRefundsPage({ token: await sandbox.signIn(), request, refreshLists });
  const close = page.open();
  const waiting = refunds
    .ofCommunity(communities.reading.id)
    .find(({ status }) => status === 'owner_review')!;
  waiting.requestedMinor = 1000;
  function decide(mode: DecisionMode, texts: RefundTexts = {}) {
    page.edit(waiting.id, { reason: ' 已核对 ', ...texts });
    return page.decide(readShownRefund(waiting), mode);
  }
  return { ...sandbox, page, close, decide, refreshLists };
}

test.each<[DecisionMode, RefundTexts, object]>([
  ['reject', { amount: '1' }, { decision: 'reject' }],
  ['full', { amount: '1', percent: '5' }, { decision: 'approve', approvedMinor: 1000 }],
  ['amount', { amount: '10' }, { decision: 'approve', approvedMinor: 1000 }],
  ['percent', { percent: '12.5' }, { decision: 'approve', approvedBps: 1250 }],
])('the decision %s with %j', async (mode, texts, body) => {
  const { decide, sent, refreshLists } = await openRefunds();
  await answered(decide(mode, texts), '确认提交');
  expect(sent(DECISION).map((one) => one.body)).toEqual([{ ...body, reason: '已核对' }]);
  expect(refreshLists).toHaveBeenCalledOnce();
});

test.each<[DecisionMode, RefundTexts, string]>([
  ['reject', { reason: '不 ' }, '请先填写审核理由'],
  ['amount', { amount: '10.01' }, '部分退款金额必须'],
  ['amount', { amount: '0.004' }, '部分退款金额必须'],
  ['percent', { percent: '100.004' }, '部分退款比例必须'],
  ['percent', { percent: '0.004' }, '部分退款比例必须'],
])('the decision %s with %j is refused', async (mode, texts, sentence) => {
  const { decide, page } = await openRefunds();
  await decide(mode, texts);
  expect(page.getSnapshot().message).toContain(sentence);
});

test('no decision leaves after a no, or after its screen has gone', async () => {
  const { decide, close, sent } = await openRefunds();
  await answered(decide('full'), '再核对');
  const asked = decide('full');
  close();
  await answered(asked, '确认提交');
  expect(sent(DECISION)).toEqual([]);
});

test('an appeal needs a reason, and takes the refund to the platform once', async () => {
  const { page, world, sent } = await openRefunds();
  const rejected = world.refunds
    .ofBuyer(world.accounts.lin.id)
    .find(({ status }) => status === 'owner_rejected')!;
  page.edit(rejected.id, { appeal: ' ' });
  await page.appeal(rejected.id);
  expect(page.getSnapshot().message).toBe('请先填写申诉理由');
  page.edit(rejected.id, { appeal: '事先请过假。' });
  await Promise.all([page.appeal(rejected.id), page.appeal(rejected.id)]);
  expect(sent('POST /refunds/{id}/appeal')).toHaveLength(1);
  expect([page.getSnapshot().message, rejected.status]).toEqual([
    '申诉已提交，后续由独立平台后台仲裁',
    'platform_review',
  ]);
});
