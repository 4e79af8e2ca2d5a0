/*
 * Tests the quick form from typing to publishing, including what outlasts a remount. The helpers
 * open the form for a signed-in author, fill in a course and answer dialogs; show() mounts the
 * form again with the same inputs, so that only stored state survives. Faults on single routes
 * then play out lost, altered or refused answers, and the counts of sent requests prove that
 * nothing is created twice. Tests that really publish must call setOpenPaths first.
 */
import { act, cleanup, render, screen, waitFor, within } from '@testing-library/react';
import { expect, test } from 'vitest';

import { answer, button, isEnabled, leaveAndReturn, press, type } from '../../../../core/testing/hands';
import { watchSessionExpiry } from '../../../../core/testing/watchSessionExpiry';
import { BLANK_FORM } from '../../../../ios/courses/editor/creator/newCourseForm';
import { courseAuthorDraftStorage } from '../../../../ios/courses/editor/drafts/courseAuthorDraftStorage';
import { emptyMainPublishFields } from '../../../../ios/publishing/quick/mainPublishFields';
import { mainPublishStorage } from '../../../../ios/publishing/quick/mainPublishStorage';
import { signedInAuthor } from '../../../../ios/testing/signedInAuthor';
import { openDialog } from '../../../../platform/dialogs';
import { setOpenPaths } from '../../../../platform/shutPaths';
import { QuickFormBench } from './publishingBenches.web';

const CREATE = 'POST /communities/{id}/courses';
const PENDING = '这次提交结果尚待核对，原草稿已保留，请不要重复发布';
const SAVED = '草稿已保存在本机，尚未提交或发布';
const sees = (text: string | RegExp) => screen.findByText(text);
const title = () => screen.getByPlaceholderText<HTMLInputElement>('课堂主题').value;
/**
 * The offer to read the draft again disappears once the stored draft has been read. Typing or
 * pressing before that could meet a form that isn't ready.
 */
const loaded = () => waitFor(() => expect(screen.queryByText('重新读取本机草稿')).toBeNull());

/**
 * The dialog may open some time after the press, so the answer waits until one is there. The
 * second argument names the choice where it isn't the plain yes.
 */
async function pressAndAgree(name: string, yes = '确认'): Promise<void> {
  await press(name);
  await waitFor(() => expect(openDialog()).not.toBeNull());
  await answer(yes);
}

/**
 * The author is created once and shared by each later show(), so a remount meets the same account
 * and storage. The result also carries what the first render returned.
 */
async function openForm(entityId = 'course') {
  const author = await signedInAuthor();
  async function show() {
    cleanup();
    const view = render(<QuickFormBench {...author.inputs} entityId={entityId} />);
    await loaded();
    return view;
  }
  return { ...author, ...(await show()), show };
}

/**
 * Later tests look for these very values, such as the title 读诗, in restored and full forms.
 */
async function writeCourse() {
  const form = await openForm();
  type('课堂主题', '读诗');
  type('课堂介绍与首节图文内容', '先读出声。');
  type('第一节标题', '绝句');
  type('价格（元）', '9.9');
  return form;
}

// The paths are left as they are here, so publish ends in a message. The first save needs no yes,
// the second does because it replaces a draft. After the remount the title is empty: a draft comes
// back only when asked for. Deletion takes the menu's choice and then a yes, and leaves the
// restored title in the field.
test('as shipped a draft is saved, replaced, restored and deleted, and nothing is published', async () => {
  const { show, sent } = await writeCourse();
  await press('publish');
  await sees('发布暂未开放，可先保存本机草稿');
  await press('保存草稿');
  await sees(SAVED);
  type('课堂主题', '读词');
  await pressAndAgree('保存草稿');
  await sees(SAVED);
  await show();
  expect(title()).toBe('');
  await pressAndAgree('恢复草稿');
  await sees('本机草稿已恢复，可继续编辑');
  await pressAndAgree('更多草稿操作', '删除本机草稿');
  await answer('确认');
  await sees('本机草稿已删除，当前输入仍保留');
  expect([title(), sent(CREATE)]).toEqual(['读词', []]);
});

