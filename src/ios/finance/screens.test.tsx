import { act, render, renderHook, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { record, textValue } from '../../core/finance/financialValues';
import { answer, isEnabled, leaveAndReturn, press, pullDown, type } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { IOSAccountServiceScreen } from './IOSAccountServiceScreen';
import { IOSFinancialList } from './IOSFinancialList';
import { useFinancialRead } from './useFinancialRead';

drawLowRows();

const LIST = 'GET /invoices/me';

const untilRead = () =>
  waitFor(() => expect(document.querySelector('[aria-label=内容加载中][aria-hidden=true]')).not.toBeNull());

/** A page that still reads can't be pulled. */
async function refresh(): Promise<void> {
  await untilRead();
  await pullDown();
  await untilRead();
}

async function signedIn() {
  const sandbox = connectSandbox();
  return { ...sandbox, scope: { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn() } };
}

test('a read is blank out of sight, is made again at the return, and tells of a lost right', async () => {
  const { scope, sent, faults } = await signedIn();
  const onAuthorizationDenied = vi.fn();
  const { result, rerender } = renderHook(
    (current: boolean) =>
      useFinancialRead({ ...scope }, 'account', '/invoices/me', () => 'read', {
        isCurrent: () => current,
        onAuthorizationDenied,
      }),
    { initialProps: true },
  );
  await waitFor(() => expect(result.current.data).toBe('read'));
  rerender(false);
  expect(result.current).toMatchObject({ loaded: false, data: null });
  rerender(true);
  await act(async () => setAppState('background'));
  expect(result.current).toMatchObject({ loaded: false, data: null });
  expect(sent(LIST)).toHaveLength(1);

  faults.once(LIST, { refuse: 404 });
  await act(async () => setAppState('active'));
  await waitFor(() => expect(result.current.error).toBe('内容可能已移除，请刷新后重新打开'));
  expect(onAuthorizationDenied).not.toHaveBeenCalled();
  faults.once(LIST, { refuse: 403 });
  act(result.current.refresh);
  await waitFor(() => expect(onAuthorizationDenied).toHaveBeenCalledOnce());
});

const parse = (item: unknown) => ({ id: textValue(record(item).id), title: '记录', lines: [] });

test('a whole list is asked for once without pages, and shown ten at a time', async () => {
  const { scope, sent, faults } = await signedIn();
  faults.once(LIST, { answer: JSON.stringify(Array.from({ length: 12 }, (_, at) => ({ id: `r${at}` }))) });
  render(
    <IOSFinancialList scope={scope} gate="account" path="/invoices/me" title="发票" parse={parse} all />,
  );
  await screen.findByText('本次返回 12 条，已显示 10 条');
  await leaveAndReturn();
  await press('更多发票');
  await screen.findByText('本次返回 12 条，已显示 12 条');
  expect(sent(LIST).map(({ query }) => query)).toEqual(['']);
});

test.each([
  [0, '本次查询暂无记录，不代表已开通或资金已结清。'],
  [3, '平台尚未返回明细，请重新读取，不能据此判断没有记录。'],
])('a page without rows of %d in all', async (total, sentence) => {
  const { scope, faults } = await signedIn();
  faults.once(LIST, { answer: JSON.stringify({ items: [], total }) });
  render(<IOSFinancialList scope={scope} gate="account" path="/invoices/me" title="发票" parse={parse} />);
  await screen.findByText(sentence);
});

test('a refund of an order ends at the guard with its input kept; another token begins at the list', async () => {
  const { scope, sent, signIn } = await signedIn();
  const { rerender } = render(<IOSAccountServiceScreen screen="orders" {...scope} navigate={vi.fn()} />);
  await press('二十四节气小课·夏');
  await press('退款与售后');
  screen.getByDisplayValue('99.00');
  expect(isEnabled('提交退款审核')).toBe(false);
  type('退款原因（必填）', '买重了');
  await press('提交退款审核');
  await screen.findByText('暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款');
  screen.getByDisplayValue('买重了');
  expect(sent('POST')).toEqual([]);

  rerender(<IOSAccountServiceScreen screen="orders" {...scope} token={await signIn()} navigate={vi.fn()} />);
  await screen.findByText('中秋夜游城墙');
});

test('an order without its money is still shown', async () => {
  const { scope, faults } = await signedIn();
  render(<IOSAccountServiceScreen screen="orders" {...scope} navigate={vi.fn()} />);
  faults.once('GET /orders/{id}', { change: 'money', to: null });
  await press('周末木工体验');
  await screen.findByText('平台服务费率 待确认 · 收益方比例 待确认 · 风险准备金 待确认');
  await screen.findByText('查看电子发票');
});

test.each([
  ['orders', 'GET /orders/mine/page'],
  ['refunds', 'GET /refunds/mine/page'],
] as const)('what is new among the %s stands first after a refresh', async (kind, route) => {
  const { scope, faults } = await signedIn();
  const list = (...names: string[]) => ({
    answer: JSON.stringify(names.map((id) => ({ id, subjectTitle: id, refundNo: id }))),
  });
  faults.once(route, list('第 1 笔'));
  render(<IOSAccountServiceScreen screen={kind} {...scope} navigate={vi.fn()} />);
  await screen.findByText('第 1 笔');
  faults.once(route, list('第 2 笔', '第 1 笔'));
  await refresh();
  const shown = screen.getAllByText(/^第 . 笔$/).map(({ textContent }) => textContent);
  expect(shown).toEqual(['第 2 笔', '第 1 笔']);
});

test.each([
  ['orders', 'GET /orders/mine/page'],
  ['refunds', 'GET /refunds/mine/page'],
] as const)('the end of the %s tells why no more has come, and asks again', async (kind, route) => {
  const { scope, faults } = await signedIn();
  const page = (first: number, last: number) => {
    const ids = Array.from({ length: last - first + 1 }, (_, at) => `第 ${first + at} 笔`);
    const items = ids.map((id) => ({ id, subjectTitle: id, refundNo: id }));
    return { answer: JSON.stringify({ items, total: 12 }) };
  };
  // The request is sent twice.
  [page(1, 10), { refuse: 503 }, { refuse: 503 }, page(11, 12)].forEach((fault) => faults.once(route, fault));
  render(<IOSAccountServiceScreen screen={kind} {...scope} navigate={vi.fn()} />);
  const reason = await screen.findByText('暂时无法加载，请稍后刷新重试');
  const follows = screen.getByText('第 10 笔').compareDocumentPosition(reason);
  expect(follows).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
  await press('重新加载');
  await screen.findByText('第 12 笔');
});

test('an owner’s queue outlasts a refresh that fails, and a decision ends at the guard', async () => {
  const { scope, sent, faults } = await signedIn();
  const QUEUE = 'GET /refunds/owner-queue';
  faults.once(QUEUE, { answer: '[{"id":"r","requestedMinor":100}]' });
  render(<IOSAccountServiceScreen screen="refunds" {...scope} navigate={vi.fn()} />);
  await screen.findByText('全额同意');
  type('审核理由（必填）', '同意退回');
  faults.once(QUEUE, { refuse: 403 });
  await refresh();
  await press('全额同意');
  await answer('确认提交');
  await screen.findByText('暂时无法确认操作结果，请刷新查看，先不要重复提交');
  expect(sent('POST')).toEqual([]);
});

test('a queue that can’t be read is empty, and the member’s own refunds still show', async () => {
  const { scope, faults } = await signedIn();
  faults.once('GET /refunds/owner-queue', { refuse: 403 });
  render(<IOSAccountServiceScreen screen="refunds" {...scope} navigate={vi.fn()} />);
  await screen.findByText('提交平台申诉');
  screen.getByText('当前账号没有待审核退款');
  expect(screen.queryByText(/当前账号不能执行此操作/)).toBeNull();
});

test('any other route shows the earnings', async () => {
  const { scope, sent } = await signedIn();
  render(<IOSAccountServiceScreen screen="earnings" entityId="invoices" {...scope} navigate={vi.fn()} />);
  screen.getByText('收益与提现');
  await waitFor(() => expect(sent('GET /me/earnings')).toHaveLength(1));
});
