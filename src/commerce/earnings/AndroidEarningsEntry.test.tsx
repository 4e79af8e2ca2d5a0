import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { securePaymentStorage } from '../../core/session/sessionStorage';
import { button, isEnabled, press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { willPickFiles } from '../../platform/documentPicker.node';
import { installNativeModule } from '../../platform/nativeModules.web';
import { AndroidEarningsEntry } from './AndroidEarningsEntry';

async function open(who: 'lin' | 'chen', ...steps: string[]) {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  render(
    <AndroidEarningsEntry accountId={account.id} token={await sandbox.signIn(account)} navigate={vi.fn()} />,
  );
  for (const step of steps) await press(step);
  return sandbox;
}
const type = (label: string, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } });
const answer = (text: string) => act(async () => pressDialogButton(text));

test('a malformed account gets a sentence and the way back', async () => {
  const navigate = vi.fn();
  render(<AndroidEarningsEntry accountId="a b" token="t" navigate={navigate} />);
  screen.getByText('账户读取上下文无效');
  await press('返回我的');
  expect(navigate).toHaveBeenCalledWith('account');
});

test('each block fails and is read again by itself', async () => {
  const { faults } = await open('lin');
  await screen.findByText('共 13 条 · 当前显示 10 条 · 每批 10 条');
  faults.once('GET /me/earnings', { refuse: 403 });
  await press('个人提现');
  await screen.findByText(/最低税前申请额：¥100.00。 单次上限：¥200.00。$/);
  await screen.findByText('等待本人在微信确认收款');
  screen.getByText(/^个人提现的税款按规则预扣/);
  faults.once('GET /me/earnings', { change: 'pendingMinor', to: -1 });
  await press('重新加载收益');
  await screen.findByText('待结算：等待确认');
});

test('a person applies only for the amount that was asked about, and finishes a rejected withdrawal', async () => {
  const { sent, world } = await open('lin', '个人提现', '个人提现申请与原单恢复', '申请个人提现');
  screen.getByText('请核对个人认证、服务开放状态及税前申请金额');
  type('税前申请金额（元）', '120');
  await press('申请个人提现');
  type('税前申请金额（元）', '150.05');
  await answer('确认申请');
  await press('申请个人提现');
  expect(openDialog()?.message).toContain('¥150.05');
  await answer('确认申请');
  await screen.findByText('待管理员审核');
  expect(sent('POST').map(({ body }) => body)).toMatchObject([{ amountMinor: 15_005 }]);

  world.later.decide('personal withdrawal review', 'rejected');
  await press('重新加载原申请');
  await press('完成本单，申请下一笔');
  await answer('确认完成');
  await screen.findByText('申请金额');
  await press('返回收益');
  await screen.findByText(/^共 6 条/);
});

test('an application whose answer comes while the app is away is found at the return', async () => {
  const { faults, sent } = await open('lin', '个人提现', '个人提现申请与原单恢复');
  await screen.findByText('申请金额');
  type('税前申请金额（元）', '150');
  const release = faults.hold('POST /me/personal-withdrawals');
  await press('申请个人提现');
  await answer('确认申请');
  await waitFor(() => expect(sent('POST')).toHaveLength(1));
  await act(async () => (setAppState('background'), release()));
  act(() => setAppState('active'));
  await screen.findByText('待管理员审核');
  expect(sent('POST /me/personal-withdrawals')).toHaveLength(1);
});

test('a page of a company’s history stays until the next is there, and a failure leads to the first', async () => {
  const { faults } = await open('chen', '企业提现', '下一页企业记录');
  await screen.findByText('共 12 条企业记录 · 第 2 / 2 页');
  expect(isEnabled('下一页企业记录')).toBe(false);
  const release = faults.hold('GET /me/corporate-withdrawals/page');
  await press('上一页企业记录');
  screen.getByText(/第 2 \/ 2 页/);
  expect(isEnabled('上一页企业记录')).toBe(false);
  release();
  await screen.findByText(/第 1 \/ 2 页/);
  faults.once('GET /me/corporate-withdrawals/page', { refuse: 404 });
  await press('下一页企业记录');
  await screen.findByText('企业提现历史接口暂不可用，请稍后重试');
  await press('重新加载企业历史');
  await screen.findByText(/第 1 \/ 2 页/);
});

test('a company that has asked for more than its balance corrects the amount, also if it has gone back', async () => {
  const CREATE = 'POST /me/corporate-withdrawals';
  const { faults, sent } = await open('chen', '企业提现', '企业提现申请与原单恢复');
  type('企业提现金额', '9000000');
  const refuse = faults.hold(CREATE);
  await press(button('申请企业提现'));
  await waitFor(() => expect(sent(CREATE)).toHaveLength(1));
  await press('返回收益');
  await answer('放弃修改并返回');
  await act(async () => refuse());
  await press('企业提现申请与原单恢复');
  await screen.findByLabelText('企业提现金额');
  type('企业提现金额', '9000000');
  await press(button('申请企业提现'));
  await screen.findByText('信息已变化，请刷新查看最新结果，先不要重复提交');
  type('企业提现金额', '500');
  await press(button('申请企业提现'));
  await screen.findByText('本单明细');
  expect(sent(CREATE)).toHaveLength(3);
});

