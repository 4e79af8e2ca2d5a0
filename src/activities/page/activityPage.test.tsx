import { act, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { register } from '../../../sandbox/world/registrations';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { answer, isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { watchUnsavedEdits } from '../../navigation/testing/watchUnsavedEdits';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { paidActivityJournalKey } from '../registration/olderRecords';
import { AndroidActivitiesScreen } from './AndroidActivitiesScreen';

const REGISTER = 'POST /activities/{id}/register';
const NO_ORIGINAL = '没有需要恢复的原报名请求';
const UNSETTLED = '原报名结果尚未确认，先核对原记录；不会自动重新报名';

async function setUp(title: string, who: 'zhou' | 'lin' = 'zhou') {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const activity = sandbox.world.activities.titled(title);
  const token = await sandbox.signIn(account);
  const { wrapper, asksOn } = watchUnsavedEdits();
  const show = (activityId = activity.id) =>
    render(<AndroidActivitiesScreen {...{ accountId: account.id, token, activityId }} navigate={vi.fn()} />, {
      wrapper,
    });
  return {
    ...sandbox,
    account,
    activity,
    show,
    asksBeforeLeaving: () => asksOn('activities'),
  };
}

const see = (text: string | RegExp) => screen.findByText(text);
const choose = async (role: 'radio' | 'checkbox', name: string) =>
  press(await screen.findByRole(role, { name }));
const leave = () => act(async () => setAppState('background'));
const comeBack = () => act(async () => setAppState('active'));

async function fillIn(ticket: string) {
  await choose('radio', ticket);
  type('参加人姓名', '小周');
  type('参加人手机号', '13900000000');
}

test('the answers outlast a refusal and a trip to the background, and are sent as they were chosen', async () => {
  const { show, sent, asksBeforeLeaving } = await setUp('北坡环线新手队');
  show();
  await fillIn('名额');
  for (const gear of ['头灯', '登山杖', '头灯', '雨衣']) await choose('checkbox', gear);
  await choose('radio', '第一次');
  await press('确认免费报名');
  await see('请填写紧急联系人');
  type('称呼和电话', '妈妈');

  await leave();
  expect(screen.queryByText('选择票种')).toBeNull();
  await comeBack();
  expect(asksBeforeLeaving()).toBe(true);
  await press('确认免费报名');
  await see('当前已有本人报名；尚未确认原提交回执');
  await see('报名状态：报名成功');
  expect(asksBeforeLeaving()).toBe(false);
  const formAnswers = { experience: '第一次', gear: '登山杖,雨衣', contact: '妈妈', remarks: '' };
  expect(sent(REGISTER)).toMatchObject([{ body: { attendeeName: '小周', formAnswers } }]);
  // What was read goes when the app leaves, and what was sent stays sent.
  await leave();
  expect(asksBeforeLeaving()).toBe(false);
});

test('a request that never arrived locks the form, and goes again only after a yes in the same stay', async () => {
  const { show, faults, sent } = await setUp('旧书交换日');
  show();
  await fillIn('入场');
  faults.once(REGISTER, { lost: 'before' });
  await press('确认免费报名');
  await see('原报名暂未查到；仅可明确恢复同一原请求');
  expect(isEnabled('确认免费报名')).toBe(false);
  expect(screen.getByPlaceholderText('参加人姓名')).toHaveProperty('readOnly', true);

  await press('恢复同一原报名请求');
  await leave();
  await comeBack();
  await answer('确认恢复原请求');
  await press('恢复同一原报名请求');
  expect(sent(REGISTER)).toHaveLength(1);
  await answer('确认恢复原请求');
  await see('原报名已核对，请查看报名状态');
  const [first, second] = sent(REGISTER);
  expect([second?.key, second?.body]).toEqual([first?.key, first?.body]);
});

test('the check-in code stays when the original can’t be looked up, and a cancellation ends the form', async () => {
  const { show, faults } = await setUp('线下急救演练');
  show();
  await fillIn('旁听票');
  await press('确认免费报名');
  await see('当前已有本人报名；尚未确认原提交回执');
  faults.once('GET /activities/{id}/registration-requests/{key}', { refuse: 403 });
  await press('核对原报名');
  await see('原报名请求无法安全核对，记录已保留；不会自动重新报名或付款');
  await see(UNSETTLED);
  await see(/^签到码：\w{8}$/);

  await press('取消免费报名');
  await answer('确认取消');
  await see('免费报名已取消');
  await see('历史记录不会自动恢复报名或触发退款。');
  expect(isEnabled('确认免费报名')).toBe(false);
  expect(screen.getByRole('radio', { name: '学员票' }).getAttribute('aria-disabled')).toBe('true');
});

test('a refused cancellation can be tried again', async () => {
  const { show, activity, world, account, faults } = await setUp('旧书交换日');
  register(world, account, activity);
  show();
  faults.once('POST /activity-registrations/{id}/cancel', { refuse: 429 });
  await press('取消免费报名');
  await answer('确认取消');
  await see('操作未完成，请刷新原记录后重试');
  await leave();
  await comeBack();
  await see(NO_ORIGINAL);
  await press('取消免费报名');
  await answer('确认取消');
  // Made on another phone, it has no original here, and the look for one is refused.
  await see('免费报名已取消');
  await see('报名状态：已取消');
});

test('a link in upper case finds the member’s registration, which can’t be cancelled after the start', async () => {
  const { show, activity, world, account } = await setUp('旧书交换日');
  register(world, account, activity);
  activity.startsAt = world.timestamp();
  show(activity.id.toUpperCase());
  await see('活动已开始，无法直接取消报名；请联系组织者。');
  await see(NO_ORIGINAL);
  expect(screen.queryByText('取消免费报名')).toBeNull();
});

test('an activity that takes no registration says so in the place of the form', async () => {
  const { show, activity } = await setUp('阳台巡诊');
  Object.assign(activity.tickets[0]!, { priceMinor: 5, remaining: 2 });
  show();
  await see(NO_ORIGINAL);
  await see('活动报名已截止，可查看已有报名记录。');
  const ticket = screen.getByRole('radio', { name: '挂号' });
  expect([ticket.textContent, ticket.getAttribute('aria-disabled')]).toEqual([
    '○ 挂号 · ¥0.05 · 剩余 2',
    'true',
  ]);
});

test('an expired session leaves only the header and a sentence, and leads to sign-in', async () => {
  const { show, faults } = await setUp('旧书交换日');
  const expired = watchSessionExpiry();
  faults.once('GET /me/activities', { refuse: 401 });
  show();
  await see('登录已失效，请重新登录');
  await see('活动报名');
  expect(expired).toHaveBeenCalledOnce();
});

test('a paid registration that this phone has taken over is no open free request', async () => {
  const { show, account, activity, world } = await setUp('堆肥手作课', 'lin');
  const { id, ticketTypeId, amountMinor } = world.registrations.live(account.id, activity.id)!;
  const journal = {
    version: 1,
    accountId: account.id,
    activityId: activity.id,
    communityId: activity.communityId,
    ticketId: ticketTypeId,
    expectedAmountMinor: amountMinor,
    registrationId: id,
  };
  await securePaymentStorage.write(paidActivityJournalKey(account.id, activity.id), JSON.stringify(journal));
  show();
  await see(/^报名状态：待/);
  await vi.waitFor(() => expect(isEnabled('查看活动回顾')).toBe(true));
  expect(screen.queryByText(UNSETTLED)).toBeNull();
  expect(screen.queryByText(/无法安全核对/)).toBeNull();
});

test('an internal build offers no free registration and shows no original', async () => {
  const { show } = await setUp('去菜场认菜');
  const { appEnvironment } = runtimeConfig;
  onTestFinished(() => void Object.assign(runtimeConfig, { appEnvironment }));
  runtimeConfig.appEnvironment = 'preview';
  show();
  await fillIn('跟着走');
  await see('当前暂不支持在线报名，请联系活动管理员。');
  expect([isEnabled('确认免费报名'), screen.queryByText('核对原报名')]).toEqual([false, null]);
});
