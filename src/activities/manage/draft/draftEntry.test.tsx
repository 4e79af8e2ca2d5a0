import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { reviseActivity } from '../../../../sandbox/world/activityManagement';
import { API_URL, apiRequest } from '../../../core/api';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { answer, fill, isEnabled, press, type } from '../../../core/testing/hands';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { copiesLeft } from '../../../platform/files.node';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { DRAFT, managedScene, UNLISTED } from '../../testing/managedScene';
import { AndroidActivityDraftEditor } from './AndroidActivityDraftEditor';
import { AndroidActivityDraftEntry } from './AndroidActivityDraftEntry';
import { createAndroidActivityDraftClient } from './saving/createAndroidActivityDraftClient';

const SAVE = 'PUT /activities/{id}/draft';
const READY = '已核对当前活动资料，保存与发布是两个独立操作。';
const UPLOADED = '海报已上传，保存或发布后生效';
const REASON = '可选，最多1000字';

const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);
const goTo = (state: 'active' | 'background') => act(async () => setAppState(state));

async function leaveAndReturn() {
  await goTo('background');
  await goTo('active');
}

function show(title: string) {
  const scene = managedScene(title);
  const reports = { onOpenChange: vi.fn(), onCloseReady: vi.fn<(close: (() => void) | null) => void>() };
  render(<AndroidActivityDraftEntry {...scene.scope} contextVersion="1" {...reports} />);
  return { ...scene, ...reports };
}

async function edit(title = DRAFT) {
  const scene = show(title);
  await press('编辑活动草稿');
  await screen.findByText(READY);
  return scene;
}

test('an edit is checked before the question, and published only once it is saved', async () => {
  const { activity, faults } = await edit();
  await press('上移票种2');
  fill('票种1名额', '0');
  await press('保存活动草稿');
  screen.getByText('票种名额须为正整数');
  expect(openDialog()).toBeNull();

  fill('票种1名额', '8');
  await press('添加报名字段');
  fill('字段1名称', '想读的诗');
  await press('多选');
  fill('字段1选项（逗号或换行分隔）', 'A，B,C\nD,');
  expect(isEnabled('发布已核对草稿')).toBe(false);
  const reply = faults.hold(SAVE);
  await press('保存活动草稿');
  await answer('确认');
  screen.getByText(READY);
  reply();
  await screen.findByText('草稿已保存并核对，尚未发布。');
  expect(activity.tickets).toMatchObject([{ name: '朗读者', capacity: 8 }, { name: '听众' }]);
  expect(activity.registrationFields).toMatchObject([{ type: 'checkbox', options: ['A', 'B', 'C', 'D'] }]);

  await press('发布已核对草稿');
  await answer('确认');
  await screen.findByText('活动已由服务器确认发布到社群。');
  screen.getByText('当前活动状态不允许编辑。');
  expect([field('活动名称').readOnly, isEnabled('保存活动草稿')]).toEqual([true, false]);
});

test('edits outlast the background and a change on the server, until they are given up', async () => {
  const { world, activity } = await edit();
  fill('活动名称', '我的标题');
  await leaveAndReturn();
  await screen.findByText(READY);
  expect(field('活动名称').value).toBe('我的标题');

  reviseActivity(world, activity, { title: '别人的标题' });
  await press('核对当前活动');
  await screen.findByText('最新标题：别人的标题');
  screen.getByText('当前填写：我的标题');
  expect(isEnabled('保存活动草稿')).toBe(false);
  await press('使用最新内容并放弃本次填写');
  await answer('确认');
  await screen.findByText(READY);
  expect(field('活动名称').value).toBe('别人的标题');
});

test.each([
  ['the form has changed', async () => fill('活动名称', '又改了')],
  ['the app was away', leaveAndReturn],
])('a yes counts for nothing after %s', async (_, meanwhile) => {
  const { sent } = await edit();
  await press('保存活动草稿');
  await meanwhile();
  await answer('确认');
  await waitFor(() => expect(isEnabled('保存活动草稿')).toBe(true));
  expect(sent(SAVE)).toEqual([]);
});

