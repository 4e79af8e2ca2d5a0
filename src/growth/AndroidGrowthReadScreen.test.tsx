/*
 * Drives the growth screens by their visible texts against a sandbox that holds the accounts, the
 * faults and a record of the requests sent. `open` hands back the sandbox's handles with the
 * render result and a `page` factory, so a test can change the world, hold or fail a request or
 * redraw with another access, and then compare the screen with the requests counted. Two accounts
 * recur: 'lin', who may read the promoters and make codes, and 'zhou', a member who may not.
 */
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../core/api';
import { answer, fill, isEnabled, leaveAndReturn, press, type } from '../core/testing/hands';
import { drawLowRows } from '../core/testing/lowRows';
import { connectSandbox } from '../core/testing/sandbox';
import type { AccessContext } from '../navigation/access';
import {
  androidPersonalContributionTarget,
  androidPersonalPromotionTarget,
} from '../navigation/personalGrowthTargets';
import { watchUnsavedEdits } from '../navigation/testing/watchUnsavedEdits';
import { setAppState } from '../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../platform/secureStore.node';
import { AndroidGrowthReadScreen } from './AndroidGrowthReadScreen';
import type { GrowthMode } from './growthPages';

/**
 * Keeps `{id}` unfilled, as the sandbox matches routes by pattern. The same string counts the
 * requests, holds a reply and loses a request.
 */
const CREATE = 'POST /communities/{id}/redemption-codes/batch-operations';
const shows = (text: string | RegExp) => screen.findByText(text);

drawLowRows();

/**
 * The access comes from the sandbox by `apiRequest` with the fresh token, so roles set in the
 * world reach the screen as they would on a phone. Without `target` the screen falls back to the
 * current community.
 */
async function open(mode: GrowthMode, who: 'lin' | 'zhou' = 'lin', target?: string) {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const token = await sandbox.signIn(account);
  const access = (await apiRequest('/account/access-context', {}, token)) as AccessContext;
  // A function and not an element, because tests redraw it with a changed access while account,
  // token and target stay the same.
  const page = (context = access) => (
    <AndroidGrowthReadScreen
      accountId={account.id}
      token={token}
      access={context}
      communityId={target}
      mode={mode}
      navigate={vi.fn()}
    />
  );
  // Only this first render has the wrapper. A test that later calls `render(page())` itself draws
  // without it, so `asksOn` can't speak for that second tree.
  const { wrapper, asksOn } = watchUnsavedEdits();
  return { ...sandbox, ...render(page(), { wrapper }), access, page, asksOn };
}

// The section's level is checked before its list is read: a refused section passes `null` as its
// kind to the records hook. The empty list of requests proves this, where the notice alone would
// not.
test('a member reads the rules, and the promoters are not even asked for', async () => {
  const { sent } = await open('growth', 'zhou');
  await shows('贡献预算比例：5.50%');
  await press('推广员');
  await shows('推广员名单仅向当前社群主开放');
  await press('直接成交');
  await shows('暂无直接成交');
  expect(sent('GET /communities/{id}/growth/promoters/page')).toEqual([]);
});

// Passes because the promotion target is handled before the screen looks for a community. Moved
// below that check, it would end in the notice to enter a community first.
test('the promotion page opens for a member without a current community', async () => {
  const { rerender, page, access } = await open('growth', 'zhou', androidPersonalPromotionTarget);
  rerender(page({ ...access, currentCommunity: null }));
  await shows('开通我的推广');
});

// Two refusals wait for a single press, so a read that is tried a second time is refused as well.
// Afterwards the role changes in the world only, and the screen keeps its old access: the refusal
// therefore arrives with the next page and must clear rows that are already drawn.
test('a next page that is lost moves nothing, and a right that is lost takes away what was shown', async () => {
  const { world, faults } = await open('growth');
  await press('推广员');
  await shows('沈砚秋');
  for (let times = 0; times < 2; times++)
    faults.once('GET /communities/{id}/growth/promoters/page', { refuse: 503 });
  await press('加载更多记录');
  await shows('暂时无法加载，请稍后刷新重试');
  expect(screen.queryByText('重新加载')).toBeNull();
  world.communities.reading.members[0]!.role = 'admin';
  await press('加载更多记录');
  await shows('此记录仅向当前社群主开放');
  expect(screen.queryByText('沈砚秋')).toBeNull();
});

