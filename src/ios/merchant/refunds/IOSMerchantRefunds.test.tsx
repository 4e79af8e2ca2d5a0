/*
 * Drives the refund panel as an owner would, by button titles and field labels, against a test
 * server that can lose or refuse a request. `recoveryEnabled` decides between two ways of
 * deciding: off, a draft is saved on the phone and the decision goes to the route without a key;
 * on, the review sends it to `DECIDE` and can look it up later. The tests guard three things above
 * all: typed input isn't lost unasked, a decision isn't sent twice, and an unknown outcome blocks
 * a new one.
 */
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import type { RefreshHandle } from '../../../merchant/refunds/course/CourseDiamondRefundReviewPanel';
import { DECIDE, REVIEW, waitingRefunds } from '../../../merchant/testing/ownerRefunds';
import { openDialog } from '../../../platform/dialogs';
import { businessActionStorage } from '../../growth/businessActionStorage';
import { type IOSRoute, IOSRouteContext } from '../../../ui/ios/routeContext';
import { ownerWithRefund } from '../../testing/waitingRefund';
import { IOSMerchantRefunds } from './IOSMerchantRefunds';

const UNKEYED = 'POST /refunds/{id}/owner-decision';
const SUBMIT = '确认提交审核决定';
const SAVE = '保存本机审核资料';
const BACK = '返回退款待办';
const REASON = '退款审核理由';
const shows = (text: string | RegExp) => screen.findByText(text);
const valueOf = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;

/**
 * `show` spreads `switches` at the moment it renders, so a test that keeps the object can change
 * it between two renders. `refund` is the server's own record, and writing to it plays a change
 * made elsewhere.
 */
async function setUp(switches: { enabled?: boolean; recoveryEnabled?: boolean } = {}) {
  const owner = await ownerWithRefund();
  const { scope, refund } = owner;
  const onRefreshChange = vi.fn<(handle: RefreshHandle | null) => void>();
  const show = async (route?: IOSRoute) => {
    const refunds = <IOSMerchantRefunds {...{ scope, onRefreshChange }} {...switches} onClose={() => {}} />;
    render(route ? <IOSRouteContext value={route}>{refunds}</IOSRouteContext> : refunds);
    await shows(/^待审核 \d+ 条/);
  };
  const open = () => press(`准备审核 ${refund.refundNo}`);
  // The spaces around the reason are there on purpose: the form and the draft keep them, while the
  // question before sending shows the reason without them.
  async function prepare() {
    await open();
    await press('同意所填金额');
    fill(REASON, ' 情况属实 ');
  }
  // Uses the handle reported last, since the panel may have replaced or withdrawn an earlier one.
  const pull = () => act(async () => onRefreshChange.mock.lastCall?.[0]?.refresh());
  return { ...owner, show, open, prepare, pull };
}

test('as shipped, a draft is kept and found again after its refund has left the queue', async () => {
  const { show, prepare, refund } = await setUp();
  await show();
  await shows('课程退钻审核暂未开放。');
  await prepare();
  expect(valueOf('批准退款金额')).toBe('5.00');
  expect(isEnabled(SUBMIT)).toBe(false);
  await press(BACK);
  expect(openDialog()?.title).toBe('审核资料尚未保存');
  await answer('取消');
  await press(SAVE);
  await shows('资料已保存到本机，尚未提交审核决定。');
  await press(BACK);

  // Closing the refund takes it out of the queue, so from here the saved draft is the one way back
  // to it.
  refund.status = 'closed';
  await press(`继续原审核 ${refund.refundNo}`);
  await press('查询原审核待办');
  await shows(/^原申请已不在当前待办/);
  expect(valueOf(REASON)).toBe(' 情况属实 ');
});

test('a draft of a refund that has changed must be prepared again before it is sent', async () => {
  const { show, open, prepare, refund, sent } = await setUp({ enabled: true });
  await show();
  await prepare();
  await press(SAVE);
  await shows(/^资料已保存到本机/);
  await press(BACK);
  // The draft was made for ¥5.00 and 400 minor units are ¥4.00. The saved approval no longer fits
  // the request, so it may not be sent until it is prepared anew.
  refund.requestedMinor = 400;
  await press('重新读取待审核退款');
  await shows(/^申请：¥4.00/);
  await open();
  await shows(/^原待办信息与本机草稿不同/);
  expect(isEnabled(SUBMIT)).toBe(false);
  await press('按当前申请重新准备');
  await press('同意所填金额');
  fill(REASON, '情况属实');
  await press(SUBMIT);
  expect(openDialog()?.message).toBe('同意 ¥4.00。不表示退款已经到账。');
  await answer('确认');
  await shows(/^已收到审核回执/);
  expect([SAVE, SUBMIT, '拒绝申请'].some(isEnabled)).toBe(false);
  expect(sent(UNKEYED)).toHaveLength(1);
});

