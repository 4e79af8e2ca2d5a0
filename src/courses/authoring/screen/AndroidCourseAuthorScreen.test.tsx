/*
 * Drives the rendered author screen against a sandbox backend through loading, editing, saving,
 * publishing and previewing. Each test gets a fresh memory store, an active app and a new sandbox,
 * then calls `show`, which signs in and renders the screen beside `DialogHost`. The tests act
 * through visible labels and titles, and check both what is on the screen and what the sandbox
 * received or now holds.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppState } from '../../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { DialogHost } from '../../../ui/DialogHost';
import { pressFarBelow } from '../../../ui/testing/pressFarBelow';
import { AndroidCourseAuthorScreen } from './AndroidCourseAuthorScreen';

const PATCH = 'PATCH /courses/{id}';
const LETTER = '给朋友写一封长信';

let sandbox: ReturnType<typeof connectSandbox>;
beforeEach(() => {
  setSecureStore(createMemoryStore());
  setAppState('active');
  sandbox = connectSandbox();
});

/**
 * `changes` is spread last, so a test can override any prop that was derived from the sandbox, as
 * the invalid `courseId` does.
 */
async function show(title: string, changes = {}) {
  const { id: courseId, communityId } = sandbox.world.courses.titled(title);
  const author = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn() };
  render(
    <>
      <AndroidCourseAuthorScreen {...{ ...author, courseId, communityId, ...changes }} />
      <DialogHost />
    </>,
  );
}

const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);

/**
 * The wait covers both a field that isn't drawn yet and one that is still locked. `fireEvent`
 * ignores `readOnly`, so without the wait a change could reach the form too early.
 */
async function write(label: string, value: string) {
  await waitFor(() => expect(field(label).readOnly).toBe(false));
  fireEvent.change(field(label), { target: { value } });
}

test('an id that is none opens nothing', async () => {
  await show(LETTER, { courseId: '../1' });
  screen.getByText('暂时无法打开课程，请返回课程列表重试');
  expect(sandbox.log).toEqual([]);
});

test('a course under review says so and has no form', async () => {
  // Set before rendering, so the first load already reads this status.
  sandbox.world.courses.titled(LETTER).status = 'pending_review';
  await show(LETTER);
  await screen.findByText('当前课程状态不允许编辑，请先查看课程状态');
  expect(screen.queryByLabelText('课程名称')).toBeNull();
});

test('a mistake keeps the input, and a lost reply keeps it read-only until the save is seen', async () => {
  await show(LETTER);
  await write('课程价格（元）', '1.234');
  await press('保存课程草稿');
  await screen.findAllByText('请填写0至1000000元的课程价格，最多两位小数');

  await write('课程价格（元）', '12.5');
  // The change is applied and only the reply is lost. That's why 12.50 is found later although a
  // single PATCH was sent.
  sandbox.faults.once(PATCH, { lost: 'after' });
  expect(
    await pressFarBelow('保存课程草稿', '保存结果尚未确认，输入已保留；请核对上次保存，不要重复提交'),
  ).toBe(0);
  await screen.findByText('上次保存尚未核实，当前仅保留和预览输入，不再发送保存请求。');
  expect(field('课程价格（元）')).toMatchObject({ value: '12.5', readOnly: true });
  expect(isEnabled('发布免费课程')).toBe(false);

  await press('核对上次保存');
  await screen.findByText('当前价格：12.50 元 · 2 节');
  // The saved price is no longer zero, so the paid button, which is never enabled, has replaced
  // the free publisher.
  expect(isEnabled('发布付费课程')).toBe(false);
  expect(sandbox.sent(PATCH)).toHaveLength(1);
});

test('a published course lets only its plan be changed', async () => {
  await show('慢读一首诗');
  await write('计划总课时数', '12');
  expect(field('课程名称').readOnly).toBe(true);
  // The answer stands at the form's foot as well, and the author stays there.
  expect(await pressFarBelow('保存追加内容', '课程内容已保存，未触发发布')).toBe(900);
  expect(sandbox.world.courses.titled('慢读一首诗')).toMatchObject({
    plannedLessonCount: 12,
    status: 'published',
  });
});

test('a trip to the background voids the open question and locks the screen until the author asks', async () => {
  await show(LETTER);
  await press('发布免费课程');
  // The question is still open here. Confirming it after the return must send no POST.
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await press('确认发布');
  expect([field('课程名称').readOnly, isEnabled('重新加载课程')]).toEqual([true, false]);
  expect(sandbox.sent('POST')).toEqual([]);

  // Asking for the result settles the publisher, and only then does a second attempt go through.
  await press('查询课程发布结果');
  await press('发布免费课程');
  await press('确认发布');
  await screen.findByText('保存追加内容');
  screen.getByText('课程已发布到社群；这不代表任何付款或交付结算。');
});

test('the preview shows unsaved input, which can neither be published nor have its files changed', async () => {
  // An empty body gives the preview its placeholder to show.
  sandbox.world.courses.titled(LETTER).chapters[0]!.lessons[0]!.articleBody = null;
  await show(LETTER);
  await waitFor(() => expect(isEnabled('发布免费课程')).toBe(true));
  await write('课程名称', '写一封短信');
  expect(isEnabled('发布免费课程')).toBe(false);
  await press('预览课程');
  screen.getByText('写一封短信');
  screen.getByText('尚未填写正文');
  expect([isEnabled('预览已保存的信的结尾'), isEnabled('更换课程封面')]).toEqual([true, false]);
});
