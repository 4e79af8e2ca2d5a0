import { act, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';

import { ownView } from '../../../sandbox/world/accounts';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import { isEnabled, press, type } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { User } from '../../navigation/user';
import { setAppState } from '../../platform/appLifecycle.node';
import { copiesLeft } from '../../platform/files.node';
import { imageRequests, setPhotoPermission, willPickPictures } from '../../platform/imagePicker.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { setOpenPaths } from '../../platform/shutPaths';
import { samplePicture } from '../../platform/testing/samplePicture';
import { ProfileScreen } from '../../account/profile/ProfileScreen';

const NICKNAME = '请输入公开昵称';
const nickname = () => screen.getByPlaceholderText<HTMLInputElement>(NICKNAME).value;
const sees = (text: string | RegExp) => screen.findAllByText(text);

async function open(prepare?: (sandbox: ReturnType<typeof connectSandbox>) => void, { lags = false } = {}) {
  const sandbox = connectSandbox();
  const { zhou } = sandbox.world.accounts;
  const token = await sandbox.signIn(zhou);
  const session: { user: User } = { user: ownView(zhou) };
  const confirmDiscard = vi.fn(async () => true);
  const navigation = createAndroidNavigationState(confirmDiscard);
  navigation.synchronize('session', { screen: 'profile' });
  prepare?.(sandbox);
  function Session() {
    const [user, setUser] = useState(session.user);
    session.user = user;
    return (
      <ProfileScreen token={token} user={user} navigate={vi.fn()} onUserUpdated={lags ? vi.fn() : setUser} />
    );
  }
  render(
    <AndroidNavigationContext value={navigation}>
      <Session />
    </AndroidNavigationContext>,
  );
  const leave = () => act(() => navigation.move({ screen: 'account' }, () => {}));
  return { ...sandbox, zhou, session, confirmDiscard, leave };
}

test('the picker covers the app, the scan takes its time, and the avatar is saved with the texts', async () => {
  const { world, zhou, session, sent } = await open();
  world.avatars.scansSlowly = true;
  type(NICKNAME, '一宁');
  willPickPictures([samplePicture()], { leavesApp: true });
  await press('从相册更换头像');
  await sees('头像已上传，安全检测仍在进行，请稍后重新检测；不会重复上传。');
  expect(imageRequests.at(-1)).toEqual({ multiple: false, quality: 0.85, cropAspect: [1, 1] });
  expect(isEnabled('保存公开资料')).toBe(false);

  world.later.decide('avatar scan');
  await press('重新检测头像');
  await sees('头像已通过安全检测，请保存公开资料。');
  await press('保存公开资料');
  await sees('个人资料已保存，并同步到所有用户端。');
  expect(session.user).toMatchObject({
    nickname: '一宁',
    avatarUrl: expect.stringContaining(`avatars/${zhou.id}/`),
  });
  expect([sent('PUT').length, sent('PATCH').length]).toEqual([1, 1]);
  await expect.poll(copiesLeft).toEqual([]);
  expect(screen.queryByText('取消头像修改')).toBeNull();
});

test('what is saved can be left without a question, before the session has caught up', async () => {
  const { confirmDiscard, leave } = await open(undefined, { lags: true });
  type(NICKNAME, '一宁');
  await press('保存公开资料');
  await sees('个人资料已保存，并同步到所有用户端。');
  await leave();
  expect(confirmDiscard).not.toHaveBeenCalled();
});

test('a new nickname leaves the introduction alone that another phone has written meanwhile', async () => {
  const { zhou, session } = await open();
  await sees('密码登录 · 未启用');
  type(NICKNAME, '一宁');
  for (const text of ['误触', '']) type('介绍你的事业、专长与希望同行的人', text);
  zhou.bio = '在别的手机上写的';
  await press('保存公开资料');
  await sees('个人资料已保存，并同步到所有用户端。');
  expect(session.user).toMatchObject({ nickname: '一宁', bio: '在别的手机上写的' });
  screen.getByDisplayValue('在别的手机上写的');
});

test('a failed read can be repeated, and then brings what has changed elsewhere', async () => {
  await open(({ faults, world }) => {
    faults.once('GET /auth/me', { refuse: 503 });
    Object.assign(world.accounts.zhou, { nickname: '🌱一宁', password: 'set elsewhere' });
  });
  await press('重新读取资料');
  await sees('密码登录 · 已启用');
  expect(nickname()).toBe('🌱一宁');
  await sees('🌱');
});

test('what was typed outlasts a read that the member asks for', async () => {
  const { sent } = await open(({ faults }) => faults.once('GET /auth/me', { refuse: 503 }));
  await screen.findByText('重新读取资料');
  type(NICKNAME, '一宁');
  await press('重新读取资料');
  await expect.poll(() => sent('GET /auth/me')).toHaveLength(2);
  await sees('密码登录 · 未启用');
  expect(nickname()).toBe('一宁');
});

test('a late read leaves typed input alone', async () => {
  let answer = () => {};
  const { sent } = await open(({ faults }) => (answer = faults.hold('GET /auth/me')));
  await sees('正在读取最新资料…');
  await expect.poll(() => sent('GET /auth/me')).toHaveLength(1);
  type(NICKNAME, '一宁');
  answer();
  willPickPictures('cancel');
  await press('从相册更换头像');
  await press('保存公开资料');
  await sees('个人资料已保存，并同步到所有用户端。');
  expect(nickname()).toBe('一宁');
});

test('a save holds the member back and takes no typing; after its failure the input is still there', async () => {
  const { faults, leave, sent } = await open();
  type(NICKNAME, '一宁');
  const answer = faults.hold('PATCH /auth/me');
  await press('保存公开资料');
  type(NICKNAME, '别的');
  expect(await leave()).toBe(false);
  await expect.poll(() => sent('PATCH')).toHaveLength(1);
  faults.once('GET /auth/me', { change: 'nickname', to: '周一宁' });
  answer();
  await sees(/资料保存结果.*确认/);
  expect(nickname()).toBe('一宁');
});

test('a refused picture blocks the save until it is taken back, and leaving asks first', async () => {
  const { faults, leave, confirmDiscard } = await open();
  setPhotoPermission(false);
  await press('从相册更换头像');
  await sees('需要相册权限才能选择头像；Zentrova只会读取你主动选择的图片。');

  setPhotoPermission(true);
  willPickPictures([samplePicture()]);
  faults.once('POST /me/avatar/uploads/complete', { refuse: 422 });
  await press('从相册更换头像');
  await sees('头像未通过安全检测，请重新选择图片。');
  expect(isEnabled('保存公开资料')).toBe(false);
  await press('取消头像修改');
  expect(isEnabled('保存公开资料')).toBe(true);

  type(NICKNAME, '一宁');
  expect(await leave()).toBe(true);
  expect([confirmDiscard.mock.calls.length, nickname()]).toEqual([1, '周一宁']);
});

async function openVersioned() {
  setOpenPaths(['androidProfileRevisionEnabled']);
  setSecureStore(createMemoryStore());
  const opened = await open();
  await press('保存公开资料');
  await sees('资料没有变化，无需重复保存。');
  type(NICKNAME, '一宁');
  return opened;
}

test.each([
  ['使用服务器资料', '别处改的', '资料没有变化，无需重复保存。'],
  ['保留草稿重新编辑', '一宁', '提交的个人资料已保存，尚未提交的编辑会继续保留。'],
])('versioned: after a conflict the member chooses %s', async (choice, kept, outcome) => {
  const { zhou } = await openVersioned();
  zhou.nickname = '别处改的';
  await press('保存公开资料');
  await sees(/^资料已在其他设备修改/);
  await press('核对保存结果');
  await press(choice);
  act(() => pressDialogButton('确认'));
  await press('保存公开资料');
  await sees(outcome);
  expect([nickname(), zhou.nickname]).toEqual([kept, kept]);
});

test('versioned: a lost reply is settled by a review after the return to the app', async () => {
  const { faults, session, sent } = await openVersioned();
  faults.once('PATCH /auth/me', { lost: 'after' });
  await press('保存公开资料');
  await sees(/^上次保存结果尚未确认/);
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await press('核对保存结果');
  await expect.poll(() => session.user.nickname).toBe('一宁');
  expect(sent('PATCH')).toHaveLength(1);
});

test('versioned: an avatar is saved at once and alone, though the picker covered the app', async () => {
  const { zhou, session } = await openVersioned();
  willPickPictures([samplePicture()], { leavesApp: true });
  await press('从相册更换头像');
  await sees('头像已更新，并同步到所有用户端。');
  expect(session.user.avatarUrl).toContain(`avatars/${zhou.id}/`);
  expect([nickname(), zhou.nickname]).toEqual(['一宁', '周一宁']);
});
