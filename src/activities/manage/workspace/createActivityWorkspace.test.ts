import { expect, onTestFinished, test, vi } from 'vitest';

import { membershipOf } from '../../../../sandbox/world/communities';
import { register } from '../../../../sandbox/world/registrations';
import { apiRequest } from '../../../core/api';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { uuid } from '../../../core/ids';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppState } from '../../../platform/appLifecycle.node';
import { createActivityWorkspace } from './createActivityWorkspace';
import type { WorkspaceOptions } from './workspaceState';

const LIST = 'GET /communities/{id}/activities/page';
const REGISTRATIONS = 'GET /activities/{id}/registrations/page';
const CHECKIN = 'POST /activity-registrations/{id}/checkin';
const NO_RIGHT = '活动管理权限已变化，请重新进入当前社群';

async function open(options: Partial<WorkspaceOptions> = {}) {
  setAppState('active');
  const sandbox = connectSandbox();
  const { accounts, communities, activities } = sandbox.world;
  const workspace = createActivityWorkspace({
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
    token: await sandbox.signIn(),
    request: apiRequest,
    acceptanceSandbox: false,
    acceptance: null,
    ...options,
  });
  onTestFinished(workspace.open());
  const state = workspace.getSnapshot;
  const isRead = () => vi.waitFor(() => expect(state().loading).toBe(false), { interval: 2 });
  await isRead();
  const fair = activities.titled('冬日旧书市集');
  workspace.setQuery(fair.title);
  const rows = () => state().registrations[fair.id]?.items ?? [];
  return {
    ...sandbox,
    workspace,
    state,
    isRead,
    fair,
    activities,
    rows,
    loseRight: () => (membershipOf(communities.reading, accounts.lin.id)!.capabilities = []),
    /** Reads all who registered, and answers the last of them who can be checked in, with their code typed. */
    async atTheDoor() {
      workspace.select(fair.id);
      await workspace.openRegistrations();
      await workspace.reachEnd();
      await workspace.reachEnd();
      const guest = rows().findLast(({ status }) => status === 'confirmed')!;
      workspace.setCode(guest.id, ` ${guest.checkinCode} `);
      return guest;
    },
  };
}

test('the next page is read on demand, and a reload keeps as many pages as still exist', async () => {
  const { workspace, state, world, fair } = await open();
  workspace.setQuery('');
  await workspace.nextPage();
  await workspace.refresh();
  expect(state()).toMatchObject({ page: 2, activities: { length: state().total } });

  for (const activity of world.activities.of(fair.communityId).slice(3)) activity.communityId = uuid();
  await workspace.refresh();
  expect(state()).toMatchObject({ page: 1, ready: true, activities: { length: 3 } });
});

test('a list that has changed between two pages is dropped', async () => {
  const { workspace, state, world, fair } = await open();
  world.activities.all.push({ ...fair, id: uuid() });
  await workspace.reachEnd();
  expect(state()).toMatchObject({
    activities: [],
    ready: false,
    message: '活动列表已有变化，请下拉刷新后重试',
  });
});

test('nothing of a read shows when the right is lost while it runs', async () => {
  const { workspace, state, faults, sent, loseRight } = await open();
  const answer = faults.hold(LIST);
  const reading = workspace.load();
  await vi.waitFor(() => expect(sent(LIST)).toHaveLength(2));
  loseRight();
  answer();
  await reading;
  expect(state()).toMatchObject({ activities: [], ready: false, message: NO_RIGHT });
});

test.each([
  [null, null],
  ['draftEntry', { title: '冬日旧书市集' }],
  ['organizerPanel', { title: '冬日旧书市集' }],
] as const)('an activity that has gone stays open only for an open panel (%s)', async (panel, selected) => {
  const { workspace, state, fair } = await open();
  workspace.select(fair.id);
  if (panel) workspace[panel].onOpenChange(true);
  fair.communityId = uuid();
  await workspace.load();
  expect(state()).toMatchObject({ selected, lastViewedId: null });
  expect(state().message.startsWith('原活动暂时无法确认')).toBe(panel !== null);
});

test('fulfilment is confirmed once, after the end and where commerce is open', async () => {
  const { workspace, state, fair, sent } = await open();
  const complete = async (isOpen: boolean) => {
    await workspace.complete(fair.id, isOpen);
    return state().message;
  };
  expect(await complete(true)).toBe('请先刷新并核对当前活动后再确认履约');
  workspace.select(fair.id);
  expect(await complete(false)).toBe('交付、履约和结算功能暂未开放，请稍后查看');
  const [message] = await Promise.all([complete(true), complete(true)]);
  expect(message).toBe('活动已完成履约，进入真实性核验而非直接结算');
  expect(await complete(true)).toBe('活动已完成履约，无需重复确认');
  expect(sent('POST')).toHaveLength(1);
});

test('someone on a later page is checked in, and the list keeps its pages', async () => {
  const { workspace, state, rows, atTheDoor, sent } = await open();
  const guest = await atTheDoor();
  expect(rows().indexOf(guest)).toBeGreaterThan(9);
  await Promise.all([workspace.checkin(guest), workspace.checkin(guest)]);
  expect([state().message, state().codes]).toEqual(['签到核销成功，已重新读取报名状态', {}]);
  expect(rows().length).toBeGreaterThan(20);
  expect(sent(CHECKIN).map(({ body }) => body)).toEqual([{ checkinCode: guest.checkinCode }]);
  workspace.backToList();
  expect(state().message).toBe('');
});