// Follows the kept community id through its life: set by the first access, held when the current
// community becomes null, and dropped when the access belongs to another user.
test('own contributions keep their community, hide in the background and are read again', async () => {
  const { sent, rerender, page, access } = await open(
    'contributions',
    'zhou',
    androidPersonalContributionTarget,
  );
  await shows('整理了前三章的人物关系图');
  rerender(page({ ...access, currentCommunity: null }));
  act(() => setAppState('background'));
  // Compares the whole body, so a header or a single record left standing in the background would
  // fail here.
  expect(document.body.textContent).toBe('返回后将重新核对本人贡献记录。');
  act(() => setAppState('active'));
  await shows('整理了前三章的人物关系图');
  // One read on opening and one after the return. The redraw without a current community in
  // between must not add a third.
  expect(sent('GET /communities/{id}/growth/contribution/events/mine/page')).toHaveLength(2);
  rerender(page({ ...access, userId: 'someone else' }));
  await shows('请先选择要查看本人贡献记录的社群');
});

// The first preview fails since evidence and points are still empty, while the description typed
// before the attempt to leave has survived. Only the second, with 80 points, passes and stores the
// draft.
test('a draft is guarded, previewed, found again and deleted, with nothing sent', async () => {
  const { sent, page } = await open('contributions', 'zhou');
  await press('记录本机贡献草稿');
  await shows('预览提交内容');
  type('说明本次贡献及成果', '整理了共读书单');
  await press('返回贡献周期');
  await answer('继续编辑');
  await press('预览提交内容');
  await shows('说明和证据至少填写5个字，积分应为1至1000000的整数');
  type('填写符合本期要求的证据', '见置顶图文');
  type('填写1至1000000的整数', '80');
  await press('预览提交内容');
  await shows('提交暂未开放，草稿已保存在本机。');

  // Unmounting throws away the form's state, so the description found below can only come from the
  // phone's storage.
  cleanup();
  render(page());
  await press('记录本机贡献草稿');
  await shows('说明：整理了共读书单');
  await press('删除本机草稿');
  await answer('删除本机记录');
  await shows('本机记录已删除');
  expect(screen.queryByDisplayValue('80')).toBeNull();
  expect(sent('POST')).toEqual([]);
});

/**
 * Waits until the preview can be pressed, since choosing a course doesn't enable it at once.
 * Callers may press it straight away.
 */
async function chooseCourse() {
  const opened = await open('manageRedemptions');
  await press('准备兑换码批次');
  await press('慢读一首诗');
  await waitFor(() => expect(isEnabled('预览本次操作')).toBe(true));
  return opened;
}

// Three ways to be wrong: 12.345 has one decimal too many, 01 isn't accepted as a way to write a
// number, and 600 is well written but above 500, which gets the general sentence instead of the
// one for the field.
test.each([
  ['优惠比例（%）', '12.345', '优惠比例请输入0.01–100，最多两位小数'],
  ['生成数量（1–500）', '01', '请输入1–500的整数数量'],
  ['生成数量（1–500）', '600', '请检查兑换内容、优惠比例、数量和有效期'],
])(
  '%s typed as %s gets its sentence and stays, however long the record takes',
  async (label, text, sentence) => {
    await chooseCourse();
    fill(label, text);
    // A store whose reads never finish. The sentence must appear all the same, so the check of the
    // terms can't wait for the stored record.
    setSecureStore({ ...createMemoryStore(), read: () => new Promise(() => {}) });
    await press('预览本次操作');
    await shows(sentence);
    screen.getByDisplayValue(text);
  },
);

