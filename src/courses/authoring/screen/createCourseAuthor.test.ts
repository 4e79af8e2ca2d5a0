/*
 * Tests the author controller without rendering anything. `open` connects a sandbox, signs in,
 * starts a controller and waits for its first load, then returns helpers that read the generation
 * at the moment of the call. Tests that need an outdated generation keep one themselves. Most
 * cases check what is refused: late edits, saves over an unconfirmed record, and bindings or edits
 * while the screen is locked.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { apiRequest } from '../../../core/api';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { renameChapter } from '../form/outlineChanges';
import { lessonsOf } from '../managedCourse';
import { createCourseMediaMutationClient } from '../saving/createCourseMediaMutationClient';
import { isLocked } from './courseAuthorState';
import { createCourseAuthor } from './createCourseAuthor';

const PATCH = 'PATCH /courses/{id}';

beforeEach(() => setSecureStore(createMemoryStore()));

/**
 * In the default course, lesson 0 is an article and lesson 1 is a video that can be bound.
 */
async function open(title = '把一本书读出声') {
  const sandbox = connectSandbox();
  const course = sandbox.world.courses.titled(title);
  const { communityId, id: courseId } = course;
  const scope = {
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    communityId,
    courseId,
  };
  const author = createCourseAuthor(scope);
  const now = author.getSnapshot;
  // `open` returns its own cleanup, which is run when the test ends.
  onTestFinished(author.open());
  await vi.waitFor(() => expect(now().baseline).not.toBeNull());
  return {
    ...sandbox,
    course,
    author,
    now,
    rename: (name: string) => author.edit(now().generation, renameChapter(0, name)),
    // `at` is an index into `lessonsOf`, counted from 0.
    bind: (at = 1) => author.beginBinding(now().generation, lessonsOf(course)[at]!.id),
    /** Leaves the record of a save that the screen knows nothing of. */
    async loseCoverSave(lost: 'before' | 'after') {
      const session = { ...scope, request: apiRequest, isCurrent: () => true };
      // Uses the same storage as the app but a client of its own, so the record exists while the
      // controller's state still says that nothing is pending.
      const media = createCourseMediaMutationClient(session, communityId, courseId, securePostDraftStorage);
      sandbox.faults.once(PATCH, { lost });
      await expect(
        media.saveReference(now().baseline!, 'cover', '', 'https://a.example/b.png'),
      ).rejects.toThrow('还没确认');
    },
  };
}

test('of two changes from one render only the first counts', async () => {
  const { author, now } = await open();
  // Read once, as two handlers of the same render would. The first edit takes the next generation,
  // so the second one arrives with an old number and is dropped.
  const { generation } = now();
  author.edit(generation, renameChapter(0, '甲'));
  author.edit(generation, renameChapter(0, '乙'));
  expect(now().draft?.chapters[0]?.title).toBe('甲');
});

test.each(['before', 'after'] as const)('input outlives an earlier save that was lost %s', async (lost) => {
  const { author, now, rename, loseCoverSave, sent } = await open();
  await loseCoverSave(lost);
  rename('新写的标题');
  await author.save(now().generation);
  expect(now()).toMatchObject({
    dirty: true,
    message: '课程或视频状态已变化，请重新加载后再保存，当前输入仍保留',
  });
  expect(now().draft?.chapters[0]?.title).toBe('新写的标题');
  // The one PATCH is the lost cover save. The controller's own save stopped before sending
  // anything.
  expect(sent(PATCH)).toHaveLength(1);
});

test('unsaved edits are asked about once before leaving, and before a reload', async () => {
  const { author, now, rename } = await open();
  rename('还没保存');
  // Not awaited yet: the question has to be answered before this promise can settle.
  const reloading = author.reload(now().generation);
  pressDialogButton('继续编辑');
  await reloading;
  expect(now().dirty).toBe(true);

  const onBack = vi.fn();
  // Both calls are made before the answer, so one press has to settle both, and `onBack` may run
  // only once.
  const leaving = [author.back(onBack), author.back(onBack)];
  pressDialogButton('放弃并离开');
  await Promise.all(leaving);
  expect(onBack).toHaveBeenCalledOnce();
});

test('no video is bound to an article, to a published lesson, or over unsaved edits', async () => {
  expect((await open('慢读一首诗')).bind()).toBeNull();
  const { bind, rename } = await open();
  expect(bind(0)).toBeNull();
  rename('还没保存');
  expect(bind()).toBeNull();
});

test('a binding holds the screen still, and one that sent nothing ends without a reload', async () => {
  const { bind, rename, now, sent } = await open();
  const lease = bind()!;
  // `rename` passes the current generation, so it's the open binding that refuses this edit, not
  // an outdated number.
  rename('不该生效');
  expect([bind(), now().dirty]).toEqual([null, false]);
  await lease.finish();
  // The single GET is the first load. `finish` reads the course again only after `markSubmitted`.
  expect([isLocked(now()), sent('GET /courses/{id}/manage').length]).toEqual([false, 1]);
  // `finish` moved the generation past the lease's identity, so the lease has ended.
  expect(lease.markSubmitted).toThrow('绑定页面已失效');
});

test('after a submitted binding nothing is edited until the course has been read again', async () => {
  const { author, bind, now, faults, course } = await open();
  const lease = bind()!;
  lease.markSubmitted();
  // Changes the sandbox's course directly, standing in for the effect of the submitted binding.
  lessonsOf(course)[1]!.contentUrl = 'vod://bound';
  // The reload inside `finish` fails, so `bindingReloadRequired` stays set until the explicit
  // reload below succeeds.
  faults.once('GET /courses/{id}/manage', { refuse: 503 });
  await lease.finish();
  expect(isLocked(now())).toBe(true);
  await author.reload(now().generation);
  expect([isLocked(now()), lessonsOf(now().draft!)[1]?.contentUrl]).toEqual([false, 'vod://bound']);
});

test('the input of a pending save never comes back over a binding', async () => {
  const { bind, now, loseCoverSave } = await open();
  // The controller hasn't noticed the record, so the binding below can still begin.
  await loseCoverSave('before');
  const lease = bind()!;
  lease.markSubmitted();
  // The reload doesn't complete over the stored record, so the screen stays locked instead of
  // bringing back the earlier input.
  await lease.finish();
  expect(now()).toMatchObject({ bindingReloadRequired: true, message: '操作未完成，请刷新原记录后重试' });
});