test('a company whose withdrawal was rejected with its upload in doubt can apply again', async () => {
  const { faults, world } = await open('chen', '企业提现', '等待上传企业发票', '进入原单处理');
  willPickFiles([{ name: '发票.pdf', content: '%PDF-1.4' }]);
  faults.once('PUT /{...key}', { lost: 'after' });
  await press('选择并上传PDF发票');
  await screen.findByText('查询原PDF上传授权');
  expect(screen.queryByText('结束本机原单处理')).toBeNull();
  world.corporateWithdrawals[0]!.state = 'rejected';
  await press('查询原企业提现');
  await press('结束本机原单处理');
  for (const step of ['返回收益', '企业提现申请与原单恢复']) await press(step);
  await screen.findByLabelText('企业提现金额');
});

test('the forms of the next withdrawal are empty, also when the end of the last one was not confirmed', async () => {
  const { world } = await open('chen', '企业提现', '企业提现申请与原单恢复');
  const valueOf = async (label: string) => (await screen.findByLabelText<HTMLInputElement>(label)).value;
  async function applyAndUpload(amount: string): Promise<void> {
    type('企业提现金额', amount);
    await press(button('申请企业提现'));
    willPickFiles([{ name: '发票.pdf', content: '%PDF-1.4' }]);
    await press('选择并上传PDF发票');
    await screen.findByText('提交企业发票审核');
  }
  await applyAndUpload('300');
  type('企业发票号码', '26332000000000418899');
  world.corporateWithdrawals[0]!.state = 'rejected';
  await press('查询原企业提现');
  const { remove } = securePaymentStorage;
  vi.spyOn(securePaymentStorage, 'remove').mockImplementationOnce(async (key) => {
    await remove(key);
    throw new Error('the storage did not answer');
  });
  await press('结束本机原单处理');
  await press('查询原企业提现');
  expect(await valueOf('企业提现金额')).toBe('');
  await applyAndUpload('400');
  expect(await valueOf('企业发票号码')).toBe('');
});

test('an unknown application is asked for only by hand, and keeps other withdrawals read-only', async () => {
  const { faults, sent } = await open('chen', '企业提现', '企业提现申请与原单恢复');
  type('企业提现金额', '500');
  await press('返回收益');
  await answer('继续编辑');
  faults.once('POST /me/corporate-withdrawals', { lost: 'before' });
  await press(button('申请企业提现'));
  await screen.findByText('本机保留原申请金额 ¥500.00，只查询或继续同一原单，不自动重新申请。');
  for (const step of ['返回收益', '企业提现申请与原单恢复']) await press(step);
  await screen.findByText('原申请结果仍未知，请查询原单。请保留原记录，不要重新申请。');
  expect(sent('POST')).toHaveLength(1);
  await press('查询原企业提现');
  await screen.findByText('尚未找到原申请，结果仍未知。请保留原记录，不要重新申请。');

  for (const step of ['返回收益', '等待上传企业发票', '进入原单处理']) await press(step);
  await screen.findByText(/另一本机原单仍在处理中/);
  expect(screen.queryByText('选择并上传PDF发票')).toBeNull();
});

test('an upload goes on after the picker has covered the app, and is resumed with the same PDF', async () => {
  const { faults } = await open('chen', '企业提现', '等待上传企业发票', '进入原单处理');
  const file = [{ name: '发票.pdf', content: '%PDF-1.4' }];
  willPickFiles(file, { leavesApp: true });
  faults.once('PUT /{...key}', { lost: 'before' });
  await press('选择并上传PDF发票');
  await press('查询原PDF上传授权');
  await screen.findByText(/^已找到同一原文档，文件大小8字节。/);
  willPickFiles(file);
  await press('继续同一PDF原上传');
  await answer('选择原PDF并核验');
  await screen.findByText('提交企业发票审核');
});

const PAGE = { page: 0, width: 10, height: 10, image: 'iVBORw0KGgo=' };
async function preview(pageCount: number, page: object, lifetime = 60_000) {
  const close = vi.fn(async () => true);
  installNativeModule('ZtvCoursePdfPreview', {
    open: async () => ({ pageCount }),
    page: async () => page,
    close,
  });
  const { faults, world } = await open('chen', '企业提现', '企业发票待审核', '进入原单处理');
  await screen.findByText('查看本单发票');
  const to = new Date(world.now() + lifetime).toISOString();
  faults.once('GET /me/corporate-withdrawals/{id}/documents/{documentId}', { change: 'expiresAt', to });
  await press('查看本单发票');
  return close;
}

test.each([
  [257, PAGE],
  [1, { ...PAGE, width: 1537 }],
  [1, { ...PAGE, image: 'PHN2Zz4=' }],
])('a document of %i pages with the page %j is refused and dropped', async (pageCount, page) => {
  const close = await preview(pageCount, page);
  await screen.findByText('材料预览未完成，请重新读取本单并核对权限');
  expect(close).toHaveBeenCalledOnce();
});

test.each([
  ['the app leaves', () => setAppState('background')],
  ['its grant ends', () => vi.advanceTimersByTime(60_000)],
])('a page goes when %s', async (_, happen) => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    const close = await preview(1, PAGE);
    await screen.findByText('第 1 / 1 页');
    expect(isEnabled('下一页材料')).toBe(false);
    await act(async () => happen());
    expect(screen.queryByText('第 1 / 1 页')).toBeNull();
    expect(close).toHaveBeenCalledOnce();
  } finally {
    vi.useRealTimers();
  }
});