test('an older draft in the journal can be restored, and input holds the form in its community', async () => {
  const { inputs, show } = await openForm();
  const older = { ...emptyMainPublishFields(), title: '旧稿' };
  // Written straight to storage, past the form. The form is already mounted by now, so it has to
  // be shown again to find the draft.
  await mainPublishStorage({ ...inputs, kind: 'course' }).save(older, null, () => true);
  const { rerender } = await show();
  await pressAndAgree('恢复草稿');
  await waitFor(() => expect(title()).toBe('旧稿'));
  type('课堂主题', '改过');
  // With typed input the form doesn't follow the new community: it keeps the text and refuses to
  // save until resetForContext, which empties it.
  rerender(<QuickFormBench {...inputs} communityId="other" />);
  expect([title(), isEnabled('保存草稿')]).toEqual(['改过', false]);
  await press('resetForContext');
  await sees(/^已保存的同类草稿属于其他社群/);
  expect(title()).toBe('');
});

test('a yes counts only for what it was asked about, and the same content is created once', async () => {
  setOpenPaths('all');
  const { sent } = await writeCourse();
  // Ticks the plaza submission, so that publishing has two steps, the content and then its
  // submission.
  await press(screen.getByRole('checkbox'));
  // Between the question and the yes, first the title changes and then the app goes to the
  // background and returns. Either must void the yes, so no request is sent.
  for (const interfere of [async () => type('课堂主题', '读词'), leaveAndReturn]) {
    await press('publish');
    await interfere();
    await answer('确认');
    await loaded();
  }
  expect(sent(CREATE)).toEqual([]);
  // Both clicks fall within one act, before React can redraw the button as disabled. One answer
  // must then leave no dialog open, which shows that the second click asked nothing.
  await act(async () => [button('publish'), button('publish')].forEach((one) => one.click()));
  await answer('确认');
  expect(openDialog()).toBeNull();
  await sees('已确认内容发布，并提交广场审核');
  // The same content is published once more: the outcome is reported as unconfirmed, and the
  // number of creations stays at 1.
  await pressAndAgree('publish');
  await sees(/^操作结果还没确认/);
  expect([sent(CREATE).length, isEnabled('进入完整课程设置')]).toEqual([1, false]);
  await pressAndAgree('新建另一份草稿');
  await sees('可以开始新的草稿');
});

// Each row gives the route, its fault and what the later query reports. In the first no creation
// is found. In the other two the content is confirmed and just the plaza submission stays open,
// even where the creation's answer had named another owner.
test.each([
  [CREATE, { lost: 'before' }, '暂未查到这次创建结果，原记录已保留；不要重新发布'],
  [CREATE, { change: 'ownerUserId', to: 'another' }, '内容发布已确认，广场投稿仍待核对；不会再次投稿'],
  [
    'POST /plaza/submissions',
    { change: 'subjectType', to: 'post' },
    '内容发布已确认，广场投稿仍待核对；不会再次投稿',
  ],
] as const)('%s with %o stays pending, and the query sends nothing again', async (route, fault, found) => {
  setOpenPaths('all');
  const { faults, sent, show } = await writeCourse();
  await press(screen.getByRole('checkbox'));
  faults.once(route, fault);
  await pressAndAgree('publish');
  await sees(PENDING);
  // The remount shows that the pending record is stored, not just held in the form.
  await show();
  await press('查询原发布记录');
  await sees(found);
  await pressAndAgree('查看待核对内容');
  await sees('已显示待核对内容，不会自动再次发布');
  // The pending content is on display but can't be published, and the faulted route has still had
  // its single request.
  expect([title(), isEnabled('publish'), sent(route).length]).toEqual(['读诗', false, 1]);
});

