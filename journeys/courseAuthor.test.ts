import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';

import { lessonsOf } from '../src/courses/authoring/managedCourse';
import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, heading, scrollTo, tab, text } = phone;
const { faults, sent, world } = phone.sandbox;
const TITLE = '给孩子读唐诗';
const course = () => world.courses.titled(TITLE);

/** The page is long and draws only what is near, so each thing is looked for from the top. */
async function reach(target: Locator): Promise<Locator> {
  await phone.rest();
  if (!(await target.isVisible())) {
    await phone.page
      .getByTestId('virtualized-screen')
      .last()
      .evaluate((page) => (page.scrollTop = 0));
    await scrollTo(target);
  }
  return target;
}

const tap = async (name: string) => (await reach(button(name))).click();

async function upload(target: string, kind: string, file: Parameters<typeof phone.willPick>[0]) {
  await tap(target);
  phone.willPick(file);
  await button(`选择${kind}并上传`).click();
  if (kind === '视频') {
    await text('视频正在处理，请稍后查询；不需要重新上传。').waitFor();
    world.later.decide('video processing');
    await button('查询原上传任务').click();
  }
  await text(/^(课件已就绪|封面已通过安全检查)/).waitFor();
  await button('保存课件到草稿').click();
  await button('保存课件到草稿').waitFor({ state: 'hidden' });
}

test('an author creates a course with lessons of every kind, though the reply of its save is lost', async () => {
  await phone.signIn();
  await tab('发布').click();
  await tab('课程').last().click();
  await field('课程主题').fill(TITLE);
  await field('课程介绍').fill('每次只读一首。');
  await button('保存概览并编辑课件').click();
  await button('确认提交').click();
  await button('打开原内容').click();
  await button('放弃并离开').click();
  await button('查看学员名单').waitFor();

  await tap('添加章节');
  await (await reach(field('第1章第1节正文'))).fill('床前明月光，疑是地上霜。');
  for (const kind of ['视频', '音频', '文件']) await tap(`第1章添加${kind}课时`);
  await tap('上移第1章第4节');
  await (await reach(phone.page.getByLabel('第1章第1节类型：音频'))).click();
  await button('保留原类型').click();
  faults.once('PATCH /courses/{id}', { lost: 'after' });
  await tap('保存课程草稿');
  await text('保存结果尚未确认，输入已保留；请核对上次保存，不要重复提交').last().waitFor();
  await phone.screenshot('course-author-pending');
  await button('核对上次保存').click();
  await text('当前价格：0.00 元 · 4 节').waitFor();
  expect(lessonsOf(course()).map(({ type }) => type)).toEqual(['article', 'video', 'file', 'audio']);
  expect(sent('PATCH /courses/{id}')).toHaveLength(1);
});

test('the author uploads its files and publishes it once, though the reply is lost and the app killed', async () => {
  await upload('更换课程封面', '封面', [samplePicture()]);
  await upload('更换课件：新音频课时', '音频', [{ name: '朗读.mp3', content: 'ID3 朗读' }]);
  await upload('更换课件：新文件课时', '文件', [{ name: '诗单.pdf', content: '%PDF-1.4' }]);
  await upload('更换课件：新视频课时', '视频', [{ name: '月光.mp4', content: 'ftyp 月光' }]);

  faults.once('POST /courses/{id}/review/submit', { lost: 'after' });
  await button('发布免费课程').click();
  await button('确认发布').click();
  await text('上次发布结果尚未确认。请查询原课程，不要重复发布。').waitFor();
  await phone.restart(`#courseManageDetail/${course().id}`);
  await text('课程已发布到社群；这不代表任何付款或交付结算。').waitFor();
  expect(await (await reach(button('移除第1章'))).isDisabled()).toBe(true);
  expect(sent('POST /courses/{id}/review/submit')).toHaveLength(1);
  expect(course().coverUrl).toMatch(/^https:/);
});

test('another member claims it', async () => {
  const { chen } = world.accounts;
  await phone.signIn(chen);
  await phone.openLink(`courses/${course().id}`);
  await heading(TITLE).waitFor();
  await button('免费领取课程').click();
  await expect.poll(() => world.learning.entitlementOf(chen.id, course().id)).not.toBeNull();
});

test('the author finds that member in the roster, and is asked before a typed reason is lost', async () => {
  await phone.signIn();
  await tab('我的').click();
  for (const step of ['社群管理', '课程经营']) await button(step).click();
  // The record of the creation is still on the phone, and shows first.
  await button('核对上次创建').waitFor();
  for (const step of ['返回课程列表', `管理课程 ${TITLE}`, '查看学员名单']) await button(step).click();
  await text('第 1 / 1 页 · 当前 1 人 · 共 1 人').waitFor();
  await button('返回课程管理').click();

  await tap('读取学员与学习统计');
  await button('限制 陈知远 学习').waitFor();
  await field('限制原因（2至500字，会写入审计）').fill('转发课件');
  await tab('广场').click();
  await button('放弃并离开').waitFor();
});
