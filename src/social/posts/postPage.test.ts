/*
 * Runs the post page, the comment composer and the post actions together against the sandbox.
 * `openPage` builds them for one post and one session around a shared page, whose busy flag and
 * info line serve the composer and the actions alike. It returns only after the first read, so
 * later counts of post reads start at one. Faults are queued before the step they are meant to
 * hit, and the tests then wait for the page's snapshot to show the outcome.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { apiRequest } from '../../core/api';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { openDialog } from '../../platform/dialogs';
import { setAppState, setWindowFocus } from '../../platform/appLifecycle.node';
import { createCommentComposer } from '../comments/createCommentComposer';
import { readPostComment } from '../comments/postComment';
import { createPostActions } from './createPostActions';
import { createPostPage } from './createPostPage';
import { readPostDetail } from './postDetail';

async function openPage() {
  const sandbox = connectSandbox();
  const { world, signIn } = sandbox;
  const post = world.posts.titled('旧书店要关了');
  const comments = world.posts.commentsOf(post.id);
  const ports = { token: await signIn(), postId: post.id, request: apiRequest };
  const expired = vi.fn();
  const refreshComments = vi.fn();
  const page = createPostPage({
    ...ports,
    onSessionExpired: expired,
    // No like or save takes part, so a read has nobody to pass its reply on to.
    interactions: () => [],
  });
  const composer = createCommentComposer({
    ...ports,
    page,
    userId: () => world.accounts.lin.id,
    refreshComments,
    onReplied() {},
  });
  // The right is simply granted, as the rule behind it has its own test.
  const actions = createPostActions({ ...ports, page, canManage: () => true });
  const close = page.open();
  // Runs after a failed test too, so that the page's listeners for app state and focus don't
  // outlive it.
  onTestFinished(close);
  // Waits for both flags, because a post can be verified while an action is still running.
  const settled = () =>
    vi.waitFor(() => expect(page.getSnapshot()).toMatchObject({ busy: false, isVerified: true }));
  await settled();
  // Makes the post's first comment the target and passes on the composer's answer, which a test
  // below expects to be false while the text is locked.
  const answer = () => composer.answer(readPostComment({ ...comments[0], author: { nickname: '陈知远' } })!);
  const sent = (route: string) => sandbox.sent(route).length;
  return {
    ...sandbox,
    post,
    comments,
    page,
    composer,
    actions,
    expired,
    refreshComments,
    close,
    settled,
    answer,
    sent,
  };
}

const author = { id: 'chen', nickname: '陈知远' };
const sample = {
  id: 'post',
  communityId: 'c',
  title: '旧书店',
  body: '开了三十一年。',
  featured: true,
  author,
  likedByMe: true,
  likeCount: 3,
  savedByMe: false,
  attachments: [{ id: 'a', publicUrl: 'https://cdn.example/a.png' }],
};
// A matching id and an author with a filled id and a nickname are what `readPostBasics` insists
// on. A flag that isn't exactly true reads as false.
testReader('a post', (answer) => readPostDetail(answer, 'post'), sample, { id: 'post', author });

test('of the files of a post, only pictures are drawn', () => {
  // Its `kind` of 'file' gets it filtered out, while the sample's attachment has no `kind` and
  // stays.
  const document = { id: 'b', kind: 'file', publicUrl: 'https://cdn.example/b.pdf' };
  const { attachments } = sample;
  const post = readPostDetail({ ...sample, attachments: [document, ...attachments] }, 'post');
  expect(post.pictures).toEqual(attachments);
});

const read = 'GET /posts/{id}';
const check = 'GET /posts/{id}/comments';
const send = 'POST /posts/{id}/comments';
const UNKNOWN = '评论发送结果尚未确认，请先刷新评论核对；不会自动重发。';
const GONE = '原评论已删除或暂不可回复，文字已保留，请选择其他评论或作为新评论发送。';

/**
 * What the composer still holds after a send. The test looks for the words 'target' and 'locked'
 * in it, so 'text, locked' means a kept text without a target that can't be sent for now.
 */
