import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, leaveAndReturn, press } from '../../core/testing/hands';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { DialogHost } from '../../ui/DialogHost';
import { connectManager } from '../testing/connectManager';
import { AndroidCommunityMembers } from './AndroidCommunityMembers';
import { memberDraft } from './change/memberUpdate';
import { openCommunityMembersClient } from './openCommunityMembersClient';

const LIST = 'GET /communities/{id}/members/query';
const CHANGE = 'POST /communities/{id}/members/{member}/changes';
type Manager = Awaited<ReturnType<typeof connectManager>>;

async function openMember(prepare?: (manager: Manager) => Promise<void>) {
  const manager = await connectManager();
  await prepare?.(manager);
  const { token, communityId } = manager.scope;
  render(
    <>
      <AndroidCommunityMembers
        token={token}
        communityId={communityId}
        navigate={() => {}}
        onBack={() => {}}
      />
      <DialogHost />
    </>,
  );
  await press(await screen.findByLabelText('查看成员 周一宁'));
  await screen.findByText('成员资料');
  return manager;
}

async function save(choice: string) {
  await press(choice);
  await press('保存成员设置');
  await press('确认保存');
}

test.each(['comes while the app is away', 'is still to come'])(
  'a change whose reply %s is settled on return, before the next one',
  async (when) => {
    const { faults, sent, community, world } = await openMember();
    const answer = faults.hold(CHANGE);
    await save('内容作者');
    await waitFor(() => expect(sent(CHANGE)).toHaveLength(1));
    if (when === 'comes while the app is away') answer();
    await leaveAndReturn();
    expect(isEnabled('保存成员设置')).toBe(false);
    await act(async () => answer());
    await screen.findByText('本次成员修改已核实，继续修改前请重新加载成员资料。');

    await press('重新核对成员');
    await save('加入黑名单');
    await waitFor(() => expect(sent(CHANGE)).toHaveLength(2));
    expect(community.members.map(({ accountId }) => accountId)).not.toContain(world.accounts.zhou.id);
  },
);

test('a change that can’t be looked up on return stays locked until it could', async () => {
  const { faults, sent } = await openMember();
  const answer = faults.hold(CHANGE);
  await save('内容作者');
  await waitFor(() => expect(sent(CHANGE)).toHaveLength(1));
  answer();
  faults.once('GET /communities/{id}', { refuse: 500 });
  await leaveAndReturn();
  await waitFor(() => expect(isEnabled('重新核对成员')).toBe(true));
  expect(isEnabled('保存成员设置')).toBe(false);
  await press('重新核对成员');
  await screen.findByText('本次成员修改已核实，继续修改前请重新加载成员资料。');
});

test('a change whose receipt the phone was noting down as the app left shows as made', async () => {
  const memory = createMemoryStore();
  setSecureStore(memory);
  const { sent } = await openMember();
  let note = (): void => {};
  const held = new Promise<void>((resolve) => (note = resolve));
  const write = vi.fn(async (key: string, text: string) => {
    if (sent(CHANGE).length > 0) await held;
    await memory.write(key, text);
  });
  setSecureStore({ ...memory, write });
  await save('内容作者');
  await waitFor(() => expect(write).toHaveBeenCalledTimes(2));
  await leaveAndReturn();
  await act(async () => note());
  await screen.findByText('已核对成员设置，当前状态：在群。');
  screen.getByText('已核实的成员修改：1 次');
  expect(isEnabled('保存成员设置')).toBe(false);
});

test('a change that had not left yet can be saved again as it was', async () => {
  const { faults, sent } = await openMember();
  const answer = faults.hold('GET /communities/{id}/members/{member}/change-state');
  await save('内容作者');
  await leaveAndReturn();
  await act(async () => answer());
  await press('保存成员设置');
  await press('确认保存');
  await screen.findByText('本次成员修改已核实，继续修改前请重新加载成员资料。');
  expect(sent(CHANGE)).toMatchObject([{ body: { patch: { role: 'creator' } } }]);
});

test('a save that finds an earlier change open says that it sent nothing', async () => {
  const { faults, sent, scope, world } = await openMember();
  const elsewhere = openCommunityMembersClient({ ...scope, isCurrent: () => true });
  const { member, memberVersion } = await elsewhere.load(world.accounts.zhou.id);
  faults.once(CHANGE, { lost: 'after' });
  await elsewhere.save(member, { ...memberDraft(member), role: 'creator' }, memberVersion);
  await save('加入黑名单');
  await screen.findByText('上次成员修改已核实，本次修改没有提交。请重新加载成员资料后再修改。');
  expect(sent(CHANGE)).toHaveLength(1);
});

const standing = () => screen.getByLabelText('查看成员 周一宁').textContent;

test('the list shows a new role, and goes only if another search has failed or was interrupted', async () => {
  const { faults, sent } = await openMember();
  await save('内容作者');
  await screen.findByText('本次成员修改已核实，继续修改前请重新加载成员资料。');
  await press('返回成员列表');
  expect(standing()).toContain('内容作者 · 在群');

  for (const status of ['全部状态', '已到期']) {
    faults.once(LIST, { refuse: 500 });
    await press(status);
    await press('查询成员');
    await screen.findByText('操作未完成，请刷新原记录后重试');
    expect(screen.queryAllByLabelText(/^查看成员/).length > 0).toBe(status === '全部状态');
    // It stands above the button that was pressed.
    screen.getByText('邀请入群');
  }

  await press('全部状态');
  await press('查询成员');
  expect(standing()).toContain('内容作者 · 在群');
  await press('黑名单');
  const holdSearch = async () => {
    const before = sent(LIST).length;
    faults.hold(LIST);
    await press('查询成员');
    await waitFor(() => expect(sent(LIST)).toHaveLength(before + 1));
  };
  await holdSearch();
  await leaveAndReturn();
  await waitFor(() => expect(screen.queryAllByLabelText(/^查看成员/)).toEqual([]));
  await holdSearch();
  expect(screen.queryAllByLabelText(/^查看成员/)).toEqual([]);
});

test('a look at a member whose old change is open leaves their present role in the list', async () => {
  await openMember(async ({ faults, scope, world, community }) => {
    const { zhou } = world.accounts;
    const elsewhere = openCommunityMembersClient({ ...scope, isCurrent: () => true });
    const { member, memberVersion } = await elsewhere.load(zhou.id);
    faults.once(CHANGE, { lost: 'before' });
    await elsewhere.save(member, { ...memberDraft(member), status: 'blacklisted' }, memberVersion);
    community.members.find(({ accountId }) => accountId === zhou.id)!.role = 'creator';
  });
  await screen.findByText('上次操作尚未确认，请先核对原成员；其他成员仍可独立处理。');
  await press('返回成员列表');
  expect(standing()).toContain('内容作者 · 在群');
});
