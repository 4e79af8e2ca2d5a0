/*
 * Tests the course draft creator by pressing its buttons against a sandbox: what stays on the
 * device, when a course is created, and what follows when a reply is lost, altered, refused or
 * late. Each test begins with creating(), which signs in and draws the form. Its open() draws the
 * form again with the same account, so that what was kept can be told from what was only on
 * screen. A fault has to be set before the request that is to meet it.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { courseAuthorDraftStorage } from './drafts/courseAuthorDraftStorage';
import { IOSCourseDraftCreator } from './IOSCourseDraftCreator';

const CREATE = 'POST /communities/{id}/courses';
const PENDING = /^创建结果尚未确认/;
const QUERY = '查询原课程创建记录';
const EMPTY = { title: '', description: '', price: '0', lessonTitle: '', articleBody: '' };
const TYPED = {
  title: '读唐诗',
  description: '每次一首',
  price: '9.9',
  lessonTitle: '静夜思',
  articleBody: '明月光',
};
const valueOf = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;
const sees = (text: string | RegExp) => screen.findByText(text);

/**
 * The first drawing gets TYPED as its initial values, so a test can submit at once; later ones get
 * EMPTY unless told otherwise.
 */
async function creating(first = TYPED) {
  const sandbox = connectSandbox();
  const { accounts, courses } = sandbox.world;
  const member = { accountId: accounts.lin.id, communityId: courses.titled('给朋友写一封长信').communityId };
  const props = { ...member, token: await sandbox.signIn(), onCreated: vi.fn(), onExit: vi.fn() };
  let close = () => {};
  // Unmounts the drawing before it, so one creator is on screen at a time, and returns only when
  // '重新读取本机课程草稿' isn't shown.
  async function open(initial = EMPTY) {
    close();
    close = render(<IOSCourseDraftCreator {...props} initial={initial} contextVersion="1" />).unmount;
    await waitFor(() => expect(screen.queryByText('重新读取本机课程草稿')).toBeNull());
  }
  await open(first);
  return {
    ...sandbox,
    ...props,
    open,
    storage: courseAuthorDraftStorage(member.accountId, member.communityId),
  };
}

async function submit() {
  await press('保存多章节草稿');
  await answer('确认保存草稿');
}

test('as shipped nothing is created, but a draft with its cover is kept, restored and previewed', async () => {
  // The save button is disabled here because this test, unlike those that create a course, doesn't
  // call setOpenPaths.
  const { open, sent } = await creating();
  expect(isEnabled('保存多章节草稿')).toBe(false);
  await press('选择常用课程分类');
  await answer('艺术教育');
  await press('添加文件课时');
  // The empty duration doesn't stop the draft from being kept; it comes back in the preview as
  // '请检查数量'.
  fill('课时时长（秒）', '');
  willPickFiles([samplePicture('月.png')]);
  await press('选择本机课程封面');
  await sees(/^月\.png · 仅在本机/);
  await press('保存草稿');
  await sees(/^课程草稿已保留在本机/);

  // This drawing starts from EMPTY, so the picture 月.png and the lesson 静夜思 below must come from
  // the kept draft.
  await open();
  await press('恢复草稿');
  await answer('确认');
  await sees(/^月\.png · 仅在本机/);
  await press('展开章节');
  await press('添加图文课时');
  await press('预览课程草稿');
  await sees('分类：艺术教育');
  // The typed article, the file lesson and the article lesson added after the restore make 3.
  await sees('计划：3 课时 · 已编排 3 课时');
  await sees('文件 · 时长：请检查数量 · 不开放试看 · 不允许下载');
  fireEvent.click(screen.getByText('预览图文：静夜思'));
  await sees('收起图文预览');
  expect(sent('POST').filter(({ path }) => path.includes('course'))).toEqual([]);
});

test('a category that is chosen after a trip away is dropped', async () => {
  await creating();
  await press('选择常用课程分类');
  // The choice is already open when the trip begins, so the answer after it belongs to an earlier
  // visit and the category stays '综合'.
  await leaveAndReturn();
  await answer('艺术教育');
  expect(valueOf('新课程分类')).toBe('综合');
});

