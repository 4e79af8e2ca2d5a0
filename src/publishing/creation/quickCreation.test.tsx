import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { API_URL, apiRequest } from '../../core/api';
import { hexUnits } from '../../core/journal/keySpellings';
import { accessContextPath } from '../../core/session/memberAccess';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { fill, isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { SceneLayer } from '../../navigation/SceneLayer';
import { setAppState } from '../../platform/appLifecycle.node';
import { willPickFiles } from '../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { DialogHost } from '../../ui/DialogHost';
import { emptyFields } from '../form/publishFields';
import { PublishScreen } from '../PublishScreen';
import { activityCreationBody } from './creationBodies';
import { openAuthoringCreation } from './journal/openAuthoringCreation';

const ACTIVITY = 'POST /communities/{id}/activities';

let sandbox: ReturnType<typeof connectSandbox>;
const navigate = vi.fn();
beforeEach(() => {
  setSecureStore(createMemoryStore());
  setAppState('active');
  sandbox = connectSandbox();
});

/** A member with this one right finds the tab in its mode. Answers how to leave the tab for the work of a page. */
async function show(capability: string, acceptanceSandbox = false) {
  const { accounts, communities } = sandbox.world;
  const token = await sandbox.signIn();
  const own = communities.reading.members.find(({ accountId }) => accountId === accounts.lin.id)!;
  own.capabilities = [capability, 'course.manage'];
  const read = async () =>
    (await apiRequest(accessContextPath(communities.reading.id), {}, token)) as AccessContext;
  const given = { accountId: accounts.lin.id, token, access: await read(), navigate, acceptanceSandbox };
  const tab = (visible: boolean) => (
    <>
      <SceneLayer visible={visible}>
        <PublishScreen {...given} onRefreshAccess={read} />
      </SceneLayer>
      <DialogHost />
    </>
  );
  const { rerender } = render(tab(true));
  const owner = { accountId: accounts.lin.id, communityId: communities.reading.id, token };
  return async (work: (page: typeof owner & { isCurrent: () => boolean }) => Promise<unknown>) => {
    rerender(tab(false));
    await work({ ...owner, isCurrent: () => true });
    await act(async () => rerender(tab(true)));
  };
}

async function fillActivity() {
  type('活动主题', '江边读诗');
  type('活动介绍与参与价值', '带一首喜欢的诗来。');
  type('城市、地址与会场', '滨江公园');
  await press('保存草稿');
}

async function submitActivity() {
  await fillActivity();
  await press('立即发布');
  await press('确认提交');
}

test('a confirmed activity empties form and draft, and must be asked for again after the background', async () => {
  await show('activity.create');
  await submitActivity();
  const outcome = await screen.findByText('活动创建结果已确认，当前状态：已发布。广场投稿需单独确认。');
  const said = [...document.querySelectorAll('[aria-live]')].map(({ textContent }) => textContent);
  expect(said.filter(Boolean)).toEqual([outcome.textContent]);
  expect(screen.getByPlaceholderText('活动主题')).toHaveProperty('value', '');
  expect(screen.queryByText('恢复草稿')).toBeNull();
  await press('打开原内容');
  expect(navigate).toHaveBeenLastCalledWith('activityDetail', sandbox.world.activities.titled('江边读诗').id);

  act(() => setAppState('background'));
  act(() => setAppState('active'));
  expect(screen.queryByText('开始下一次创建')).toBeNull();
  await press('查询原创建结果');
  await press('开始下一次创建');
  await press('继续');
  await waitFor(() => expect(screen.queryByText('查询原创建结果')).toBeNull());
});

test('a start that the tab proposed days ago is not published once it has passed, nor from a draft', async () => {
  await show('activity.create');
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 72 * 3_600_000);
  sandbox.world.now = Date.now;
  await submitActivity();
  await screen.findByText('请填写未来的活动开始时间');
  cleanup();
  await show('activity.create');
  for (const step of ['恢复草稿', '立即发布', '确认提交']) await press(step);
  await screen.findByText('请填写未来的活动开始时间');
  clock.mockRestore();
  expect(sandbox.sent(ACTIVITY)).toEqual([]);
});

