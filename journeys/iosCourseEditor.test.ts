/*
 * Takes one course from its creation to its reader. The author's test creates it, adds a cover,
 * runs into a conflicting change and publishes it, with lost replies at creation and at
 * publishing. The learner's test finds that same course by `TITLE` in the shared world, so it
 * needs the author's test to have run first.
 */
import { expect, test } from 'vitest';

import { touchCourse } from '../sandbox/world/courses';
import { lessonsOf } from '../src/courses/authoring/managedCourse';
import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;
const { faults, sent, world } = phone.sandbox;
const TITLE = '给孩子读唐诗';
const SAVED = '课程资料、章节与课件关联已保存';

/**
 * Picks an entry of the draft menu and then answers its confirmation, whose button has a different
 * name for each entry.
 */
async function choose(entry: string, yes: string): Promise<void> {
  await button('更多草稿操作').click();
  await button(entry).click();
  await button(yes).click();
}

test('an author creates a course though the reply is lost, meets a conflict and publishes it', async () => {
  await phone.signIn();
  await phone.restart('#ios-open/bench/courseCreator');
  await field('新课程名称').fill(TITLE);
  await field('新课程介绍').fill('每次只读一首。');
  await button('添加章节').click();
  await field('图文课时正文').fill('床前明月光，疑是地上霜。');
  faults.once('POST /communities/{id}/courses', { lost: 'after' });
  await button('保存多章节草稿').click();
  await button('确认保存草稿').click();
  await text(/^创建结果尚未确认/).waitFor();
  await phone.restart('#ios-open/bench/courseCreator');
  await button('查询原课程创建记录').click();
  await text('共 1 章 · 1 个课时').waitFor();
  // The reply was lost after the server had created the course, so a repeated creation would show
  // up here as a second course with this title.
  expect(world.courses.all.filter(({ title }) => title === TITLE)).toHaveLength(1);
  const course = world.courses.titled(TITLE);

  await phone.restart(`#ios/bench/courseEditor/${course.id}`);
  phone.willPick([samplePicture('明月.png')]);
  await button('选择课程封面').click();
  await text(/^处理已完成，请保存课程/).waitFor();
  await button('保存课程草稿').click();
  await text(SAVED).waitFor();

  await field('课程分类').fill('亲子阅读');
  course.description = '每次只读一首，读两遍。';
  // The description changes in the world while the editor is still open on the earlier course, so
  // the next save meets a conflict and is not carried out.
  touchCourse(course, world);
  await button('保存课程草稿').click();
  await text(/^本次未保存/).waitFor();
  await button('重新加载课程资料').click();
  await button('放弃修改').click();
  await text('发现本机编辑草稿，请选择恢复或丢弃后继续').waitFor();
  // Reloading keeps the unsaved category as a draft on the phone. The editor goes on only after
  // that draft is restored or dropped.
  await choose('删除本机草稿', '确认');
  await text(/^本机课程草稿已删除/).waitFor();

  faults.once('PATCH /courses/{id}', { lost: 'after' });
  await choose('发布课程到当前社群', '确认保存');
  await text(/请先重新读取确认保存状态$/).waitFor();
  await button('查询原课程修改').click();
  await text('已核对原课程修改，保存已完成').waitFor();
  // The cover and the publishing make two. The save that met the conflict sends no PATCH, and
  // looking up the lost one must not send another.
  expect(sent('PATCH /courses/{id}')).toHaveLength(2);
  expect(lessonsOf(course).map(({ published }) => published)).toEqual([true]);
});

test('a learner on Android finds it, claims it and reads its lesson', async () => {
  const { chen } = world.accounts;
  const { id } = world.courses.titled(TITLE);
  await phone.signIn(chen);
  await phone.restart('#courses');
  await text(TITLE).click();
  await phone.seeCourse(TITLE);
  await text('每次只读一首，读两遍。').first().waitFor();
  await button('免费领取课程').click();
  await expect.poll(() => world.learning.entitlementOf(chen.id, id)).not.toBeNull();
  await phone.openLink(`courses/${id}`);
  await button(/新图文课时/).click();
  await text('床前明月光，疑是地上霜。').waitFor();
});
