import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { accessContextPath } from '../../core/session/memberAccess';
import { answer, button, leaveAndReturn, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { watchUnsavedEdits } from '../../navigation/testing/watchUnsavedEdits';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { pressFarBelow } from '../../ui/testing/pressFarBelow';
import { AndroidJoinApplicationsScreen } from './AndroidJoinApplicationsScreen';

const REVIEW = 'POST /communities/{id}/join-applications/{application}/review';
const REFUSED = '未获得授权，请联系管理员或社群主';

let sandbox: ReturnType<typeof connectSandbox>;
let name: string;
beforeEach(() => {
  sandbox = connectSandbox();
  const { joinApplications, accounts } = sandbox.world;
  joinApplications.splice(0, joinApplications.length - 1);
  name = accounts.byId(joinApplications[0]!.applicantId)!.nickname;
});

async function show(account = sandbox.world.accounts.chen) {
  const token = await sandbox.signIn(account);
  const communityId = sandbox.world.communities.hiking.id;
  const access = (await apiRequest(accessContextPath(communityId), {}, token)) as AccessContext;
  const props = { accountId: account.id, token, communityId, access, navigate: vi.fn() };
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<AndroidJoinApplicationsScreen {...props} />, { wrapper });
  return { ...props, asksBeforeLeaving: () => asksOn('joinApplications') };
}
const typeReason = (value: string) =>
  fireEvent.change(screen.getByLabelText(`审核说明 ${name}`), { target: { value } });

test('a rejection from the detail needs a reason and two confirmations', async () => {
  const { navigate, communityId, asksBeforeLeaving } = await show();
  await press(`查看申请 ${name}`);
  await screen.findByText(`${name} · 申请详情`);
  await press(`拒绝 ${name}`);
  screen.getAllByText('拒绝申请请填写至少两个字的原因');
  expect(openDialog()).toBeNull();

  typeReason('名额已满');
  expect(asksBeforeLeaving()).toBe(true);
  await press(`拒绝 ${name}`);
  await answer('确认');
  expect(openDialog()?.message).toMatch(/\n拒绝申请：名额已满$/);
  await answer('确认提交');
  await screen.findByText('审核结果已确认');
  screen.getByText(`${name} · 核对时状态：已拒绝`);
  screen.getByText('名额已满');
  expect(asksBeforeLeaving()).toBe(false);

  await press('返回社群管理');
  expect(navigate).not.toHaveBeenCalled();
  await press('返回社群管理');
  expect(navigate).toHaveBeenCalledWith('management', communityId);
});

test.each([
  ['is gone from the list', leaveAndReturn],
  ['shows as decided', () => press('全部')],
])('no reason is kept for an application that somebody else decided, once it %s', async (_, readAgain) => {
  const { asksBeforeLeaving } = await show();
  await screen.findByText(`通过 ${name}`);
  typeReason('名额已满');
  expect(asksBeforeLeaving()).toBe(true);
  const { joinApplications, timestamp } = sandbox.world;
  Object.assign(joinApplications[0]!, { status: 'approved', reviewReason: '', reviewedAt: timestamp() });
  await readAgain();
  await waitFor(() => expect(screen.queryByText(`通过 ${name}`)).toBeNull());
  await waitFor(() => expect(asksBeforeLeaving()).toBe(false));
});

test.each([
  ['an edit of the reason', async () => typeReason('欢迎')],
  ['another tab', () => press('全部')],
  [
    'a trip to the background',
    () => act(async () => (['background', 'active'] as const).forEach(setAppState)),
  ],
])('a confirmation no longer counts after %s', async (_, meanwhile) => {
  await show();
  await press(`通过 ${name}`);
  await answer('确认');
  await meanwhile();
  await screen.findByText(`通过 ${name}`);
  const before = sandbox.log.length;
  await answer('确认提交');
  expect(sandbox.log.slice(before)).toEqual([]);
});

test('the applications stay on show while they are read again after a decision', async () => {
  await show();
  await press('全部');
  const page = 'GET /communities/{id}/join-applications/page';
  await press(`通过 ${name}`);
  await answer('确认');
  for (let times = 0; times < 9; times++) sandbox.faults.once(page, { late: 50 });
  await answer('确认提交');
  await screen.findByText('审核结果已确认');
  button(`查看申请 ${name}`);
  await screen.findByText(`${name} · 已通过`);
});

test('an application shows as decided though the list can’t be read again', async () => {
  await show();
  await press(`通过 ${name}`);
  await answer('确认');
  const release = sandbox.faults.hold(REVIEW);
  await answer('确认提交');
  await waitFor(() => expect(sandbox.sent(REVIEW)).toHaveLength(1));
  sandbox.faults.once('GET /communities/{id}/join-applications/page', { refuse: 500 });
  release();
  await screen.findByText('刷新未完成，以下为上次加载的内容');
  screen.getByText(`${name} · 已通过`);
  expect(screen.queryByText(`通过 ${name}`)).toBeNull();
});

test.each<[outcome: string, place: number, meanwhile: () => unknown]>([
  ['审核结果已确认', 900, () => {}],
  [
    '审核结果尚未确认，说明已保留；请核对原申请，不要重复审核',
    0,
    () => sandbox.faults.once(REVIEW, { lost: 'before' }),
  ],
  [
    '申请内容已变化，请重新打开并确认',
    0,
    () => (sandbox.world.joinApplications[0]!.message = '我改了几个字。'),
  ],
])('a reviewer far below who is told %s is then at %i', async (outcome, place, meanwhile) => {
  await show();
  await screen.findByText(`通过 ${name}`);
  meanwhile();
  const end = pressFarBelow(`通过 ${name}`, outcome, '确认');
  await waitFor(() => expect(openDialog()?.title).toBe('提交审核决定？'));
  await answer('确认提交');
  expect(await end).toBe(place);
});

test('a reviewer who gives no reason stays at the field for it, where a screen reader says so once', async () => {
  await show();
  await screen.findByText(`拒绝 ${name}`);
  const sentence = '拒绝申请请填写至少两个字的原因';
  expect(await pressFarBelow(`拒绝 ${name}`, sentence)).toBe(900);
  const isSaid = (shown: HTMLElement) => shown.closest('[aria-live]') !== null;
  expect(screen.getAllByText(sentence).map(isSaid)).toEqual([false, true]);
});

test('a review without an answer takes the buttons away, and is there after a return to the app', async () => {
  await show();
  sandbox.faults.once(REVIEW, { lost: 'before' });
  await press(`通过 ${name}`);
  await answer('确认');
  await answer('确认提交');
  await screen.findByText('审核结果尚未确认，说明已保留；请核对原申请，不要重复审核');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await screen.findByText('审核结果待确认，请先核对原申请');
  screen.getByText(`核对 ${name} 的审核结果`);
  expect(screen.queryByText(`通过 ${name}`)).toBeNull();
});

test('someone without the right is told so, and nothing is asked', async () => {
  await show(sandbox.world.accounts.zhou);
  await screen.findByText(REFUSED);
  expect(screen.queryByText('重新核对权限')).toBeNull();
  expect(sandbox.log).toHaveLength(1);
});

test('a refusal of the server hides the applications until the right is proved again', async () => {
  await show();
  await screen.findByText(`通过 ${name}`);
  sandbox.faults.once('GET /communities/{id}/join-applications/page', { refuse: 403 });
  await press('全部');
  await screen.findByText(REFUSED);
  expect(screen.queryByText(new RegExp(name))).toBeNull();
  await press('重新核对权限');
  await screen.findByText(`通过 ${name}`);
});