// The second column is `recoveryEnabled`. The question is already open when something happens in
// between, so the yes would answer for content that is no longer what was asked about.
test.each([
  ['an edit', false, async () => fill(REASON, '改了')],
  ['a trip to another app', false, leaveAndReturn],
  ['an edit in the review', true, async () => fill(REASON, '改了')],
])('a yes after %s sends nothing', async (_, recoveryEnabled, meanwhile) => {
  const { show, prepare, sent } = await setUp({ enabled: true, recoveryEnabled });
  await show();
  await prepare();
  await press(SUBMIT);
  await meanwhile();
  await answer('确认');
  // The choices are off for as long as a decision is under way, and after it.
  await press('拒绝申请');
  // Both routes are counted, so a decision that took the wrong one would be noticed too.
  expect([...sent(UNKEYED), ...sent(DECIDE)]).toEqual([]);
});

test.each([false, true])(
  'what was typed outlives a look at another app, until it’s given up',
  async (recoveryEnabled) => {
    const { show, open, prepare } = await setUp({ recoveryEnabled });
    await show();
    await prepare();
    fill('批准退款金额', '3');
    await leaveAndReturn();
    await screen.findByDisplayValue('3');
    expect(valueOf(REASON)).toBe(' 情况属实 ');
    if (!recoveryEnabled) await press('查询原审核待办');
    await press(BACK);
    await answer(recoveryEnabled ? '放弃本次输入' : '放弃未保存修改');
    await open();
    await press('同意所填金额');
    // Giving up restores the requested ¥5.00 and not the typed 3, and the reason is empty again.
    expect([valueOf('批准退款金额'), valueOf(REASON)]).toEqual(['5.00', '']);
  },
);

test('an untouched amount follows the refund, and nothing typed for it shows at another', async () => {
  const { show, open, refund, world } = await setUp({ recoveryEnabled: true });
  await show();
  await open();
  await press('同意所填金额');
  fill(REASON, '情况属实');
  // The amount hasn't been touched, so after the return it moves from 5.00 to 4.00, while the
  // typed reason stays.
  refund.requestedMinor = 400;
  await leaveAndReturn();
  await screen.findByDisplayValue('4.00');
  expect(valueOf(REASON)).toBe('情况属实');
  fill('批准退款金额', '3');
  await press(BACK);
  await answer('放弃本次输入');
  // The second refund gets an amount of its own, so 2.00 on the screen can't come from the 3 typed
  // before or from the first refund.
  const other = Object.assign(waitingRefunds(world)[1]!, { requestedMinor: 200 });
  await press(`准备审核 ${other.refundNo}`);
  await screen.findByDisplayValue('2.00');
  expect(valueOf(REASON)).toBe('');
});

test('a save that ends late takes nothing from the refund that was opened meanwhile', async () => {
  const { show, prepare, world } = await setUp();
  let back = () => {};
  // Catches the panel's back handler, so the test can leave the refund while its save is still
  // under way.
  const registerPanelBack = (onBack: () => void) => {
    back = onBack;
    return () => {};
  };
  const route = { native: true, focused: true, setTitle() {}, setUnsaved() {}, registerPanelBack };
  await show(route);
  await prepare();
  const { write } = securePaymentStorage;
  let goOn = () => {};
  // Holds the write until `goOn` is called. The other refund is opened and filled in during that
  // gap, and then the old save is let through to the real storage.
  const held = new Promise<void>((resolve) => (goOn = resolve));
  const writing = vi.spyOn(securePaymentStorage, 'write').mockImplementation(async (...given) => {
    await held;
    return write(...given);
  });
  await press(SAVE);
  await waitFor(() => expect(writing).toHaveBeenCalled());
  act(() => back());
  await press(`准备审核 ${waitingRefunds(world)[1]!.refundNo}`);
  await press('拒绝申请');
  fill(REASON, '已经听完了课');
  await act(async () => goOn());
  await Promise.all(writing.mock.results.map(({ value }) => value));
  // The writes have ended by now; one more turn lets the panel react to them, so a late reset of
  // the form would show up in the last line.
  await act(async () => {});
  expect(valueOf(REASON)).toBe('已经听完了课');
});