test('a course is created under its key, and another can be begun', async () => {
  setOpenPaths('all');
  const { sent, world, onCreated, open } = await creating();
  await submit();
  await sees('已创建课程草稿');
  expect(onCreated).toHaveBeenCalledWith(world.courses.titled(TYPED.title).id);
  const [request] = sent(CREATE);
  // The key that goes with the request is repeated in its body, and the typed price of 9.9 is sent
  // as 990 minor units.
  expect(request!.body).toMatchObject({ creationRequestKey: request!.key, priceMinor: 990, status: 'draft' });

  await open();
  await sees('已确认课程记录：草稿，尚未发布；不会自动再次创建');
  await press('新建另一门课程');
  await answer('开始新草稿');
  await sees(/^已开始新的本机草稿/);
  // After the fresh start the initial values count again, so the title handed in here is the one
  // shown.
  await open({ ...EMPTY, title: '带来的题目' });
  expect(valueOf('新课程名称')).toBe('带来的题目');
});

// The first fault leaves no course for the query to find; the other two give the course another
// status or owner. In each case onCreated isn't called, saving is disabled and the query is what
// remains.
test.each([
  [{ lost: 'before' }, /^暂未查到这次课程创建结果/],
  [{ change: 'status', to: 'pending_review' }, /；没有再次创建或发布$/],
  [{ change: 'ownerUserId', to: 'other' }, /；没有再次创建或发布$/],
] as const)('a creation that meets %j is only asked about', async (fault, outcome) => {
  setOpenPaths('all');
  const { faults, onCreated } = await creating();
  faults.once(CREATE, fault);
  await submit();
  await sees(PENDING);
  expect(onCreated).not.toHaveBeenCalled();
  expect(isEnabled('保存多章节草稿')).toBe(false);
  await press(QUERY);
  await sees(outcome);
});

test('a conflict offers no query, now or later', async () => {
  setOpenPaths('all');
  const { faults, open } = await creating();
  // The missing query button is checked twice: on the screen that met the refusal, and after
  // reopening, where the kept record has to lead to the same result.
  faults.once(CREATE, { refuse: 409 });
  await submit();
  await sees(PENDING);
  expect(screen.queryByText(QUERY)).toBeNull();
  await open();
  await sees(/^原课程创建记录不一致/);
  expect(screen.queryByText(QUERY)).toBeNull();
});

test('a lost right leaves no record, and a trip away during the request leaves one to ask about', async () => {
  setOpenPaths('all');
  const { faults, sent, storage } = await creating();
  faults.once('GET /account/access-context', { refuse: 403 });
  await submit();
  await sees(/^当前账号不能执行此操作/);
  // With nothing kept, the same form can be submitted again below without meeting a pending
  // record.
  expect(await storage.read()).toBeNull();

  // The reply is held back until reply() is called. Waiting for the sent request first makes sure
  // that the trip away falls between sending and answering.
  const reply = faults.hold(CREATE);
  await submit();
  await waitFor(() => expect(sent(CREATE)).toHaveLength(1));
  await leaveAndReturn();
  reply();
  await sees(PENDING);
  await press(QUERY);
  await sees('继续编辑已创建课程');
});

test('a receipt without a journal is confirmed only by a course of the same content', async () => {
  setOpenPaths('all');
  const { faults, storage, open, world } = await creating();
  // The course does get created, as the lookup by title below shows; only the reply is lost.
  faults.once(CREATE, { lost: 'after' });
  await submit();
  await sees(PENDING);
  const course = world.courses.titled(TYPED.title);
  const { creation, ...record } = (await storage.read())!;
  // Three writes lead to the state under test: the receipt is added, pending is turned off, and
  // then creation is left out. Each is built from the record as it was first read.
  await storage.write({ ...record, creation, receiptId: course.id });
  await storage.write({ ...record, creation, receiptId: course.id, pending: false });
  await storage.write({ ...record, receiptId: course.id });

  await open();
  // The first query sees a price of 1 instead of 990 and confirms nothing. The fault holds for one
  // request, so the second query sees the true price and succeeds.
  faults.once('GET /courses/{id}/manage', { change: 'priceMinor', to: 1 });
  await press(QUERY);
  await sees(/^原课程资料尚未确认/);
  await press(QUERY);
  await sees('继续编辑已创建课程');
});