type Left = '' | 'text' | 'text and target' | 'text, locked' | 'text and target, locked';

// The text is locked where the comment may have been stored all the same: a lost answer, a 503, or
// a reply with another body. A 400, 403 or 404 leaves it unlocked. In the last two rows the lookup
// of the target already fails, so nothing is posted.
test.each<['评论' | '回复', [route: string, fault: Fault] | null, info: string, sent: number, left: Left]>([
  ['评论', null, '评论已发送。', 1, ''],
  ['回复', null, '回复已发送。', 1, ''],
  ['评论', [read, { refuse: 404 }], '评论已发送，但列表更新失败，请刷新后查看。', 1, ''],
  ['评论', [send, { lost: 'after' }], UNKNOWN, 1, 'text, locked'],
  ['评论', [send, { refuse: 503 }], UNKNOWN, 1, 'text, locked'],
  ['回复', [send, { change: 'body', to: '' }], UNKNOWN, 1, 'text and target, locked'],
  ['评论', [send, { refuse: 400 }], '信息未能提交，请检查填写内容后再试', 1, 'text'],
  ['评论', [send, { refuse: 403 }], '当前暂时无法评论，请确认社群权限或联系管理员。', 1, 'text'],
  ['回复', [send, { refuse: 404 }], GONE, 1, 'text'],
  ['回复', [check, { answer: '[]' }], GONE, 0, 'text'],
  ['回复', [check, { answer: '{}' }], '评论信息暂时无法核对，请刷新后重试。', 0, 'text and target'],
])('%s with %j: %s', async (kind, fault, info, times, left) => {
  const { composer, page, answer, faults, sent, comments } = await openPage();
  if (kind === '回复') answer();
  // The spaces stay in a draft that is kept, but the stored comment comes without them.
  composer.write(' 我去。 ');
  if (fault) faults.once(...fault);
  composer.send();
  // A second press right after the first mustn't lead to a second POST, whatever the fault.
  composer.send();
  await vi.waitFor(() => expect(page.getSnapshot()).toMatchObject({ info, busy: false }));
  expect(sent(send)).toBe(times);
  const { draft, locked, target } = composer.getSnapshot();
  // For an empty `left` the `&&` yields '', which is the draft expected after a success.
  expect([draft, target !== null, locked]).toEqual([
    left && ' 我去。 ',
    left.includes('target'),
    left.includes('locked'),
  ]);
  if (!left) expect(comments.at(-1)).toMatchObject({ body: '我去。' });
});

test('a text of unknown fate is sent again only by a member who has looked', async () => {
  const { composer, page, answer, faults, sent, refreshComments, settled } = await openPage();
  composer.write('我去。');
  // This text never arrives, yet the message is the one for a lost answer, since the sender can't
  // tell the two apart.
  faults.once(send, { lost: 'before' });
  composer.send();
  await vi.waitFor(() => expect(page.getSnapshot().info).toBe(UNKNOWN));
  await settled();
  composer.review();
  await settled();
  // The review has refreshed the comments once and read the post a second time, after the read in
  // `openPage`.
  expect([refreshComments.mock.calls.length, sent(read)]).toEqual([1, 2]);
  composer.send();
  // Until `unlock`, neither sending nor choosing a target has an effect, and the one POST counted
  // is the lost one.
  expect([answer(), composer.getSnapshot().locked, sent(send)]).toEqual([false, true, 1]);

  composer.unlock();
  expect(page.getSnapshot().info).toBe('请确认文字与回复对象后再发送；上次发送结果以评论列表为准。');
  composer.send();
  await vi.waitFor(() => expect(page.getSnapshot().info).toBe('评论已发送。'));
  expect(sent(send)).toBe(2);
});

