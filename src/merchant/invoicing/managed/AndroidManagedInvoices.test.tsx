/*
 * Drives the managed invoicing screen as a user would, against a simulated server: choosing an
 * application, filling in the review, confirming in a dialog and watching the result. The tests
 * cover when a draft may be lost, when an approval must not be sent, and when the workspace is
 * read again. Two callbacks stand in for the host and record what the screen reports as unsaved or
 * busy.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { connectManager } from '../../../management/testing/connectManager';
import { setAppState } from '../../../platform/appLifecycle.node';
import { addApplication, APPROVE, WORKSPACE } from '../../testing/invoiceApplication';
import { AndroidManagedInvoices } from './AndroidManagedInvoices';

const SUBMIT = '确认审核并提交开票';
const REFRESH = '刷新开票工作区与原单';
const shows = (text: string | RegExp) => screen.findAllByText(text);
const answer = (text: string) => act(async () => pressDialogButton(text));
const note = () => screen.getByLabelText<HTMLInputElement>('开票审核说明');

/**
 * Starts with exactly count applications, whatever the world held before. The returned select
 * presses the first of them, and enabled overrides the switch for writes.
 */
async function open({ enabled = true, count = 1 } = {}) {
  const manager = await connectManager();
  const { world, scope } = manager;
  world.invoices.all.length = 0;
  const [invoice] = Array.from({ length: count }, () => addApplication(world));
  const host = { onDirtyChange: vi.fn(), onBusyChange: vi.fn() };
  render(<AndroidManagedInvoices {...scope} {...host} ports={{ ...scope, enabled }} />);
  await shows('税目与业务映射');
  return { ...manager, ...host, select: () => press(`查看申请 ${invoice?.invoiceRequestNo}`) };
}

async function fill(text = '已核对') {
  await press('文化活动服务 · 服务端税率 6.00%');
  fireEvent.change(note(), { target: { value: text } });
}

test('an application is approved, waits for the provider and is then seen issued', async () => {
  const { select, world, onDirtyChange, onBusyChange } = await open({ count: 2 });
  await select();
  // One character is under the minimum of two, so submitting only brings up the sentence asking
  // for a proper note.
  await fill('好');
  expect(screen.queryByText(/图书及文创用品 · 服务端税率/)).toBeNull();
  await press(SUBMIT);
  await shows('请选择当前商户的有效税目，并填写2至500字审核说明');
  // Choosing again while the draft has changes asks first; staying must keep both the note and the
  // unsaved state.
  await select();
  await answer('继续编辑');
  expect(note().value).toBe('好');
  expect(onDirtyChange).toHaveBeenLastCalledWith(true);

  await press(`查看申请 ${world.invoices.all[1]!.invoiceRequestNo}`);
  await answer('放弃并选择');
  await shows(`审核原申请：${world.invoices.all[1]!.invoiceRequestNo}`);
  // Moving to the other application after discarding starts a clean draft, with neither the old
  // note nor the old tax item.
  expect([note().value, screen.queryByText(/^已选/)]).toEqual(['', null]);

  await select();
  await fill();
  await press(SUBMIT);
  await answer('确认提交');
  await shows('服务器已受理本次审核，正在等待实际开票结果');
  await shows(/· 开票服务已受理/);
  // Once the server has accepted the review the draft is no longer unsaved, even though the
  // invoice itself isn't issued yet.
  expect(onDirtyChange).toHaveBeenLastCalledWith(false);

  // Acceptance and issuing are separate steps: the provider's decision is made here, and the
  // screen learns of it through the refresh.
  world.later.decide('merchant invoice');
  await press(REFRESH);
  await shows('已交付发票');
  expect(screen.queryByText(/原单处理中/)).toBeNull();
  await waitFor(() => expect(onBusyChange).toHaveBeenLastCalledWith(false));
});

test('a yes after a trip to the background sends nothing, and a lost request bars a second one', async () => {
  const { select, sent, faults } = await open();
  await select();
  await fill();
  await press(SUBMIT);
  // The app leaves and returns while the confirmation dialog is open, so the yes that follows
  // belongs to a question no longer valid.
  await act(async () => setAppState('background'));
  await act(async () => setAppState('active'));
  await answer('确认提交');
  await waitFor(() => expect(isEnabled(SUBMIT)).toBe(true));
  // The button is enabled again by now, so the run has ended and the empty list isn't just a
  // request yet to come.
  expect(sent('POST')).toEqual([]);

  // The request never reached the server, but the screen can't know that, so it must bar a second
  // submission and keep the note.
  faults.once(APPROVE, { lost: 'before' });
  await press(SUBMIT);
  await answer('确认提交');
  await shows('原开票结果待核对，请查询原单，不会自动重试');
  expect(isEnabled(SUBMIT)).toBe(false);
  expect(note().value).toBe('已核对');
});

test('a failed read leaves the workspace on show and blocks the approval', async () => {
  const { select, faults } = await open();
  await select();
  await fill();
  // The read fails with a complete draft in place, so the disabled button is due to the failed
  // read and not to a missing field.
  faults.once(WORKSPACE, { refuse: 500 });
  await press(REFRESH);
  await shows('自动开票工作区读取失败，原数据待核对，暂不能提交');
  await shows('冬季共读营');
  expect(isEnabled(SUBMIT)).toBe(false);
});

test('with writes off everything can be read, ten applications at a time', async () => {
  // Eleven is one more than the first batch: ten show, and one press reveals the last.
  const { select } = await open({ enabled: false, count: 11 });
  expect(screen.getAllByText('冬季共读营')).toHaveLength(10);
  await press('显示更多开票申请');
  expect(screen.getAllByText('冬季共读营')).toHaveLength(11);
  await shows('只读');
  await select();
  await fill();
  expect(isEnabled(SUBMIT)).toBe(false);
  // An application is selected at this point, which takes away the row's press handler, so it is
  // no longer offered as a button.
  expect(screen.queryByRole('button', { name: /开票政策/ })).toBeNull();
});

test('a set-up pane takes the place of the workspace, which is read again afterwards', async () => {
  const { world, onDirtyChange } = await open({ count: 0 });
  await shows('当前商户没有开票申请');
  await press('开票授权状态');
  expect(screen.queryByText(REFRESH)).toBeNull();
  // Added while the pane covers the workspace, so it can appear afterwards only if closing the
  // pane triggers a new read.
  addApplication(world);
  await press(/^返回/);
  await shows('冬季共读营');
  await press('开票政策');
  await press(await screen.findByRole('switch', { name: '微信卡包' }));
  // The policy pane keeps its own draft, and this shows that its unsaved state reaches the host
  // through the surrounding screen.
  expect(onDirtyChange).toHaveBeenLastCalledWith(true);
});
