/*
 * Drives the activity editor through its labels and buttons against a simulated server and phone
 * storage. scene prepares an organiser and an activity, show mounts the editor anew, and editing
 * goes on until the form is unlocked and filled. The tests then lose, hold, refuse or falsify
 * replies and look at the sentence shown, the lock on the form and the number of writes sent. A
 * second show stands for coming back later, with server and storage as they were left.
 */
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { setPhotoPermission, willPickPictures } from '../../../platform/imagePicker.node';
import { secureStore } from '../../../platform/secureStore';
import { setOpenPaths } from '../../../platform/shutPaths';
import { samplePicture } from '../../../platform/testing/samplePicture';
import { fullActivityEditable, mainEditableStorage } from '../../publishing/drafts/mainEditableDraft';
import { organiser } from '../../testing/organiser';
import { emptyActivityDraft } from './activityDraft';
import { activityAuthorDraftStorage } from './drafts/activityAuthorDraftStorage';
import { IOSActivityEditor } from './IOSActivityEditor';

const PATCH = 'PATCH /activities/{id}';
const SUBMIT = 'POST /activities/{id}/review/submit';
const CREATE = 'POST /communities/{id}/activities';
const UNCONFIRMED = '保存或发布结果尚未确认，请先读取原活动或返回列表核对，不要重复提交';
const PUBLISHED = '已核对活动发布状态，请返回经营页查看；未发起收款';
/**
 * Looked up at each call, because show unmounts the old form and a kept element would be stale.
 */
const title = () => screen.getByLabelText<HTMLInputElement>('活动名称');
const formOpens = () => screen.findByLabelText('活动名称');

async function choose(entry: string): Promise<void> {
  await press('更多草稿操作');
  await answer(entry);
}

async function scene({ isNew = false } = {}) {
  const { props, ...sandbox } = await organiser();
  // This is the simulated server's own record: a test that changes it changes what the editor
  // reads next, and one that inspects it sees what was really saved.
  const activity = sandbox.world.activities.titled('春天的诗歌朗读会');
  const onExit = vi.fn();
  function show(): void {
    // Unmounting drops the editor's component state, so an edit or a lock that reappears must have
    // been kept outside it.
    cleanup();
    render(<IOSActivityEditor {...props} activityId={isNew ? undefined : activity.id} onExit={onExit} />);
  }
  return { ...sandbox, ...props.context, activity, onExit, show };
}

async function editing(options?: { isNew: boolean }) {
  const made = await scene(options);
  made.show();
  await formOpens();
  // The field is on screen before it can be edited, so finding it isn't enough.
  await waitFor(() => expect(title().readOnly).toBe(false));
  fill('活动名称', '河边朗读会');
  fill('活动介绍', '带一首诗来');
  return made;
}

// Runs once with no path open and once with the conditional draft save open. The result must be
// the same; only the request that carries the save differs.
test.each([[[]], [['activityDraftCasEnabled']]])(
  'new tickets and questions are saved and published, and nothing is typed meanwhile (open: %j)',
  async (paths) => {
    setOpenPaths(paths);
    const { activity, faults, sent } = await editing();
    await press('添加票种');
    await press('添加报名字段');
    // The activity may have questions already. Labels count from 1, so the number of name fields
    // is also the number of the one just added.
    const n = screen.getAllByPlaceholderText('字段名称').length;
    fill(`报名字段名称 ${n}`, '想读的诗');
    await press(`字段类型 ${n}：单行文本`);
    await press(`字段类型 ${n}：多行文本`);
    // Both kinds of comma and the line break separate options, and the empty piece between two
    // commas falls away, which leaves three.
    fill(`报名选项 ${n}`, '古诗，新诗,,\n译诗');
    // Holding this read stops the publishing halfway, so the locked form can be observed; calling
    // reply lets it go on.
    const reply = faults.hold('GET /activities/{id}/manage');
    await press('发布活动');
    expect(title().readOnly).toBe(true);
    reply();
    await screen.findByText(PUBLISHED);
    expect(activity).toMatchObject({ title: '河边朗读会', status: 'published' });
    expect(activity.tickets.at(-1)?.name).toBe('新票种');
    expect(activity.registrationFields.at(-1)?.options).toEqual(['古诗', '新诗', '译诗']);
    // With the conditional path open the save doesn't go out as a PATCH, hence none; otherwise
    // there is exactly one.
    expect(sent(PATCH)).toHaveLength(paths.length > 0 ? 0 : 1);
  },
);

