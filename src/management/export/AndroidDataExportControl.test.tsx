import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { setAppState } from '../../platform/appLifecycle.node';
import { files } from '../../platform/files';
import { installNativeModule } from '../../platform/nativeModules.web';
import { savedFiles, willSave } from '../../platform/saveDialog.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { AndroidDataExportControl } from './AndroidDataExportControl';
import { androidDataExportPorts } from './androidDataExportPorts';
import type { DataExportKind } from './exportTarget';
import { EXPORT_TITLES } from './exportTexts';

const ACCESS = 'GET /account/access-context';
const SHARE = '分享已保存文件';
const RECHECK = '重新检查导出权限';
const SAVED = /^已保存 [1-9]\d* 条资料。请仅分享给获准处理这些资料的人。$/;

afterEach(() => {
  cleanup();
  setAppState('active');
  installNativeModule('ZtvDataExport', null);
  savedFiles.length = 0;
});

async function show(kind: DataExportKind, fault?: [string, Fault]) {
  const sandbox = connectSandbox();
  const { accounts, communities, activities, courses } = sandbox.world;
  const target = {
    kind,
    communityId: communities.reading.id,
    activityId: activities.titled('读书会两周年').id,
    courseId: courses.titled('慢读一首诗').id,
  };
  const token = await sandbox.signIn();
  if (fault) sandbox.faults.once(...fault);
  const view = render(<AndroidDataExportControl accountId={accounts.lin.id} token={token} target={target} />);
  async function save(answer = '确认导出') {
    await screen.findByText(EXPORT_TITLES[kind]);
    await press(EXPORT_TITLES[kind]);
    await act(async () => pressDialogButton(answer));
  }
  const loseRight = () => void (communities.reading.members[0]!.capabilities = []);
  return { ...sandbox, ...view, save, loseRight };
}

test.each(['members', 'registrations', 'learners'] as const)(
  '%s are saved and shared, and no copy stays',
  async (kind) => {
    const { save } = await show(kind);
    willSave('save', { leavesApp: true });
    await save();
    await screen.findByText(SAVED);
    expect(savedFiles[0]?.name).toMatch(new RegExp(`^ztv-${kind}-\\d{4}-\\d\\d-\\d\\d\\.csv$`));
    expect(savedFiles[0]?.bytes.toString()).toContain('"林小满"');
    willShare('unknown', { leavesApp: true });
    await press(SHARE);
    await screen.findByText('已打开系统分享，请在所选应用中确认发送结果。');
    expect(sharedContents.at(-1)?.fileText).toBe(savedFiles[0]?.bytes.toString());
    expect(await files.list(files.cacheDirectory()!)).toEqual([]);
  },
);

test('nothing is read before the member agrees', async () => {
  const { save, sent } = await show('members');
  await save('取消');
  expect(sent('GET /communities/{id}/members/export')).toEqual([]);
  willSave('cancel');
  await save();
  await screen.findByText('已取消保存，未报告导出完成');
});

test('a file that could not be written is not reported as saved', async () => {
  const { save } = await show('members');
  willSave('disk full');
  await save();
  await screen.findByText('保存结果尚未确认，请检查所选位置，不会自动重试');
  screen.getByText(RECHECK);
});

test('an empty list opens no dialog', async () => {
  const { save } = await show('members', ['GET /communities/{id}/members/export', { answer: '[]' }]);
  await save();
  await screen.findByText('当前没有可导出的资料');
});

const DENIED = '未获得导出权限，请联系管理员或社群主';

test.each<[DataExportKind, [string, Fault], string]>([
  ['members', [ACCESS, { change: 'userId', to: crypto.randomUUID() }], DENIED],
  ['registrations', [ACCESS, { change: 'currentCommunity.capabilities', to: ['data.export'] }], DENIED],
  [
    'registrations',
    ['GET /activities/{id}', { change: 'communityId', to: 'other' }],
    '活动所属社群已变化，请重新打开',
  ],
  [
    'learners',
    ['GET /courses/{id}/operations', { change: 'course.communityId', to: 'other' }],
    '课程所属社群已变化，请重新打开',
  ],
])('%s are not offered after %j', async (kind, fault, sentence) => {
  await show(kind, fault);
  await screen.findByText(sentence);
  expect(screen.queryByText(EXPORT_TITLES[kind])).toBeNull();
  await press(RECHECK);
  await screen.findByText(EXPORT_TITLES[kind]);
});

