/*
 * Drives the identity form through the withdrawal screen against a sandbox server, with in-memory
 * storage and a simulated file picker. The first test marks everything typed or picked and then
 * searches storage writes, React keys, logs and error traces for the marks. The second runs with
 * both switches off and checks that nothing is posted and that private input is gone after
 * leaving.
 */
import { inspect } from 'node:util';

import { act, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { recordOf } from '../../../core/json';
import { getRecentUserErrorTraces } from '../../../core/messages/userFacing';
import { fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppState } from '../../../platform/appLifecycle.node';
import { documentRequests, willPickFiles } from '../../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { IOSWithdrawalScreen } from '../withdrawal/IOSWithdrawalScreen';

const SIDES = ['身份证件正面', '身份证件反面'];
const tick = (label: RegExp) => press(screen.getByLabelText(label));

async function open(who: 'lin' | 'zhou', switchedOn: boolean) {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const token = await sandbox.signIn(account);
  const props = { kycProtocolEnabled: switchedOn, kycMaterialUploadsEnabled: switchedOn, navigate: vi.fn() };
  const { container } = render(<IOSWithdrawalScreen accountId={account.id} token={token} {...props} />);
  await press('准备实名或收款资料');
  return { ...sandbox, token, container };
}

async function choose(side: string): Promise<void> {
  // The content begins with the PDF signature because the form inspects the file as well as its
  // name. The marks let the first test look for both.
  willPickFiles([{ name: 'MARKED-file.pdf', content: '%PDF-1.7 MARKED-content' }]);
  await press(`选择${side}`);
  await screen.findByText('本机材料类型与内容已检查，尚未上传或提交平台审核。');
}

/** The keys of all that React has drawn. */
function reactKeys(container: HTMLElement): unknown[] {
  // Walks React's internal tree by first child and next sibling, which reaches each drawn node
  // once. A missing link ends the branch with an empty list.
  const below = (node: unknown): unknown[] => {
    if (!node) return [];
    const { key, child, sibling } = recordOf(node);
    return [key, ...below(child), ...below(sibling)];
  };
  // React adds a random suffix to this property's name, so it can only be found by its prefix.
  const root: unknown = Object.entries(container).find(([name]) => name.startsWith('__reactContainer'))?.[1];
  return below(recordOf(recordOf(root).stateNode).current);
}

test('what is typed or picked reaches the server once, and no storage, log or key', async () => {
  const written: string[] = [];
  const store = createMemoryStore();
  // The comma expression notes key and value together and then passes the write on, so the app
  // still works with a real store.
  setSecureStore({ ...store, write: (key, value) => (written.push(key, value), store.write(key, value)) });
  const logs = (['log', 'info', 'warn', 'error', 'debug'] as const).map((level) => vi.spyOn(console, level));
  onTestFinished(() => logs.forEach((log) => log.mockRestore()));
  const { token, container, faults, sent } = await open('lin', true);
  // Drops what signing in and opening the screen wrote, leaving only the form's own writes to be
  // searched.
  written.length = 0;

  await press('申请变更实名与收款资料');
  for (const label of ['实名姓名或主体全称', '实名证件编号', '实名收款账户', '实名资料变更原因']) {
    fill(label, `MARKED-${label}`);
  }
  await tick(/^确认变更审核期间/);
  await tick(/^我确认资料真实有效/);
  for (const side of SIDES) {
    await choose(side);
    await press(`传送${side}`);
    await screen.findByText(/^材料已传送，安全检测/);
  }
  await press('核对实名准备资料');
  await screen.findByText(/^本次资料已核对/);
  // Taken while the checked form is still drawn, since its material sections carry the keys of
  // interest.
  const keys = reactKeys(container);
  // Makes the submission end unconfirmed, so the failure path's messages and records are searched
  // as well.
  faults.once('POST /me/kyc/submissions', { lost: 'before' });
  await press('确认提交实名资料变更');
  await screen.findByText(/^原请求结果尚未确认/);

  // Any second POST carrying a mark would land in `others` and fail the comparison with the empty
  // list.
  const [submission, ...others] = sent('POST').filter(({ body }) => inspect(body).includes('MARKED'));
  const { requestId, profileToken } = recordOf(submission?.body);
  expect([submission?.route, others]).toEqual(['POST /me/kyc/submissions', []]);
  // These two positive checks prove that the write recorder and the key walk do see data;
  // otherwise the search for secrets could pass on empty lists.
  expect(written).toContain(requestId);
  expect(keys).toContain('identity_front');
  const traces = [written, keys, logs.map(({ mock }) => mock.calls), getRecentUserErrorTraces()];
  // By default `inspect` shortens deep objects, long arrays and long strings, which could hide a
  // secret. Null lifts each limit.
  const everywhere = inspect(traces, { depth: null, maxArrayLength: null, maxStringLength: null });
  for (const secret of ['MARKED', 'kdoc1.', profileToken, token]) expect(everywhere).not.toContain(secret);
  expect(documentRequests.map(({ copyToCache }) => copyToCache)).toEqual([false, false]);
});

test('as shipped the form is checked and nothing sent; leaving keeps only the kind of application', async () => {
  const { sent } = await open('zhou', false);
  await screen.findByText('当前未登记资料，可准备首次实名申请。');
  await tick(/^仅实名认证/);
  await press('核对实名准备资料');
  screen.getByText(/^请主动阅读并勾选/);
  // The payout field is drawn only while `identityOnly` is false, so that choice has to be off
  // before this loop fills it.
  for (const label of ['实名姓名或主体全称', '实名证件编号', '实名收款账户']) fill(label, '12345678');
  await tick(/^我确认资料真实有效/);
  // The fields now pass, but no file has been picked, so the check stops at the first required
  // material.
  await press('核对实名准备资料');
  await screen.findByText(/^资料核对未通过/);
  for (const side of SIDES) await choose(side);
  await press('核对实名准备资料');
  await screen.findByText(/^字段与本机材料已核对/);
  expect([isEnabled('传送身份证件正面'), isEnabled('提交实名认证（暂未开放）')]).toEqual([false, false]);
  expect(sent('POST')).toEqual([]);

  await act(async () => setAppState('inactive'));
  screen.getByText(/^已离开实名办理页面/);
  await leaveAndReturn();
  await screen.findByText(/^已恢复认证类型等准备状态/);
  screen.getByText('同名收款账户证明（选填）');
  expect(screen.queryAllByDisplayValue('12345678')).toEqual([]);
  expect(screen.queryAllByText('已选本机材料，尚未传送')).toEqual([]);
});