// Three kinds of doubt: a reply lost after the write, a reply that shows another title, and a
// refusal. Even the 400 is treated as unconfirmed.
test.each<Fault>([{ lost: 'after' }, { change: 'title', to: '别的活动' }, { refuse: 400 }])(
  'after %j the form stays locked, also when it is opened again',
  async (fault) => {
    const { faults, sent, show } = await editing();
    faults.once(PATCH, fault);
    await press('发布活动');
    await screen.findByText(UNCONFIRMED);
    expect(title().value).toBe('河边朗读会');
    // Mounting the editor again shows that the lock doesn't depend on the component's state.
    show();
    await screen.findByText('原保存或发布结果尚未确认，草稿已保留；只能查看原活动，不会重复提交');
    expect(isEnabled('发布活动')).toBe(false);
    await press('查看最新活动资料');
    await screen.findByText('服务器最新活动资料 · 只读对照，不替换本页草稿');
    // One save and no submission: publishing stops at the unconfirmed save, and neither reopening
    // nor reading the latest data sends it again.
    expect([sent(PATCH).length, sent(SUBMIT).length]).toEqual([1, 0]);
  },
);

test('a conditional save whose reply was lost is settled by comparing', async () => {
  setOpenPaths(['activityDraftCasEnabled']);
  const { faults } = await editing();
  // The server has stored the content and only the reply is missing, so the comparison below can
  // find both sides equal and free the form.
  faults.once('PUT /activities/{id}/draft', { lost: 'after' });
  await choose('保存活动草稿');
  await screen.findByText(UNCONFIRMED);
  await press('查询上次保存或发布结果');
  await screen.findByText('已核对原活动与本次完整内容一致，没有重复保存或发布。');
  await press('发布活动');
  await screen.findByText(PUBLISHED);
});

test('what another organiser changed meanwhile is not overwritten', async () => {
  const { activity, sent } = await editing();
  // Changed after the form has read the activity, so the edit now rests on an older state. The
  // editor has to notice before it writes, hence no PATCH at all.
  activity.updatedAt = '2099-01-01T00:00:00.000Z';
  await choose('保存活动草稿');
  await screen.findByText('活动已变更，请重新读取后编辑，不能覆盖其他修改');
  expect(sent(PATCH)).toHaveLength(0);
});

test('leaving the app during a write stops it and locks the form', async () => {
  const { faults, sent } = await editing();
  const reply = faults.hold(PATCH);
  await press('发布活动');
  // Waits until the PATCH is really out. Leaving before that is the case of the next test, which
  // locks nothing.
  await waitFor(() => expect(sent(PATCH)).toHaveLength(1));
  await leaveAndReturn();
  // The late reply is let through only after the return, and must not unlock the form.
  reply();
  screen.getByText('活动操作已中断，原草稿已保留；请先核对原记录');
  expect(title().readOnly).toBe(true);
});