test('with writes switched off the form can be filled in but not sent', async () => {
  const { scope } = managedScene(DRAFT);
  const client = createAndroidActivityDraftClient({
    ...scope,
    apiUrl: API_URL,
    request: apiRequest,
    storage: securePostDraftStorage,
    enabled: false,
    isCurrent: () => true,
    onSessionExpired: vi.fn(),
  });
  const { snapshot, draft } = await client.load();
  await expect(client.save(snapshot, draft)).rejects.toThrow('活动编辑与发布尚未开放提交');

  render(<AndroidActivityDraftEditor client={client} posterContext={scope} />);
  await press('编辑活动草稿');
  await screen.findByText(READY);
  screen.getByText('保存与发布暂未开放，可先核对资料和编辑预览；不会修改线上活动。');
  expect(field('活动名称').readOnly).toBe(false);
  expect(['保存活动草稿', '发布已核对草稿', '更换海报'].filter(isEnabled)).toEqual([]);
});

test('a poster arrives although its picker answers while the app is in the background', async () => {
  const { activity } = await edit();
  willPickFiles([samplePicture()], { meanwhile: () => setAppState('background') });
  await press('更换海报');
  await goTo('active');
  await screen.findByText(UPLOADED);
  await press('保存活动草稿');
  await answer('确认');
  await waitFor(() => expect(activity.coverUrl).toMatch(/\/content\/.+\.png$/));

  await expect.poll(copiesLeft).toEqual([]);

  await press('移除海报');
  expect(screen.queryByLabelText('活动海报预览')).toBeNull();
});

test('a refused poster gives way to another, whose success is told only while the form holds it', async () => {
  const { world, activity, faults } = await edit();
  await press('移除海报');
  faults.once('POST /attachments/{id}/complete', { change: 'status', to: 'rejected' });
  willPickFiles([samplePicture()]);
  await press('选择海报');
  await screen.findByText('继续上传海报');
  await press('移除海报');
  await expect.poll(copiesLeft).toEqual([]);
  willPickFiles([samplePicture()]);
  await press('选择海报');
  await screen.findByText(UPLOADED);

  reviseActivity(world, activity, { title: '别人的标题' });
  await press('核对当前活动');
  await press('使用最新内容并放弃本次填写');
  await answer('确认');
  await screen.findByText(READY);
  expect(screen.queryByText(UPLOADED)).toBeNull();
});

test('an upload that the background cut short goes on with the same attachment', async () => {
  const { faults, sent } = await edit();
  const release = faults.hold('PUT /{...key}');
  willPickFiles([samplePicture()], { leavesApp: true });
  await press('更换海报');
  await waitFor(() => expect(sent('PUT /{...key}')).toHaveLength(1));
  expect(isEnabled('保存活动草稿')).toBe(false);
  await goTo('background');
  release();
  await goTo('active');
  await press('继续上传海报');
  await screen.findByText(UPLOADED);
  expect(sent('POST /communities/{id}/attachments/init')).toHaveLength(1);
});

test('without the right the old poster stays', async () => {
  const { faults } = await edit();
  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  willPickFiles([samplePicture()]);
  await press('更换海报');
  await screen.findByText('当前账号不能修改活动海报，请重新核对权限');
  await waitFor(() => expect(isEnabled('发布已核对草稿')).toBe(true));
});

test('the entry stays open while the editor holds edits, though the listing panel has closed', async () => {
  const { onOpenChange, onCloseReady } = await edit();
  fill('活动名称', '我的标题');
  await press('活动上下架');
  await screen.findByText('当前活动状态不能调整上下架。');
  await press('关闭上下架管理');
  expect(onOpenChange).toHaveBeenLastCalledWith(true);

  await act(async () => onCloseReady.mock.lastCall?.[0]?.());
  expect(openDialog()?.title).toBe('放弃尚未保存的填写？');
  await answer('放弃填写');
  expect([onOpenChange.mock.lastCall, onCloseReady.mock.lastCall]).toEqual([[false], [null]]);
});

test('the listing panel folds in the background, keeps the reason, and locks after a lost reply', async () => {
  const { faults, sent } = show(UNLISTED);
  const RELIST = 'POST /activities/{id}/relist';
  await press('活动上下架');
  await screen.findByText('公开展示：已下架');
  type(REASON, '场地修好了');
  await press('重新上架活动');
  await leaveAndReturn();
  await answer('确认');
  expect(screen.queryByPlaceholderText(REASON)).toBeNull();

  faults.once(RELIST, { lost: 'after' });
  await press('活动上下架');
  await press('重新上架活动');
  await answer('确认');
  await screen.findByText(/^上次操作结果暂未确认/);
  expect(sent(RELIST).map(({ body }) => body)).toEqual([{ reason: '场地修好了' }]);
  expect(isEnabled('重新上架活动')).toBe(false);
  await press('关闭上下架管理');
  expect(openDialog()?.title).toBe('上次操作尚未确认');
  await answer('关闭管理');
  expect(screen.queryByText('关闭上下架管理')).toBeNull();
});
