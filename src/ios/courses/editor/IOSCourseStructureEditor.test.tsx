import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { touchCourse } from '../../../../sandbox/world/courses';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { lessonsOf } from '../../../courses/authoring/managedCourse';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { mainEditableStorage } from '../../publishing/drafts/mainEditableDraft';
import { unsavedReports } from '../../testing/unsavedReports';
import { courseEditDraftStorage } from './drafts/courseEditDraftStorage';
import { IOSCourseStructureEditor } from './IOSCourseStructureEditor';

const SAVE = 'PATCH /courses/{id}';
const SAVED = '课程资料、章节与课件关联已保存';
const valueOf = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;
const sees = (text: string | RegExp) => screen.findByText(text, undefined, { timeout: 10_000 });

async function choose(entry: string, ...answers: string[]) {
  await press('更多草稿操作');
  for (const text of [entry, ...answers]) await answer(text);
}

async function editing(title = '给朋友写一封长信') {
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const course = world.courses.titled(title);
  const { communityId, id: courseId } = course;
  const accountId = world.accounts.lin.id;
  const props = { token: await sandbox.signIn(), accountId, communityId, courseId, onExit: vi.fn() };
  const { wrapper, isUnsaved } = unsavedReports();
  let close = () => {};
  async function open() {
    close();
    close = render(<IOSCourseStructureEditor {...props} contextVersion="1" />, { wrapper }).unmount;
    await sees('重新加载课程资料');
  }
  await open();
  function changeElsewhere() {
    course.description += '又';
    touchCourse(course, world);
  }
  const storage = courseEditDraftStorage(accountId, communityId, courseId);
  return { ...sandbox, ...props, course, open, changeElsewhere, storage, isUnsaved };
}

test('a published course takes a new lesson after its own, saved first and then published', async () => {
  const { course } = await editing();
  await choose('发布课程到当前社群', '确认保存');
  await sees(SAVED);
  expect(screen.getAllByText('已发布图文课时，只读保留')).toHaveLength(2);
  fill('课程名称', '改名');
  expect([valueOf('课程名称'), isEnabled('删除章节')]).toEqual([course.title, false]);

  await press('添加图文课时');
  expect([valueOf('计划课时数'), isEnabled('上移课时')]).toEqual(['3', false]);
  await press('保存新增课时草稿');
  await sees('图文课时正文须为 1 至 100000 字');
  fill('图文课时正文', ' 又及。 ');
  await press('保存新增课时草稿');
  await answer('确认保存');
  await sees(SAVED);
  expect(lessonsOf(course).map(({ published }) => published)).toEqual([true, true, false]);
  await choose('发布新增课时（1）', '确认保存');
  await sees(SAVED);
  expect(lessonsOf(course)[2]).toMatchObject({ published: true, articleBody: '又及。' });
});

test.each([
  [{ refuse: 409 }, /^课程已有新修改，你的输入仍保留/, false],
  [{ refuse: 422 }, '操作暂未完成，请稍后再试；请先重新读取确认保存状态', false],
  [{ refuse: 503 }, /^操作结果还没确认.*；请先重新读取确认保存状态$/, true],
  [{ change: 'id', to: 'other' }, /^保存结果还没确认，请刷新查看，先不要重复保存；/, true],
] as const)('a save that meets %j keeps the input and locks it', async (fault, sentence, pending) => {
  const { faults, storage } = await editing();
  fill('课程名称', '短信');
  faults.once(SAVE, fault);
  await press('保存课程草稿');
  await sees(sentence);
  expect([valueOf('课程名称'), isEnabled('保存课程草稿')]).toEqual(['短信', false]);
  expect(await storage.latest()).toMatchObject({ pending, metadata: { title: '短信' } });
});

test('a save that the background cut off is proved on the return', async () => {
  const { faults, sent, course } = await editing();
  fill('课程名称', '短信');
  const reply = faults.hold(SAVE);
  await press('保存课程草稿');
  await waitFor(() => expect(course.title).toBe('短信'));
  await act(async () => setAppState('background'));
  await sees(/^保存确认已中断/);
  reply();
  await act(async () => setAppState('active'));
  await sees('已核对原课程修改，保存已完成');
  expect(sent(SAVE)).toHaveLength(1);
});

test('input outlives a trip away, but is not saved over a newer course', async () => {
  const { changeElsewhere, onExit, isUnsaved } = await editing();
  expect(isUnsaved()).toBe(false);
  fill('课程名称', '短信');
  expect(isUnsaved()).toBe(true);
  await press(screen.getAllByText('编辑图文课时')[0]!);
  fill('课时标题', '开头');
  changeElsewhere();
  await leaveAndReturn();
  await sees(/^课程已在其他位置修改/);
  expect([valueOf('课程名称'), valueOf('课时标题')]).toEqual(['短信', '开头']);
  expect(isEnabled('保存课程草稿')).toBe(false);
  await press('返回课程列表');
  expect(onExit).not.toHaveBeenCalled();
  await answer('放弃修改');
  expect(onExit).toHaveBeenCalled();
});

