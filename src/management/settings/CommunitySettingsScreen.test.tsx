import { act, render, screen, waitFor } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';

import { isEnabled, leaveAndReturn, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { DialogHost } from '../../ui/DialogHost';
import { CommunitySettingsAndroid } from './acceptance/CommunitySettingsAndroid';
import { AndroidCommunitySettingsEditor } from './AndroidCommunitySettingsEditor';
import { CommunitySettingsScreen } from './CommunitySettingsScreen';

const SAVE = 'PATCH /communities/{id}/settings';
const NAME = '社群名称（2至100字）';
const PRICE = '免费填0，最多两位小数';

async function openSettings(props: Partial<ComponentProps<typeof CommunitySettingsScreen>> = {}) {
  const sandbox = connectSandbox();
  const community = sandbox.world.communities.reading;
  const navigate = vi.fn();
  render(
    <>
      <CommunitySettingsScreen
        token={await sandbox.signIn()}
        communityId={community.id}
        navigate={navigate}
        {...props}
      />
      <DialogHost />
    </>,
  );
  await screen.findByDisplayValue(community.name);
  return { ...sandbox, community, navigate };
}

async function save() {
  await press('保存社群设置');
  await press('确认保存');
}

test('a bad price is refused before the question, a bad name after it, and both stay as typed', async () => {
  const { community, sent } = await openSettings();
  type(NAME, '书');
  type(PRICE, '9元');
  await press('保存社群设置');
  screen.getByText('请填写有效的入群价格，最多保留两位小数，免费请填0');
  type(PRICE, '9.9');
  await save();
  await screen.findByText('请检查名称、介绍或协议的填写长度');
  screen.getByDisplayValue('书');
  expect(sent(SAVE)).toEqual([]);

  type(NAME, '书友会');
  await press('保存社群设置');
  screen.getByText('入群价格：免费 → ¥9.90；有效期：长期有效 → 长期有效。不会更改收款主体。');
  await press('确认保存');
  await screen.findByText('社群设置已保存并核对，收款主体未变。');
  expect(community).toMatchObject({ name: '书友会', joinFeeMinor: 990 });
  expect(isEnabled('保存社群设置')).toBe(false);
});

test('a yes that comes after the app was away saves nothing, and the input stays', async () => {
  const { sent } = await openSettings();
  type(NAME, '书友会');
  await press('保存社群设置');
  await leaveAndReturn();
  await press('确认保存');
  screen.getByText('已返回页面，保存时会重新核对权限与最新设置。');
  screen.getByDisplayValue('书友会');
  expect(isEnabled('保存社群设置')).toBe(true);
  expect(sent(SAVE)).toEqual([]);
});

test.each(['comes while the app is away', 'is still to come'])(
  'a save whose reply %s is settled on return, before anything can be typed',
  async (when) => {
    const { faults, sent, community } = await openSettings();
    const answer = faults.hold(SAVE);
    type(NAME, '书友会');
    await save();
    await waitFor(() => expect(sent(SAVE)).toHaveLength(1));
    if (when === 'comes while the app is away') answer();
    await leaveAndReturn();
    type(NAME, '太早');
    await act(async () => answer());
    await screen.findByText('当前设置与填写内容一致，但无法确认上次请求是否成功；未重新提交。');

    type(NAME, '夜读会');
    await save();
    await waitFor(() => expect(community.name).toBe('夜读会'));
  },
);

test('a save that can’t be looked up on return stays locked until it could', async () => {
  const { faults, sent } = await openSettings();
  const answer = faults.hold(SAVE);
  type(NAME, '书友会');
  await save();
  await waitFor(() => expect(sent(SAVE)).toHaveLength(1));
  answer();
  faults.once('GET /communities/{id}', { refuse: 500 });
  await leaveAndReturn();
  await waitFor(() => expect(isEnabled(/^重新|^核对/)).toBe(true));
  expect(isEnabled('保存社群设置')).toBe(false);
  type(NAME, '夜读会');
  screen.getByDisplayValue('书友会');
  await press(/^重新|^核对/);
  await screen.findByText('当前设置与填写内容一致，但无法确认上次请求是否成功；未重新提交。');
});

test('a save that was being put away as the app left shows as made', async () => {
  const memory = createMemoryStore();
  setSecureStore(memory);
  await openSettings();
  let putAway = (): void => {};
  const held = new Promise<void>((resolve) => (putAway = resolve));
  const remove = vi.fn((key: string) => held.then(() => memory.remove(key)));
  setSecureStore({ ...memory, remove });
  type(NAME, '书友会');
  type(PRICE, '9.9');
  await save();
  await waitFor(() => expect(remove).toHaveBeenCalled());
  await leaveAndReturn();
  await act(async () => putAway());
  await waitFor(() => expect(isEnabled('重新加载设置')).toBe(true));
  screen.getByDisplayValue('书友会');
  expect(isEnabled('保存社群设置')).toBe(false);
});

test('a save that had not left yet keeps its input and can be sent again', async () => {
  const { faults, community } = await openSettings();
  const answer = faults.hold('GET /communities/{id}');
  type(NAME, '书友会');
  await save();
  await leaveAndReturn();
  await act(async () => answer());
  await save();
  await waitFor(() => expect(community.name).toBe('书友会'));
});

test('leaving asks about unsaved input, and the members lead back to the editor', async () => {
  const { navigate, community } = await openSettings({ canReadMemberRecords: true });
  type(NAME, '书友会');
  await press('返回社群管理');
  await press('继续编辑');
  expect(navigate).not.toHaveBeenCalled();
  await press('成员与权限');
  await press('放弃修改');
  await screen.findByLabelText('查看成员 周一宁');
  await press('返回社群设置');
  await screen.findByDisplayValue(community.name);
  await press('返回社群管理');
  expect(navigate.mock.calls).toEqual([['management', community.id]]);
});

test('without conditional saving nothing can be saved', async () => {
  const { signIn, world } = connectSandbox();
  render(
    <AndroidCommunitySettingsEditor
      token={await signIn()}
      communityId={world.communities.reading.id}
      onBack={() => {}}
      conditionalSaveEnabled={false}
    />,
  );
  await screen.findByText('当前服务暂不支持防覆盖保存，内容已保留，不会提交。');
  type(NAME, '书友会');
  expect(isEnabled('保存社群设置')).toBe(false);
  expect(screen.queryByPlaceholderText(PRICE)).toBeNull();
});

test('the acceptance page sends no settings, but changes a member', async () => {
  const { sent, community, world } = await openSettings({ acceptanceSandbox: true });
  await press('保存社群设置');
  await screen.findByText('暂时无法确认操作结果，请刷新查看，先不要重复提交');
  expect(sent(SAVE)).toEqual([]);
  await press(await screen.findByLabelText('周一宁的成员操作'));
  await press('设为管理员');
  await waitFor(() =>
    expect(community.members).toContainEqual({
      accountId: world.accounts.zhou.id,
      role: 'admin',
      capabilities: ['content.manage'],
    }),
  );
});

test('outside its sandbox and without commerce, the acceptance page sends no price or term', async () => {
  const { signIn, sent, world } = connectSandbox();
  const { id, name, description } = world.communities.reading;
  render(<CommunitySettingsAndroid token={await signIn()} communityId={id} navigate={() => {}} />);
  await screen.findByDisplayValue(name);
  await press('保存社群设置');
  await waitFor(() => expect(sent(SAVE).map(({ body }) => body)).toEqual([{ name, description }]));
});
