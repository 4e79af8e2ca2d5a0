/*
 * Drives the finance screen by hand, from its tabs and forms to its dialogs, with a sandbox server
 * behind it. Each test renders through show, presses and types by visible text, and then compares
 * the screen with the requests sent or the sandbox's data. Trips to the background recur because
 * they make the screen read again and drop some of what it held, such as an uploaded PDF, while
 * typed text has to stay. Tests that need a write to arrive pass their own ports; the others run
 * with the limits of this build.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { button, isEnabled, press } from '../../../core/testing/hands';
import { setAppState } from '../../../platform/appLifecycle.node';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { openedUrls } from '../../../platform/links.node';
import { DialogHost } from '../../../ui/DialogHost';
import { BOOKS, connectFinance, PDF } from '../../testing/connectFinance';
import { AndroidMerchantOperationsScreen } from './AndroidMerchantOperationsScreen';
import type { MerchantMode } from './panes';

/**
 * Shown after a write has returned and also after a paper has been opened.
 */
const RECEIPT = '服务器已返回处理回执，请以刷新后的原记录为准';

type Finance = Awaited<ReturnType<typeof connectFinance>>;

async function show(
  options: { mode?: MerchantMode; unguarded?: boolean; first?: (finance: Finance) => void } = {},
) {
  const finance = await connectFinance();
  // Runs before the access is read and the screen rendered, so a right removed here is already
  // missing at the first render.
  options.first?.(finance);
  // The dialog host is rendered beside the screen because the questions that confirm answers
  // appear there.
  render(
    <>
      <AndroidMerchantOperationsScreen
        {...finance.scope}
        access={await finance.readAccess()}
        mode={options.mode ?? 'finance'}
        navigate={vi.fn()}
        ports={options.unguarded ? finance.ports : undefined}
      />
      <DialogHost />
    </>,
  );
  return finance;
}

const shown = (text: string | RegExp) => screen.findByText(text);
const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);
const fill = (label: string, value: string) => fireEvent.change(field(label), { target: { value } });
/**
 * A negative place counts from the end, as the same title can stand on several cards.
 */
const pressOne = async (title: string, place = 0) => press((await screen.findAllByText(title)).at(place)!);

/**
 * Presses the button and then answers the question it raises. Another answer than the default
 * tests the way back.
 */
async function confirm(title: string, yes = '确认继续') {
  await press(button(title));
  await press(yes);
}

/**
 * Two separate acts, so that the screen handles the departure before the return.
 */
function leaveAndReturn() {
  act(() => setAppState('background'));
  act(() => setAppState('active'));
}

/** The merchant's card of an invoice has its button below its title. */
async function openInvoice(title: RegExp) {
  await press('开票处理');
  await press(
    (await screen.findAllByText(title))[0]!.parentElement!.querySelector<HTMLElement>('[role=button]')!,
  );
}

test('without the right, nothing is asked of the server', async () => {
  const { sent } = await show({ first: ({ owner }) => (owner.capabilities = []) });
  await shown('未获得财务管理权限，请联系管理员或社群主');
  // The screen has to stop before its first read, not just hide the result.
  expect(sent(`GET ${BOOKS}/finance`)).toEqual([]);
});

test('the summary unfolds by tens, names no yuan without a unit, and shows no zero after a failure', async () => {
  const { faults, sent, world, community, client } = await show();
  await shown('城南读书会工作室');
  const sales = world.pastOrders.filter(({ communityId }) => communityId === community.id);
  // The sum is in minor units, so 12800 would read ¥128.00. The fixed ".00" holds only while the
  // sandbox's sales add up to whole yuan.
  await shown(`经营收入：¥${sales.reduce((sum, { money }) => sum + money.paidMinor, 0) / 100}.00`);
  await press('展开更多对账明细');
  // Ten rows are open at first and one press adds ten.
  expect(screen.getAllByText(/^原订单金额/)).toHaveLength(20);
  leaveAndReturn();
  await shown(/^经营收入/);
  // The new read after the return must not fold the list again.
  expect(screen.getAllByText(/^原订单金额/)).toHaveLength(20);

  const { totals, generatedAt } = await client.finance();
  // Keeps the real totals but has no orders, settlements or merchant, so nothing in the reply
  // names a currency.
  const bare = {
    communityId: community.id,
    totals,
    generatedAt,
    orders: [],
    settlements: [],
    orderCount: 0,
    merchant: null,
  };
  faults.once(`GET ${BOOKS}/finance`, { answer: JSON.stringify(bare) });
  leaveAndReturn();
  await shown(/^当前财务摘要未明确币种/);
  expect(screen.queryByText(/¥/)).toBeNull();

  faults.once(`GET ${BOOKS}/finance`, { refuse: 503 });
  leaveAndReturn();
  await shown('经营数据读取失败，请重试；不会按空记录或零余额处理');
  // The rows of the earlier read have to go too, or old figures would stand under the failure
  // notice.
  expect(screen.queryByText(/^订单/)).toBeNull();
  expect(sent('POST')).toEqual([]);
});