test('a refused activity keeps its input and is never sent again', async () => {
  await show('activity.create');
  sandbox.faults.once(ACTIVITY, { refuse: 400 });
  await submitActivity();
  await press('查询原创建结果');
  const outcome = await screen.findByText('暂未查到原创建结果，原记录已保留。请稍后查询，不要重复创建。');
  expect(outcome.closest('[aria-live]')).not.toBeNull();
  expect(screen.getByPlaceholderText('活动主题')).toHaveProperty('value', '江边读诗');
  expect(isEnabled('立即发布')).toBe(false);
  const { length } = sandbox.log;
  await press('课程');
  expect(sandbox.log).toHaveLength(length);
  expect(sandbox.sent(ACTIVITY)).toHaveLength(1);
});

test('an activity that a page has found and put away is not published again from the tab', async () => {
  const leaveFor = await show('activity.create');
  sandbox.faults.once(ACTIVITY, { lost: 'after' });
  await submitActivity();
  await screen.findByText('查询原创建结果');
  await leaveFor(async (page) => {
    const { lookup, acknowledge } = openAuthoringCreation('activity', page);
    await acknowledge((await lookup()).record!.creationRequestKey);
  });
  await waitFor(() => expect(screen.getByPlaceholderText('活动主题')).toHaveProperty('value', ''));
  expect([screen.queryByText(/^(查询原创建结果|恢复草稿)$/), isEnabled('立即发布')]).toEqual([null, false]);
});

test('an activity that is put away after a restart takes its saved draft along', async () => {
  await show('activity.create');
  sandbox.faults.once(ACTIVITY, { lost: 'after' });
  await submitActivity();
  await screen.findByText('查询原创建结果');
  cleanup();
  await show('activity.create');
  await screen.findByText('恢复草稿');
  for (const step of ['查询原创建结果', '开始下一次创建', '继续']) await press(step);
  await waitFor(() => expect(screen.queryByText(/^(查询原创建结果|恢复草稿)$/)).toBeNull());
});

test('a saved draft that is brought back for the next activity outlasts the last one', async () => {
  await show('activity.create');
  await fillActivity();
  await press(screen.getAllByRole('button', { name: /\d:\d/ })[0]!);
  fill('分（0–59）', '30');
  await press('确认时间');
  await press('立即发布');
  await press('确认提交');
  for (const step of ['恢复草稿', '开始下一次创建', '继续']) await press(step);
  await waitFor(() => expect(isEnabled('立即发布')).toBe(true));
});

test('what is typed on the tab outlasts the activity that a page has published meanwhile', async () => {
  const leaveFor = await show('activity.create');
  type('活动主题', '江边读诗');
  type('活动介绍与参与价值', '带一首喜欢的诗来。');
  type('城市、地址与会场', '滨江公园');
  const other = { ...emptyFields(), title: '山里观星', body: '带上外套。', location: '山顶' };
  await leaveFor((page) =>
    openAuthoringCreation('activity', page).create(activityCreationBody(other, {}).body),
  );
  await press('查询原创建结果');
  await press('开始下一次创建');
  await press('继续');
  await press('立即发布');
  await press('确认提交');
  await screen.findByText('活动创建结果已确认，当前状态：已发布。广场投稿需单独确认。');
  expect(sandbox.sent(ACTIVITY)).toMatchObject([
    { body: { title: '山里观星' } },
    { body: { title: '江边读诗' } },
  ]);
});

test('a draft that a page has replaced no longer passes for saved', async () => {
  const leaveFor = await show('activity.create');
  type('活动主题', '江边读诗');
  await press('保存草稿');
  await screen.findByText('草稿已保存在本机，未提交服务器。');
  await leaveFor(({ accountId }) => {
    const key = `publish-local.v3.${hexUnits(new URL(API_URL).origin, 2)}.${accountId}.activity`;
    const text = securePostDraftStorage.read(key);
    return text.then((saved) => securePostDraftStorage.write(key, saved!.replace('江边读诗', '山里观星')));
  });
  expect(screen.queryByText('草稿已保存在本机，未提交服务器。')).toBeNull();
  await press('课程');
  await press('保存草稿并切换');
  await press('确认覆盖');
  await screen.findByText('草稿已保存在本机，未提交服务器。');
});

