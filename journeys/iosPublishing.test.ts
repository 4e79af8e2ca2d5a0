/*
 * Publishes posts, activities, courses and a notice, and moves short forms into the full editors.
 * The tests share one phone and one sign-in, and the last wipes the phone before it starts. What
 * the app claims is compared with the world: how many courses a title has, or that a form merely
 * carried over created nothing.
 */
import { beforeAll, expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, tab, text } = phone;
const { faults, world } = phone.sandbox;

/**
 * Fills in the three course fields that the publishing page and the quick form have in common. The
 * caller decides what happens to them.
 */
async function writeCourse(title: string): Promise<void> {
  await field('课堂主题').fill(title);
  await field('课堂介绍与首节图文内容').fill('先读出声。');
  await field('第一节标题').fill('一首绝句');
}

// Signs in for the whole file, so the tests below can begin with a restart.
beforeAll(() => phone.signIn());

test('a creator publishes a post, an activity and a course, and edits the post', async () => {
  await phone.restart('#ios/publish');
  await field('分享观点').fill('书架终于理好了。');
  // The pictures must be lined up before the press that opens the picker.
  phone.willPick([samplePicture('书架.png'), samplePicture('窗台.png')]);
  await button('选择图片（0/9）').click();
  // The count is part of the button's name. Waiting for 2 keeps the post from going out before
  // both pictures are attached.
  await button('选择图片（2/9）').waitFor();
  await button('发布图文').click();
  await text('图文已发布到当前社群，无需平台审核').waitFor();
  const post = world.posts.all.find(({ body }) => body === '书架终于理好了。')!;
  expect(post.attachments).toHaveLength(2);

  await tab('活动').click();
  await field('活动主题').fill('冬夜围炉');
  await field('活动介绍与参与价值').fill('带一本书来。');
  await button('发布活动').click();
  await text('活动已发布到当前社群').waitFor();
  await tab('课堂').click();
  await writeCourse('读诗的第一步');
  await button('发布课堂').click();
  await text('课堂概览和首节图文课已发布').waitFor();

  await phone.restart(`#ios/postEdit/${post.id}`);
  await field('内容标题').fill('理书架');
  await button('保存修改').click();
  await text('内容已保存').waitFor();
  expect(post.title).toBe('理书架');
});

test('an owner sends a notice', async () => {
  await phone.restart('#ios/bench/notice');
  await field('通知标题').fill('周六停一次');
  await field('通知内容').fill('场地维修，下周照常。');
  await phone.page.getByTestId('ios-notice-confirm').click();
  await button('发送通知').click();
  await text(/^通知已发送给 \d+ 位/).waitFor();
});

test('a quick course whose reply is lost is found again, and exists once', async () => {
  await phone.restart('#ios-open/bench/quickForm');
  await writeCourse('读诗的第二步');
  faults.once('POST /communities/{id}/courses', { lost: 'after' });
  await button('publish').click();
  await button('确认').click();
  await text(/^这次提交结果尚待核对/).waitFor();
  await phone.restart('#ios-open/bench/quickForm');
  await button('查询原发布记录').click();
  await text('已查到这次发布记录，没有再次提交').waitFor();
  // The query found the course that the lost request had created. Submitting again would have left
  // two.
  expect(world.courses.all.filter(({ title }) => title === '读诗的第二步')).toHaveLength(1);
});

test('a quick form goes into the full editor, and nothing is created', async () => {
  await phone.restart('#ios/bench/quickForm/activity');
  await field('活动主题').fill('春天去看花');
  await button('保存草稿').click();
  await text('草稿已保存在本机，尚未提交或发布').waitFor();
  await button('进入完整活动设置').click();
  await button('保留并进入').click();
  const form = phone.page.getByRole('dialog', { name: '完整表单' });
  // The dialog can be on show before the title has been carried over, so the value is polled and
  // not read once.
  await expect.poll(() => form.getByRole('textbox').first().inputValue()).toBe('春天去看花');
  expect(world.activities.all.map(({ title }) => title)).not.toContain('春天去看花');
});

test('back asks before typing is lost, and a created course goes on in the structure editor', async () => {
  const TITLE = '读诗的第三步';
  const form = () => phone.page.getByRole('dialog', { name: '完整表单' });
  // Drops what the earlier tests left on the phone, the quick form's drafts included. The sign-in
  // has to be done again after it.
  await phone.wipe({});
  await phone.signIn();
  await phone.restart('#ios-open/bench/quickForm');
  await writeCourse(TITLE);
  await button('进入完整课程设置').click();
  await button('保留并进入').click();
  await field('新课程介绍').fill('还没想好。');
  await phone.back();
  await text('返回原简表？').waitFor();
  await button('继续编辑').click();
  // Choosing to stay must leave the typed text as it was.
  expect(await field('新课程介绍').inputValue()).toBe('还没想好。');
  await phone.back();
  await button('返回简表').click();
  // Waits for the dialog to leave the page, so that the next press lands on the short form beneath
  // it.
  await form().waitFor({ state: 'detached' });

  await button('继续完整课程设置').click();
  await button('保存多章节草稿').click();
  await button('确认保存草稿').click();
  await text('共 1 章 · 1 个课时').waitFor();
  await phone.back();
  await form().waitFor({ state: 'detached' });
  // The form remembers that its course exists. It offers to continue that one, where a fresh
  // editor could create it a second time.
  await button('继续完整课程设置').click();
  await button('继续编辑已创建课程').waitFor();
  // One course, still a draft. Its description is the one from the short form, because the text
  // typed in the full editor was given up on the way back.
  expect(world.courses.all.filter(({ title }) => title === TITLE)).toMatchObject([
    { status: 'draft', description: '先读出声。' },
  ]);
});