test('refunds can be paged and opened but not decided, and typing holds the page', async () => {
  const { client } = await show({ mode: 'refunds' });
  const { total } = await client.refundPage();
  await shown('本版本仅查询此退款列表，暂不提交审核决定。');
  await shown(`共 ${total} 条 · 第 1 页`);
  await pressOne('查看审核选项');
  fill('审核理由', '同意');
  // The two decisions are off because this build doesn't open them, the next page because turning
  // it would lose the typed reason.
  expect(['确认批准退款', '确认拒绝退款', '下一页'].map(isEnabled)).toEqual([false, false, false]);
  // Another tab asks before it discards the form. Choosing to go on editing keeps the text, and
  // only giving it up frees the paging.
  await confirm('平台服务费', '继续编辑');
  expect(field('审核理由').value).toBe('同意');
  await confirm('关闭本次编辑', '放弃并继续');
  await press('下一页');
  await shown(`共 ${total} 条 · 第 2 页`);
  expect(isEnabled('下一页')).toBe(false);
});

test('an invoice is issued by hand, through a trip to the background and a lost reply', async () => {
  const { faults, sent, world, invoice } = await show({ unguarded: true });
  // The space after the number keeps a longer number with the same beginning from matching.
  await openInvoice(new RegExp(`^${invoice.number} `));
  await shown('确认手工审核');
  fill('手工审核说明', '核对无误');
  await confirm('确认手工审核');
  await shown(`${invoice.number} · 开票审核中`);

  // The picker itself sends the app to the background. That trip must not drop the file being
  // chosen.
  willPickFiles([PDF], { leavesApp: true });
  await press('选择原PDF');
  await shown('重新选择原PDF');
  await confirm('授权并上传原PDF');
  await waitFor(() => expect(isEnabled('确认开票信息')).toBe(true));

  leaveAndReturn();
  await shown('续期原文件授权并上传');
  // The earlier upload no longer counts after the return, so issuing waits until the same file has
  // been sent again.
  expect(isEnabled('确认开票信息')).toBe(false);
  // The first file differs from the one first authorised and is refused by its digest. The second
  // has the same content and goes through.
  for (const [content, sentence] of [
    ['%PDF-1.7 another', '请重新选择与原授权摘要相同的PDF，原请求不会替换'],
    [PDF.content, '原PDF上传已返回，开票时平台仍会核验文件。'],
  ] as const) {
    willPickFiles([{ ...PDF, content }]);
    await press('重新选择原PDF');
    await confirm('续期原文件授权并上传');
    await shown(sentence);
  }
  // One upload before the trip and one after it. The file with the other digest was never sent.
  expect(sent('PUT')).toHaveLength(2);

  // A yes doesn't cover what was typed after the question.
  await press('确认开票信息');
  fill('发票号码', '26001');
  fill('真实开票日期（YYYY-MM-DD）', '2026-05-01');
  // Answers the question asked before the two fields were filled, so nothing may be sent. The
  // single request counted at the end proves it.
  await press('确认继续');
  const route = `POST ${BOOKS}/invoices/{invoiceId}/issue`;
  // The server carries out the issue but its reply is lost, so the screen can't know the result.
  faults.once(route, { lost: 'after' });
  await confirm('确认开票信息');
  await shown('本次结果未确认，原请求记录保留，请先查询，不会自动重提。');
  // Settles the stage by asking for its receipt instead of sending the write again.
  await press('查询原开票确认回执');
  await shown('本阶段回执已核实，请继续核对当前原单。');
  await shown(`${invoice.number} · 已开票`);
  expect(sent(route)).toHaveLength(1);
  expect(world.invoices.byId(invoice.id)?.invoiceNo).toBe('26001');
});