// Two kinds of keeping are told apart: typed terms live as long as the mounted page, while
// previewed terms also outlive it. Typing 12.5 is shown as 12.50% and sent as 1250 basis points.
test('an edit takes the preview away and stays, and an unsent preview fills the next form', async () => {
  const { page, world, asksOn } = await chooseCourse();
  expect(asksOn('manageRedemptions')).toBe(false);
  await press('选择可选推广员');
  await press('推广员：何其');
  fill('优惠比例（%）', '12.5');
  await press('预览本次操作');
  await shows('优惠比例：12.50%');
  fill('生成数量（1–500）', '7');
  expect(screen.queryByText('确认本次生成')).toBeNull();
  // Choosing a course alone left this false above; typed terms turn it true.
  expect(asksOn('manageRedemptions')).toBe(true);
  // The shell keeps a page with typed terms under the version that it began with.
  world.communities.reading.members[0]!.capabilities.push('later');
  await leaveAndReturn();
  await waitFor(() => expect(isEnabled('预览本次操作')).toBe(true));
  screen.getByDisplayValue('7');
  await press('收起操作表单');
  await press('准备兑换码批次');
  await waitFor(() => expect(isEnabled('预览本次操作')).toBe(true));
  screen.getByDisplayValue('7');

  // The 7 was typed after the preview and never previewed, so it goes with the page. The new form
  // takes up the previewed terms, and one code is made, not seven. The promoter returns without a
  // name, yet the batch carries the right id.
  cleanup();
  render(page());
  await press('准备兑换码批次');
  await shows('已选推广员：上次选择的推广员');
  await press('预览本次操作');
  await press('确认本次生成');
  await shows('生成成功，共 1 张兑换码');
  expect(world.redemptions.batches[0]).toMatchObject({
    targetTitle: '慢读一首诗',
    discountBps: 1250,
    promoterUserId: world.accounts.named('何其').id,
  });
});

// The reply is held until the app has been away and is active again. The result must then come
// from one lookup by request key, and the create request must still count one: sending it twice
// could make two batches.
test('a batch whose reply comes while the app is away is looked up on return', async () => {
  const { faults, sent } = await chooseCourse();
  await press('预览本次操作');
  const reply = faults.hold(CREATE);
  await press('确认本次生成');
  await waitFor(() => expect(sent(CREATE)).toHaveLength(1));
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  reply();
  await shows('生成成功，共 1 张兑换码');
  expect(sent('GET /communities/{id}/redemption-codes/operations/{requestKey}')).toHaveLength(1);
  expect(sent(CREATE)).toHaveLength(1);
});

test('the terms of a batch that was turned down stay to be corrected', async () => {
  const { world, asksOn, sent } = await chooseCourse();
  await press('预览本次操作');
  await shows('确认本次生成');
  const { now } = world;
  // The clock jumps to 2100 only once the create request is sent. The preview is thus made with
  // valid dates, and it is the sandbox that finds them expired.
  world.now = () => (sent(CREATE).length > 0 ? Date.parse('2100-01-01') : now());
  await press('确认本次生成');
  await shows('本次未生成，兑换内容或有效期已变化，请重新检查后预览');
  expect(asksOn('manageRedemptions')).toBe(true);
});

// Disables a code in the first batch, then opens the second. The outcome belongs to a batch and
// must not follow the user there.
test('a disabled code is spoken of in its own batch only', async () => {
  await open('manageRedemptions');
  await press((await screen.findAllByText('查看本批兑换码'))[0]!);
  await press('选择兑换码停用');
  await press((await screen.findAllByText(/^兑换码 ····.*（可用）$/))[0]!);
  await press('预览本次操作');
  await press('确认本次停用');
  await shows('停用成功');
  await press('返回列表');
  await press(screen.getAllByText('查看本批兑换码')[1]!);
  await press('选择兑换码停用');
  // Waiting for the second batch's codes matters: on a sheet still loading, the missing sentence
  // would prove nothing.
  await screen.findAllByText(/^兑换码 ····.*（可用）$/);
  expect(screen.queryByText('停用成功')).toBeNull();
});

// With no reply it is unknown whether the batch was made, so the way to its result replaces the
// form and no second batch can be started meanwhile.
test('an unsettled batch hides the form', async () => {
  const { faults } = await chooseCourse();
  await press('预览本次操作');
  faults.once(CREATE, { lost: 'before' });
  await press('确认本次生成');
  await shows('查看处理结果');
  expect(screen.queryByText('预览本次操作')).toBeNull();
});

// The page draws the redemption operations outside its own check of the right, so this also proves
// that they hold the form back themselves.
test('a member without the right gets no form', async () => {
  await open('manageRedemptions', 'zhou');
  await shows('未获得此项查看权限，请联系管理员或社群主');
  expect(screen.queryByText('准备兑换码批次')).toBeNull();
});