test('a lost right sends nothing, a 401 leads to sign-in, and a 409 is final', async () => {
  setOpenPaths('all');
  const expired = watchSessionExpiry();
  const { faults, sent } = await writeCourse();
  const ACCESS = 'GET /account/access-context';
  // The access context is read again after the yes, so a right lost since the form opened stops
  // the creation.
  faults.once(ACCESS, { change: 'currentCommunity.capabilities', to: [] });
  await pressAndAgree('publish');
  await sees(/^操作结果还没确认/);
  faults.once(ACCESS, { refuse: 401 });
  await pressAndAgree('publish');
  await sees('登录已过期，请重新登录');
  // This has to be checked before the next fault, because the third attempt does send a creation.
  expect([expired.mock.calls.length, sent(CREATE)]).toEqual([1, []]);
  faults.once(CREATE, { refuse: 409 });
  await pressAndAgree('publish');
  await sees(/^这次创建记录存在冲突/);
  // A conflict settles the matter, so there is nothing left to query.
  expect(isEnabled('查询原发布记录')).toBe(false);
});

// The plaza box is ticked, yet content still waiting for review must not be submitted there.
test('an item that waits for review is confirmed as that, and not sent to the plaza', async () => {
  setOpenPaths('all');
  const { faults, sent } = await writeCourse();
  await press(screen.getByRole('checkbox'));
  faults.once(CREATE, { change: 'status', to: 'pending_review' });
  await pressAndAgree('publish');
  await sees('已确认创建记录：审核中；不会自动再次创建或发布');
  expect(sent('POST /plaza/submissions')).toEqual([]);
});

/**
 * The quick form holds the same values on the same page, so the search is confined to the full
 * form; otherwise a match there would prove nothing.
 */
const fullForm = async () => within(await screen.findByLabelText('完整表单'));

// The keys are the names of the quick form's fields, and each value must turn up somewhere in the
// full editor. The noun completes the button labels.
test.each([
  [
    'course',
    '课程',
    { 课堂主题: '读诗', 课堂介绍与首节图文内容: '先读出声。', '价格（元）': '9.9', 第一节标题: '绝句' },
  ],
  [
    'activity',
    '活动',
    {
      活动主题: '看花',
      活动介绍与参与价值: '带水。',
      '地点；留空表示线上活动': '西山',
      '票价（元）': '12',
      名额: '8',
    },
  ],
])('a full %s editor gets all that was typed, though a draft was saved before', async (kind, noun, typed) => {
  const { show } = await openForm(kind);
  for (const [field, text] of Object.entries(typed)) type(field, text);
  await press('保存草稿');
  await sees(SAVED);
  // A course keeps its lesson title behind the lesson editor, which has to be opened first. A
  // value may appear in more than one field, so one match or more is enough.
  async function expectCarried(): Promise<void> {
    const form = await fullForm();
    if (kind === 'course') await press(await form.findByText('编辑图文课时'));
    for (const text of Object.values(typed)) expect(await form.findAllByDisplayValue(text)).not.toEqual([]);
  }
  await pressAndAgree(`进入完整${noun}设置`, '保留并进入');
  await expectCarried();
  // After a remount the quick form still knows that its input moved on: publish stays disabled,
  // and the button offers to continue instead of to enter.
  await show();
  expect(isEnabled('publish')).toBe(false);
  await press(`继续完整${noun}设置`);
  await expectCarried();
});

// Each row gives the stored title, the choice that the dialog offers and the title then shown. A
// stored course with a title wins over the quick form, while a blank one gives way to what was
// typed.
test.each([
  ['旧课', '继续已有完整草稿', '旧课'],
  ['', '保留并进入', '读诗'],
])('a stored full course "%s" is kept only if it holds something', async (stored, yes, shown) => {
  const { accountId, communityId } = (await writeCourse()).inputs;
  const metadata = { ...BLANK_FORM.metadata, title: stored };
  const record = { version: 1, accountId, communityId, pending: false, receiptId: null } as const;
  // metadata comes last in the spread, or the blank form's own would replace the stored title.
  await courseAuthorDraftStorage(accountId, communityId).write({ ...record, ...BLANK_FORM, metadata });
  await press('进入完整课程设置');
  await waitFor(() => expect(openDialog()).not.toBeNull());
  // Typing while the question is open voids its answer, so the same entry is asked for and agreed
  // to a second time. The last line finds the new lesson title among the kept input.
  type('第一节标题', '律诗');
  await answer(yes);
  await pressAndAgree('进入完整课程设置', yes);
  await (await fullForm()).findByDisplayValue(shown);
  await press('查看保留的简表原输入');
  await sees('原课时标题：律诗');
});