test('an adjustment is issued with its PDF, which is forgotten in the background, and can then be viewed', async () => {
  const { world, adjustment, faults } = await show({ unguarded: true });
  await openInvoice(/等待红字调整$/);
  fill('发票代码', '033');
  fill('发票号码', '26002');
  // A look at another record's paper takes nothing from the open form, nor the records while they are read again.
  const papers = screen.getAllByText('查看电子票据').length;
  await pressOne('查看电子票据');
  // Holds back the list so that the cards can be checked while the records are still being read.
  const list = faults.hold(`GET ${BOOKS}/invoice-adjustments`);
  await press('确认继续');
  await waitFor(() => expect(openedUrls).toHaveLength(1));
  expect(screen.getAllByText('查看电子票据')).toHaveLength(papers);
  await shown(RECEIPT);
  list();
  // The form becomes usable again only after the held list has arrived.
  await waitFor(() => expect(isEnabled('选择PDF票据')).toBe(true));
  // The file has the right name but not the content of a PDF.
  willPickFiles([{ ...PDF, content: 'no PDF' }]);
  await press('选择PDF票据');
  await shown('PDF选择失败，请确认原文件可读取');

  async function upload() {
    willPickFiles([PDF], { leavesApp: true });
    // This title stands only while no PDF is held; afterwards the button offers to choose again.
    // The second call of the helper can therefore succeed only if the trip to the background made
    // the form forget the first file.
    await press('选择PDF票据');
    await shown('确认上传');
    await press('确认上传');
    await shown('重新选择PDF票据');
  }
  await upload();
  leaveAndReturn();
  await upload();
  await confirm('确认提交票据');
  await shown(RECEIPT);
  expect(world.invoices.adjustments.find(({ id }) => id === adjustment.id)?.status).toBe('issued');

  // Counted from the end, the second paper is the one of the adjustment just issued, as the opened
  // address then confirms.
  await pressOne('查看电子票据', -2);
  await press('确认继续');
  await waitFor(() => expect(openedUrls.at(-1)).toContain(`/adjustment/${adjustment.id}/`));
});

test('when a second PDF fails to upload, the first can no longer be submitted', async () => {
  const { faults } = await show({ unguarded: true });
  await openInvoice(/等待红字调整$/);
  // Takes the title because the button is renamed once a file is held.
  async function upload(title: string) {
    willPickFiles([PDF]);
    await press(title);
    await press(await shown('确认上传'));
  }
  await upload('选择PDF票据');
  await waitFor(() => expect(isEnabled('确认提交票据')).toBe(true));
  // Planted after the first upload has succeeded, so only the request for the second file's upload
  // fails.
  faults.once(`POST ${BOOKS}/invoice-adjustments/{adjustmentId}/document/init`, { refuse: 503 });
  await upload('重新选择PDF票据');
  await shown('票据上传未确认，请重新选择原文件');
  // The first file must not be submitted in place of the one the user chose last.
  expect(isEnabled('确认提交票据')).toBe(false);
});

async function askForFeeInvoice() {
  await press('平台服务费');
  await pressOne('申请平台服务费发票');
  fill('购买方名称（须与经营主体一致）', '城南读书会工作室');
  // Tried with the name alone first. The form refuses and keeps what was typed, so only the tax
  // number has to be added.
  await confirm('确认申请平台服务费发票');
  await shown('请核对购买方名称、纳税人识别号和邮箱');
  fill('纳税人识别号', '92330100MA0003120X');
  await confirm('确认申请平台服务费发票');
}

test('an invoice for a service fee is asked for', async () => {
  const { world } = await show({ unguarded: true });
  await askForFeeInvoice();
  await shown(RECEIPT);
  // The new request is expected at the head of the sandbox's list.
  expect(world.invoices.all[0]).toMatchObject({
    invoiceType: 'platform_service_fee',
    purchaserTaxNo: '92330100MA0003120X',
  });
});

test('this build refuses that unsent, and then blocks the form', async () => {
  const { sent } = await show();
  await askForFeeInvoice();
  // A write refused on the phone can't be told from a lost reply, so it blocks the form like any
  // unconfirmed one.
  await shown('上次经营操作结果未确认，请先核对原记录；不会自动重复执行。');
  expect(isEnabled('确认申请平台服务费发票')).toBe(false);
  expect(sent('POST')).toEqual([]);
});

test('the automatic invoicing loads itself, again at each return, and lets go of the tabs', async () => {
  const { invoice, sent } = await show({ mode: 'invoices' });
  await screen.findAllByText(new RegExp(invoice.number));
  leaveAndReturn();
  await screen.findAllByText(new RegExp(invoice.number));
  // One read on opening and one for the return, with no press in between.
  expect(sent('GET /invoice-management/communities/{id}')).toHaveLength(2);
  // Nothing has been typed, so the tab changes without a question.
  await press('财务概览');
  await shown(/^经营收入/);
});

test.each<[string, string, (invoice: { number: string }) => Promise<void>]>([
  ['an automatic invoice', '开票审核说明', ({ number }) => press(button(`查看申请 ${number}`))],
  ['an invoice by hand', '手工审核说明', ({ number }) => openInvoice(new RegExp(`^${number} `))],
])(
  'what was typed for %s outlasts another app, and another tab asks about it',
  async (_, label, openForm) => {
    const { invoice } = await show({ mode: 'invoices', unguarded: true });
    await screen.findAllByText(new RegExp(invoice.number));
    await openForm(invoice);
    await screen.findByLabelText(label);
    fill(label, '核对无误');
    leaveAndReturn();
    // The tabs are locked while the records are read again, so the press has to wait for that to
    // end.
    await waitFor(() => expect(isEnabled('财务概览')).toBe(true));
    await confirm('财务概览', '继续编辑');
    expect(field(label).value).toBe('核对无误');
  },
);