test('a decision without a key whose outcome is unknown bars one with a key', async () => {
  const switches = { enabled: true, recoveryEnabled: false };
  const { show, open, prepare, faults } = await setUp(switches);
  await show();
  await prepare();
  await press(SUBMIT);
  // Lost before it arrives, so the server has decided nothing. The panel can't know that and has
  // to treat the outcome as open.
  faults.once(UNKEYED, { lost: 'before' });
  await answer('确认');
  // The panel must have finished with the failed request before it is taken down, or the second
  // render could start from a half-written record.
  await waitFor(() => expect(isEnabled(BACK)).toBe(true));
  cleanup();
  // Read by the next `show`, which plays the same phone after the switch to decisions with a key.
  // The old record must still block approval and submission.
  switches.recoveryEnabled = true;
  await show();
  await open();
  await shows('旧版原审核结果尚未确认，请保留资料联系支持，不能补发新审核。');
  expect(['同意所填金额', SUBMIT].some(isEnabled)).toBe(false);
});

test('a damaged draft keeps the form off and stays as it is', async () => {
  const { show, open, scope, refund } = await setUp();
  // The key has to be the one the panel uses for this refund, or the damaged record wouldn't be
  // found. Back is off as well here, and the last check proves that the record wasn't repaired or
  // overwritten.
  const slot = businessActionStorage(scope.accountId, `merchant-refund:${scope.communityId}:${refund.id}`);
  await slot.write({ version: 2 });
  await show();
  await open();
  await shows('原审核结果尚未确认，请保留资料并查询，不要重复提交');
  expect([BACK, SAVE, '查询原审核待办'].some(isEnabled)).toBe(false);
  expect(await slot.read()).toEqual({ version: 2 });
});

test('a listed refund that is approved already gets a sentence and no form', async () => {
  const { show, open, refund } = await setUp();
  // The refund stays in the queue with 1.00 approved, so the list and the refund contradict each
  // other and the panel has to go by the refund.
  refund.approvedMinor = 100;
  await show();
  await open();
  await shows('原申请已不在待社群审核阶段，请查询当前处理结果');
});

test('the review looks up a decision whose reply was lost', async () => {
  const { show, prepare, faults, sent } = await setUp({ enabled: true, recoveryEnabled: true });
  await show();
  await prepare();
  await press(SUBMIT);
  expect(openDialog()?.message).toContain('用户申请：¥5.00\n同意金额：¥5.00\n审核理由：情况属实\n');
  // Lost after it arrives: the decision is applied and just the reply is missing. The lookup can
  // therefore find it, and the count at the end shows that it wasn't sent again.
  faults.once(DECIDE, { lost: 'after' });
  await answer('确认');
  await shows('本次审核结果尚未确认，请保留记录并查询原审核，勿再次提交');
  expect(isEnabled(SUBMIT)).toBe(false);
  await press('查询原审核结果');
  await shows('原审核已核对，不会再次提交；这不代表退款已到账。');
  expect(sent(DECIDE)).toHaveLength(1);
});

test('after a decision is proven not applied, only a new read unlocks the review', async () => {
  const { show, prepare, pull, scope, refund } = await setUp({ enabled: true, recoveryEnabled: true });
  const { request } = scope;
  // Changes the refund just before a POST goes out, so the first decision meets a request that
  // differs from the one reviewed. The second POST writes the same text again, which `pull` has
  // read by then, so that one is accepted.
  scope.request = (path, options, token) => {
    if (options?.method === 'POST') refund.reason = '刚刚改了理由';
    return request(path, options, token);
  };
  await show();
  await prepare();
  fill('批准退款金额', '2');
  await press(SUBMIT);
  await answer('确认');
  await shows(/^原申请或审核内容已变化/);
  await press('查询原审核结果');
  await shows(/^这次审核请求已确认未执行。/);
  // Knowing that nothing was applied isn't enough to send again, because the panel still shows the
  // refund as it was before the change.
  expect(isEnabled(SUBMIT)).toBe(false);
  await pull();
  await press(SUBMIT);
  await answer('确认');
  await shows(/^已核对原审核回执/);
  // The typed 2 is ¥2.00, kept through the refusal and the new read.
  expect(refund.approvedMinor).toBe(200);
});

test('a failed review can be read again, and a lost right ends the panel', async () => {
  const { show, open, faults } = await setUp({ recoveryEnabled: true });
  await show();
  faults.once(REVIEW, { refuse: 404 });
  await open();
  await shows('原审核服务暂不可用，请保留记录，稍后查询');
  // A 404 leaves the panel open for another try, while a 403 on that try ends it with a message
  // about the missing right.
  faults.once(REVIEW, { refuse: 403 });
  await press('重新读取原申请');
  await shows('当前账号没有退款审核权限，请重新进入后核对。');
});