test('an edit of an outdated version cannot be restored, and goes with the next save', async () => {
  const { changeElsewhere, open, storage, sent } = await editing();
  fill('课程名称', '短信');
  changeElsewhere();
  await press('保存课程草稿');
  await sees(/^本次未保存/);
  await open();
  await press('恢复草稿');
  await answer('确认');
  await sees(/^课程内容或编辑权限已有变化/);
  await choose('删除本机草稿', '确认');
  await sees(/^本机课程草稿已删除/);
  fill('课程名称', '便条');
  await press('保存课程草稿');
  await sees(SAVED);
  expect(sent(SAVE)).toHaveLength(1);
  expect(await storage.latest()).toBeNull();
});

test('a refused edit too long for the slot of drafts is restored whole', async () => {
  const { faults, open } = await editing();
  const bodies = ['甲', '乙'].map((sign) => sign.repeat(100_000));
  for (const body of bodies) {
    await press('添加图文课时');
    fill('图文课时正文', body);
  }
  faults.once(SAVE, { refuse: 400 });
  await press('保存课程草稿');
  await sees(/请先重新读取确认保存状态$/);
  await open();
  await press('恢复草稿');
  await answer('确认');
  await sees('已恢复本机课程草稿，尚未提交或发布');
  await press(screen.getAllByText('编辑图文课时').at(-1)!);
  expect(valueOf('图文课时正文')).toBe(bodies[1]);
});

test('a device draft asks before it is replaced, and not when it is the same', async () => {
  const { open, accountId } = await editing();
  const KEPT = '课程草稿已保留在本机，尚未提交或发布';
  fill('课程名称', '短信');
  await press('保存草稿');
  await sees(KEPT);
  await open();
  fill('课程名称', '短信');
  await press('保存草稿');
  await sees(KEPT);
  fill('课程名称', '便条');
  await press('保存草稿');
  expect(openDialog()?.title).toBe('覆盖本机课程草稿？');
  fill('课程名称', '问过之后才写的');
  await answer('确认');
  expect(await mainEditableStorage(accountId, 'course').read()).toMatchObject({
    revision: 2,
    value: { metadata: { title: '短信' } },
  });
});

test('a course with a video is neither stored nor sent', async () => {
  const { sent, storage } = await editing('自己动手修旧书');
  fill('课程名称', '修书');
  await press('保存课程草稿');
  await sees('操作结果还没确认，请刷新查看原记录，先不要重复提交');
  expect([sent(SAVE), await storage.latest()]).toEqual([[], null]);
});

test('an uploaded cover keeps its task until the course is saved with it', async () => {
  const { course, open } = await editing();
  const before = course.coverUrl;
  willPickFiles([samplePicture('信封.png')]);
  await press('选择课程封面');
  await sees(/^处理已完成，请保存课程/);
  await open();
  await press('查询原课件上传任务');
  await sees(/^处理已完成，请保存课程/);
  await press('保存课程草稿');
  await sees('选择课程封面');
  expect(course.coverUrl).not.toBe(before);

  await press('移除草稿封面');
  await answer('确认移除');
  await sees('封面关联将在保存草稿后移除，原素材仍保留。');
});

test('a wrong cover can be taken out of the form and exchanged without ever being saved', async () => {
  const { course, sent } = await editing();
  for (const name of ['错的.png', '对的.png']) {
    willPickFiles([samplePicture(name)]);
    await press('选择课程封面');
    await sees(/^处理已完成，请保存课程/);
    if (name === '对的.png') break;
    await press('移除草稿封面');
    await answer('确认移除');
    await press('保存课程草稿');
    await sees(SAVED);
    expect(course.coverUrl).toBeNull();
  }
  expect(sent('POST /communities/{id}/courses/assets/init')).toHaveLength(2);
});

test('an upload goes on in a closed chapter, and can be previewed once it is saved', async () => {
  const { faults, sent, course } = await editing();
  await press('添加音频课时');
  await press('保存课程草稿');
  await sees(SAVED);
  await press('编辑媒体课时');
  willPickFiles([{ name: '念信.mp3', content: '声音' }]);
  const arrive = faults.hold('PUT /{...key}');
  await press('选择音频并上传');
  await waitFor(() => expect(sent('PUT /{...key}')).toHaveLength(1));
  // What was typed now would be lost, as the course with the file takes the form's place.
  expect(screen.getByLabelText('课程名称')).toHaveProperty('readOnly', true);
  await press('收起章节');
  arrive();
  await sees(/^处理已完成，请保存课程/);
  await press('保存课程草稿');
  await sees(SAVED);
  expect(lessonsOf(course)[2]!.contentUrl).toContain('/lesson_media/');
  await press('预览播放 · 新音频课时');
  await sees('播放预览');
});

test('the outcome of a binding still shows when the course has been read again', async () => {
  setOpenPaths(['courseVideoBindingEnabled']);
  const { course } = await editing('自己动手修旧书');
  const before = lessonsOf(course)[0]!.contentUrl;
  await press('素材库与批量视频准备');
  await press('查看社群素材库');
  await press((await sees(/^熬一碗浆糊 · /)).parentElement!.querySelector('button')!);
  for (const step of ['选择目标视频课时', '小伤 · 认一认工具', '核对目标与素材']) await press(step);
  await sees('确认关联素材');
  await waitFor(() => expect(isEnabled('添加章节')).toBe(true));
  const form = screen.getByLabelText('课程名称');
  await press('确认关联素材');
  await waitFor(() => expect(screen.getByLabelText('课程名称')).not.toBe(form));
  expect(lessonsOf(course)[0]!.contentUrl).not.toBe(before);
  await sees('已核对：原目标课时当前关联所选素材，且素材已就绪。');
});