// In the first row the text changes before the POST, which is then held back. In the second the
// old text has already gone out, and only the new one remains as a draft.
test.each([
  ['while its target is looked up', check, '文字或回复对象已更新，请确认后重新发送。', 0],
  ['while it is sent', send, '回复已发送；您继续输入的新文字尚未发送。', 1],
])('a text that changes %s stays', async (_, route, info, times) => {
  const { composer, page, answer, faults, sent } = await openPage();
  answer();
  composer.write('我去');
  // The request hangs until the returned function is called, which leaves time to change the text.
  const reply = faults.hold(route);
  composer.send();
  await vi.waitFor(() => expect(sent(route)).toBe(1));
  composer.write('我去，带手套');
  reply();
  await vi.waitFor(() => expect(page.getSnapshot().info).toBe(info));
  expect([composer.getSnapshot().draft, sent(send)]).toEqual(['我去，带手套', times]);
});

test('who leaves the app finds the post read again, and nothing sent meanwhile', async () => {
  const { composer, page, answer, faults, sent, refreshComments, settled } = await openPage();
  answer();
  composer.write('我去。');
  // Never released here: the lookup ends because the app goes to the background.
  faults.hold(check);
  composer.send();
  await vi.waitFor(() => expect(sent(check)).toBe(1));
  setAppState('background');
  expect(page.getSnapshot().isVerified).toBe(false);
  await vi.waitFor(() => expect(page.getSnapshot().info).toBe('已取消加载，可重新打开页面查看'));
  setWindowFocus(false);
  // The app is active again but its window has no focus, so `load` returns without a request and
  // the count stays at one until the focus comes back.
  setAppState('active');
  expect(sent(read)).toBe(1);
  setWindowFocus(true);
  await settled();
  // The interrupted reply isn't taken up again: the post has been read twice, and no comment was
  // sent.
  expect([sent(read), sent(send), refreshComments.mock.calls.length]).toEqual([2, 0, 0]);
});

test('another post than the one asked for is none, and an ended session is reported once', async () => {
  const { page, faults, expired, close, post } = await openPage();
  expect(page.getSnapshot().post?.title).toBe(post.title);
  // The reader refuses the foreign id with an error that has no status, so it isn't taken for an
  // expired session.
  faults.once(read, { change: 'id', to: 'another' });
  await expect(page.load()).rejects.toThrow();
  expect(page.getSnapshot()).toMatchObject({ post: null, loadError: '内容暂时无法加载，请刷新后重试。' });
  faults.once(read, { refuse: 401 });
  await expect(page.load()).rejects.toThrow();
  expect(expired).toHaveBeenCalledTimes(1);

  faults.once(read, { refuse: 401 });
  const late = page.load();
  // Closing aborts the read, so `load` resolves instead of refusing, and its 401 goes unreported.
  close();
  await late;
  expect(expired).toHaveBeenCalledTimes(1);
});

test('a member reports a post, a manager features it, and a question answered too late does nothing', async () => {
  const { world, actions, page, post, sent, close } = await openPage();
  const reported = actions.report(' 广告 ');
  // Nothing is awaited before the dialog opens, so its button can be pressed right after the call.
  pressDialogButton('提交举报');
  expect(await reported).toBe(true);
  expect(world.reports.filter(({ reason }) => reason === 'other')).toMatchObject([
    { targetId: post.id, reason: 'other', detail: ' 广告 ' },
  ]);
  expect(page.getSnapshot().info).toBe('举报已提交，平台会及时处理');

  const featured = actions.toggleFeatured();
  expect(openDialog()).toMatchObject({ title: '设为精华', message: '确认修改当前社群的内容展示状态？' });
  pressDialogButton('确认');
  await featured;
  expect(page.getSnapshot()).toMatchObject({ info: '已设为精华', post: { featured: true } });

  const blocked = actions.blockAuthor();
  expect(openDialog()?.message).toBe('屏蔽 温爷爷 后，双方帖子和评论将互相隐藏。');
  // The page closes while the question is still open. The yes arrives, but `page.run` refuses on a
  // closed page, so not even the block list is read.
  close();
  pressDialogButton('确认屏蔽');
  expect([await blocked, sent('GET /me/blocked-users')]).toEqual([false, 0]);
});