test('an activity that the server holds back can be edited in place', async () => {
  await show('activity.create');
  sandbox.faults.once(ACTIVITY, { change: 'status', to: 'draft' });
  await submitActivity();
  await press('编辑活动草稿');
  expect(screen.queryByText('打开原内容')).toBeNull();
  expect(isEnabled('开始下一次创建')).toBe(false);
});

/** Types a course and uploads its cover. */
async function fillCourse() {
  await show('course.create');
  type('课程主题', '给孩子读唐诗');
  type('课程介绍', '每次只读一首。');
  willPickFiles([{ name: '封面.png', content: 'abc' }]);
  await press('选择封面并上传');
  await screen.findByText(/^封面已通过安全检查/);
}

/** Creates the course and puts its result away. */
async function create() {
  await press('保存概览并编辑课件');
  await press('确认提交');
  await screen.findByText(/^课程概览已保存，当前状态：草稿。/);
  await press('开始下一次创建');
  await press('继续');
  await waitFor(() => expect(screen.queryByText('开始下一次创建')).toBeNull());
}

test('the next course is free to have a cover of its own', async () => {
  await fillCourse();
  await create();
  expect(sandbox.world.courses.titled('给孩子读唐诗').coverUrl).toMatch(/^https:.*\/cover\//);
  await waitFor(() => expect(isEnabled('选择封面并上传')).toBe(true));
  expect(screen.getByPlaceholderText('课程主题')).toHaveProperty('value', '');
});

test('the next course may be typed before the last one is put away', async () => {
  await fillCourse();
  await press('保存概览并编辑课件');
  await press('确认提交');
  await screen.findByText(/^课程概览已保存，当前状态：草稿。/);
  type('课程主题', '给孩子读宋词');
  await press('开始下一次创建');
  await press('继续');
  await waitFor(() => expect(isEnabled('选择封面并上传')).toBe(true));
  expect(screen.getByPlaceholderText('课程主题')).toHaveProperty('value', '给孩子读宋词');
});

test('a course that is put away after a restart takes its cover along, but not what was typed since', async () => {
  await fillCourse();
  sandbox.faults.once('POST /communities/{id}/courses', { lost: 'after' });
  await press('保存概览并编辑课件');
  await press('确认提交');
  await screen.findByText('查询原创建结果');

  cleanup();
  await show('course.create');
  type('课程主题', '给孩子读宋词');
  type('课程介绍', '每次只读一首。');
  await press('查询原上传任务');
  await press('查询原创建结果');
  await press('开始下一次创建');
  await press('继续');
  await waitFor(() => expect(isEnabled('选择封面并上传')).toBe(true));
  await create();
  expect(sandbox.world.courses.titled('给孩子读宋词').coverUrl).toBeNull();
});

test('a cover that failed its safety check keeps no course from being created, nor an older one in its draft', async () => {
  await fillCourse();
  await press('保存草稿');
  await screen.findByText('草稿已保存在本机，未提交服务器。');
  type('课程主题', '给孩子读宋词');
  await create();

  willPickFiles([{ name: '违规.png', content: 'abc' }]);
  await press('选择封面并上传');
  await screen.findByText('封面未通过安全检查，原任务和草稿已保留。');
  await press('恢复草稿');
  await press('暂不使用原封面');
  await create();
  expect(sandbox.world.courses.titled('给孩子读唐诗').coverUrl).toBeNull();

  cleanup();
  await show('course.create');
  type('课程主题', '给孩子读元曲');
  type('课程介绍', '每次只读一首。');
  await press('查询原上传任务');
  await create();
});

test('in acceptance mode a paid course is never really sent', async () => {
  await show('course.create', true);
  type('课程主题', '给孩子读唐诗');
  type('课程介绍', '每次只读一首。');
  type('价格（元）', '19.9');
  await press('线上虚拟交付');
  await press('保存概览并编辑课件');
  await press('确认提交');
  await screen.findByText(/暂时无法确认操作结果/);
  expect(sandbox.sent('POST')).toEqual([]);
});