test('a save that the app left before it went out locks nothing, and its edit can be restored', async () => {
  const { activity, sent, show } = await editing();
  // Taken before the spy is installed, so the mock can still pass its entry on to the real write.
  const { write } = secureStore;
  let goOn = () => {};
  // Holds the first write to the phone's storage open until goOn is called, so the app is left
  // after publishing has begun but before the PATCH goes out.
  const writing = vi.spyOn(secureStore, 'write').mockImplementationOnce(async (...entry) => {
    await new Promise<void>((resolve) => (goOn = resolve));
    return write(...entry);
  });
  await press('发布活动');
  await waitFor(() => expect(writing).toHaveBeenCalled());
  await leaveAndReturn();
  goOn();
  // Letting the first write finish is followed by a second one; waiting for it keeps the reopened
  // editor from reading the storage in between.
  await waitFor(() => expect(writing).toHaveBeenCalledTimes(2));
  show();
  await formOpens();
  await waitFor(() => expect(isEnabled('保存草稿')).toBe(true));
  await choose('恢复已保存草稿');
  await answer('确认');
  await waitFor(() => expect(title().value).toBe('河边朗读会'));
  expect(sent(PATCH)).toHaveLength(0);

  // The form opened next reads the changed activity, so an edit made on top of it is saved and not
  // refused as outdated.
  activity.updatedAt = '2099-01-01T00:00:00.000Z';
  show();
  await formOpens();
  await waitFor(() => expect(title().readOnly).toBe(false));
  fill('活动名称', '河边的夜读');
  await choose('保存活动草稿');
  await screen.findByText('活动草稿已保存，已核对保存后的资料');
});

test('an edit is kept on leaving and restored though a question has no hint, but not over a changed activity', async () => {
  const { activity, onExit, show } = await scene();
  const question = { key: 'poem', label: '诗名', type: 'text', required: false, options: [] };
  // Replaces the questions with a single one that has no hint, so the kept draft must survive a
  // field that is absent.
  Object.assign(activity, { registrationFields: [question] });
  show();
  await formOpens();
  fill('活动名称', '河边朗读会');
  await waitFor(() => expect(isEnabled('保存草稿')).toBe(true));
  await press('返回活动列表');
  await answer('保留草稿并返回');
  await waitFor(() => expect(onExit).toHaveBeenCalled());

  // Opens the editor anew and waits for the save button before it asks for the restore, as the
  // form shows up earlier than its actions are ready.
  async function restore(): Promise<void> {
    show();
    await formOpens();
    await waitFor(() => expect(isEnabled('保存草稿')).toBe(true));
    await choose('恢复已保存草稿');
    await answer('确认');
  }
  await restore();
  await screen.findByText('已恢复本机编辑草稿，尚未保存到服务器或发布');
  expect(title().value).toBe('河边朗读会');
  // The kept edit was made on the earlier state of the activity, so from here on the same restore
  // has to be declined.
  activity.updatedAt = '2099-01-01T00:00:00.000Z';
  await restore();
  await screen.findByText('草稿与当前活动或权限尚未核对一致，已保留本机内容；请先查看最新资料');
  // The form shows the server's title, so the kept edit was not laid over the changed activity.
  expect(title().value).toBe(activity.title);
});

test('a new activity stays a draft on the phone, which can be restored and deleted', async () => {
  const { show } = await editing({ isNew: true });
  expect(isEnabled('发布活动')).toBe(false);
  await press('保存草稿');
  await screen.findByText('活动草稿已保留在本机，未创建、发布或收款');
  show();
  // A new activity offers its stored draft when the editor opens, and the draft comes back only
  // after this press.
  await press('恢复草稿');
  await screen.findByText('已恢复本机活动草稿，尚未创建或发布');
  await choose('删除本机草稿');
  await answer('确认');
  await screen.findByText('本机草稿已删除，当前输入仍保留');
  expect(title().value).toBe('河边朗读会');
});

test("another community's draft is replaced, and what was typed overwritten, only after a yes", async () => {
  const { accountId, show } = await scene({ isNew: true });
  // The slot is named by account and kind, not by community, so drafts of two communities compete
  // for the same place.
  const slot = mainEditableStorage(accountId, 'activity');
  const elsewhere = fullActivityEditable({ ...emptyActivityDraft(), title: '别处的活动' });
  await slot.save('another community', elsewhere, null, () => true);
  show();
  await formOpens();
  fill('活动名称', '河边朗读会');
  await press('保存草稿');
  await answer('取消');
  // Reads the slot directly to show that a no left the other community's draft whole.
  expect((await slot.read())?.value).toEqual(elsewhere);
  await press('保存草稿');
  await answer('确认');
  await screen.findByText('活动草稿已保留在本机，未创建、发布或收款');
  fill('活动名称', '河边的夜读');
  // Restoring replaces what has been typed since, so it needs a yes of its own: a no keeps the
  // newer title, a yes brings back the saved one.
  await choose('恢复已保存草稿');
  await answer('取消');
  expect(title().value).toBe('河边的夜读');
  await choose('恢复已保存草稿');
  await answer('确认');
  await waitFor(() => expect(title().value).toBe('河边朗读会'));
});