test.each([
  [CHECKIN, { lost: 'before' }, true],
  [CHECKIN, { change: 'checkedInAt', to: null }, true],
  [REGISTRATIONS, { refuse: 500 }, true],
  [CHECKIN, { refuse: 422 }, false],
] as const)('after %s meets %o, check-in is locked: %s', async (route, fault, isLocked) => {
  const { workspace, state, atTheDoor, faults, sent } = await open();
  const guest = await atTheDoor();
  faults.once(route, fault);
  await workspace.checkin(guest);
  expect(state().failed).toBe(true);
  expect(state().registrationError).toBe(isLocked ? '签到结果暂未确认，请重新读取报名状态后核对' : '');
  await workspace.checkin(guest);
  expect(sent(CHECKIN)).toHaveLength(isLocked ? 1 : 2);
});

test.each([true, false])('a typed code goes with its activity (open: %s), and no other', async (isOpen) => {
  const { workspace, state, atTheDoor, fair, activities } = await open();
  const guest = await atTheDoor();
  workspace.backToList();
  workspace.backToList();
  const other = activities.of(fair.communityId).find(({ id }) => id !== fair.id)!;
  workspace.setQuery(other.title);
  workspace.select(other.id);
  workspace.setCode('another', '12345678');
  workspace.backToList();
  workspace.setQuery(fair.title);
  if (isOpen) workspace.select(fair.id);
  await workspace.refresh();
  expect(Object.keys(state().codes)).toEqual([guest.id, 'another']);
  while (!isOpen && state().activities.length < state().total) await workspace.reachEnd();
  fair.communityId = uuid();
  await workspace.refresh();
  expect(Object.keys(state().codes)).toEqual(['another']);
});

test.each(['1234567', 'x'.repeat(65)])('a code of the wrong length is never sent', async (code) => {
  const { workspace, state, atTheDoor, sent } = await open();
  const guest = await atTheDoor();
  workspace.setCode(guest.id, code);
  await workspace.checkin(guest);
  expect([state().message, sent('POST')]).toEqual(['请输入有效的8至64位签到码', []]);
});

test.each(['read', 'check-in'])('a lost right during a %s empties the workspace', async (step) => {
  const { workspace, state, atTheDoor, loseRight } = await open();
  const guest = await atTheDoor();
  loseRight();
  await (step === 'read' ? workspace.refresh() : workspace.checkin(guest));
  expect(state()).toMatchObject({ activities: [], selected: null, message: NO_RIGHT });
  expect([state().registrations, state().codes]).toEqual([{}, {}]);
});

test('a registration between two pages drops those that were held', async () => {
  const { workspace, state, world, fair, rows } = await open();
  workspace.select(fair.id);
  await workspace.openRegistrations();
  register(world, world.accounts.zhou, fair);
  await workspace.reachEnd();
  expect([state().registrationError, rows()]).toEqual(['报名名单已有变化，请下拉刷新后继续', []]);
});

test('the guests stay when the connection fails on the way to more', async () => {
  const { workspace, state, fair, rows, faults } = await open();
  workspace.select(fair.id);
  await workspace.openRegistrations();
  faults.once(REGISTRATIONS, { refuse: 503 });
  await workspace.reachEnd();
  expect([rows().length, state().registrationError]).toEqual([10, '']);
  expect(state().moreRegistrationsError).not.toBe('');
  await workspace.reachEnd();
  expect([rows().length, state().moreRegistrationsError]).toEqual([20, '']);
});

test('the background drops the registrations and a late answer, unless a picker led there', async () => {
  const { workspace, state, rows, atTheDoor, faults, sent, isRead, fair } = await open();
  const guest = await atTheDoor();
  const leaveAndReturn = async () => (['background', 'active'] as const).forEach(setAppState);
  await whilePicking(leaveAndReturn);
  expect(rows()).toContain(guest);

  const answer = faults.hold(CHECKIN);
  const checking = workspace.checkin(guest);
  await vi.waitFor(() => expect(sent(CHECKIN)).toHaveLength(1));
  await leaveAndReturn();
  answer();
  await Promise.all([checking, isRead()]);
  expect(state()).toMatchObject({ message: '', registrationsOpen: false, selected: { id: fair.id } });
  expect([rows(), state().codes]).toEqual([[], { [guest.id]: ` ${guest.checkinCode} ` }]);
});

test('acceptance mode reads no registrations and sends no fulfilment', async () => {
  const acceptance = { simulateAction: (label: string) => label, recordPurchase: () => '' };
  const { workspace, state, fair, sent } = await open({ acceptanceSandbox: true, acceptance });
  workspace.select(fair.id);
  await workspace.openRegistrations();
  await workspace.complete(fair.id, false);
  expect(state().registrationError).toBe('沙箱报名名单已隔离，未读取生产报名或订单。');
  expect([state().message, sent('POST'), sent(REGISTRATIONS)]).toEqual([`活动 ${fair.id} 履约确认`, [], []]);
});