test('a right that goes while the learners are read stops their export', async () => {
  const { save, faults, sent, loseRight } = await show('learners');
  const answer = faults.hold('GET /courses/{id}/learners/export');
  await save();
  await vi.waitFor(() => expect(sent('GET /courses/{id}/learners/export')).toHaveLength(1));
  willSave('save');
  loseRight();
  answer();
  await screen.findByText(DENIED);
  expect(savedFiles).toEqual([]);
});

test('the permission is checked again once the app is back from the dialog', async () => {
  const { save, loseRight } = await show('members');
  willSave('save', { meanwhile: () => setAppState('background') });
  await save();
  await vi.waitFor(() => expect(savedFiles).toHaveLength(1));
  screen.getByText('正在处理导出…');
  loseRight();
  act(() => setAppState('active'));
  await screen.findByText(DENIED);
});

test('leaving the app while the rows are read ends the export without a word', async () => {
  const { save, faults, container } = await show('members');
  const answer = faults.hold('GET /communities/{id}/members/export');
  await save();
  act(() => setAppState('background'));
  answer();
  act(() => setAppState('active'));
  await screen.findByText('导出成员资料');
  expect(container.textContent).toBe('导出成员资料');
});

test('a control that goes while the dialog is open saves nothing', async () => {
  const { save, unmount } = await show('members');
  const meanwhile = vi.fn(unmount);
  willSave('save', { meanwhile });
  await save();
  await vi.waitFor(() => expect(meanwhile).toHaveBeenCalled());
  await new Promise(setImmediate);
  expect(savedFiles).toEqual([]);
});

test.each([
  ['page', (scope: string) => androidDataExportPorts.cancel(scope)],
  ['app', () => setAppState('background')],
])('who leaves the %s while the file is got ready shares nothing', async (_, leave) => {
  const scope = crypto.randomUUID();
  willSave('save');
  const saved = await androidDataExportPorts.save(scope, 'ztv-members.csv', ['\uFEFF"昵称"']);
  const sharing = androidDataExportPorts.share(scope, 'handle' in saved ? saved.handle : '');
  leave(scope);
  await expect(sharing).rejects.toThrow('无法打开系统分享，请从所选保存位置查看文件');
  expect(sharedContents).toEqual([]);
});

test('a 401 ends the session and the sharing of what was saved', async () => {
  const { save, faults } = await show('members');
  const expired = watchSessionExpiry();
  willSave('save');
  await save();
  await screen.findByText(SAVED);
  faults.once(ACCESS, { refuse: 401 });
  await press(SHARE);
  await screen.findByText(RECHECK);
  expect(expired).toHaveBeenCalledOnce();
  await press(RECHECK);
  await screen.findByText('导出成员资料');
  expect(screen.queryByText(SHARE)).toBeNull();
});

test('a build whose module lacks a call offers no export', async () => {
  installNativeModule('ZtvDataExport', { saveCsv: vi.fn(), cancel: vi.fn() });
  const { log } = await show('members');
  screen.getByText('本安装包暂未提供安全导出，请更新后重试。');
  expect(log).toEqual([]);
});

test('a native module gets the file as one string', async () => {
  const saveCsv = vi.fn(async () => ({ status: 'saved', handle: crypto.randomUUID() }));
  installNativeModule('ZtvDataExport', { saveCsv, shareSaved: vi.fn(), cancel: vi.fn() });
  await (await show('members')).save();
  await screen.findByText(SAVED);
  const file = expect.stringMatching(/^\uFEFF"用户ID".*"林小满"/s);
  expect(saveCsv).toHaveBeenCalledExactlyOnceWith(expect.any(String), expect.any(String), file);
});