test('after a failed read the retry opens the form, with the draft that was handed over', async () => {
  const { accountId, communityId, show } = await scene({ isNew: true });
  // This draft lies in a store of its own, named by account and community, from which the editor
  // takes it over on opening.
  await activityAuthorDraftStorage(accountId, communityId).save(
    { ...emptyActivityDraft(), title: '夜读' },
    0,
  );
  const { read } = secureStore;
  const failing = vi.spyOn(secureStore, 'read');
  // The first read goes through to the real storage and the second one fails, so the opening
  // breaks partway and not at its start.
  failing.mockImplementationOnce(read).mockRejectedValueOnce(new Error('locked'));
  show();
  await screen.findByText('本机活动草稿读取失败，请重试；不会重复创建');
  failing.mockRestore();
  await press('重新读取本机活动草稿');
  await formOpens();
  expect(title().value).toBe('夜读');
});

test('a created activity is found again and not created twice, and a 409 allows no query', async () => {
  setOpenPaths('all');
  const { faults, sent, show } = await editing({ isNew: true });
  await choose('保存活动草稿');
  await screen.findByText('活动草稿已创建并核对，尚未发布；确认完整资料后可发布');
  // Opening the editor for a new activity again must lead to the one already created, not to an
  // empty form that could create it twice.
  show();
  await screen.findByText('已找到先前创建的活动记录，请重新读取活动确认当前状态；不会再次创建');
  await press('新建另一场活动');
  await answer('确认');
  await screen.findByText('已开始新的本机活动草稿，尚未创建或发布');
  await waitFor(() => expect(title().readOnly).toBe(false));
  fill('活动名称', '夜读');
  fill('活动介绍', '带一本书');
  // Applies to the second creation only, since the first has been answered by now.
  faults.once(CREATE, { refuse: 409 });
  await choose('保存活动草稿');
  await screen.findByText('原活动创建结果尚未确认，草稿已保留；请查询原记录，不要重复创建');
  expect(isEnabled('查询原活动创建记录')).toBe(false);
  // One request for each of the two activities: neither the reopening nor the conflict sent
  // another.
  expect(sent(CREATE)).toHaveLength(2);
});

// The row without a fault stands for a refused photo permission. The others let a picture be
// chosen and then falsify one step of the upload: an authorisation already expired, or a file
// still being processed.
test.each<[string, [string, Fault]?]>([
  ['请在系统设置中允许访问所选照片'],
  [
    '图片上传授权已过期',
    ['POST /communities/{id}/attachments/init', { change: 'upload.expiresAt', to: '2000-01-01T00:00:00Z' }],
  ],
  [
    '图片仍在校验或结果不匹配，未写入表单',
    ['POST /attachments/{id}/complete', { change: 'status', to: 'processing' }],
  ],
])('a poster that fails leaves the form as it was: %s', async (sentence, fault) => {
  const { faults } = await editing();
  const poster = screen.getByLabelText<HTMLInputElement>('海报图片链接');
  // Remembered before the attempt, because the activity may already have a poster and an empty
  // field would be the wrong thing to expect.
  const before = poster.value;
  if (fault) {
    faults.once(...fault);
    willPickPictures([samplePicture()]);
  } else setPhotoPermission(false);
  await press('从相册上传活动海报');
  await screen.findByText(sentence);
  expect(poster.value).toBe(before);
});
