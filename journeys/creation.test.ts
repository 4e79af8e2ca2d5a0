import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { openPublishing, publish, startNextCreation } = commonSteps(phone);
const { button, field, text } = phone;

test('a creator starts an activity once, though its reply is lost and the app killed, and then a course', async () => {
  const { world, faults, sent } = phone.sandbox;
  await phone.signIn();

  await openPublishing('活动');
  await field('活动主题').fill('江边读诗');
  await field('活动介绍与参与价值').fill('带一首喜欢的诗来。');
  await field('城市、地址与会场').fill('滨江公园');
  faults.once('POST /communities/{id}/activities', { lost: 'after' });
  await publish();
  await text('原创建记录已保留，请先查询结果，不要重新创建。').waitFor();

  await phone.restart();
  await openPublishing('活动');
  await button('查询原创建结果').click();
  await text('原活动状态：已发布').waitFor();
  await phone.screenshot('creation-recovered');
  await startNextCreation();
  expect(world.activities.all.filter(({ title }) => title === '江边读诗')).toHaveLength(1);
  expect(sent('POST /communities/{id}/activities')).toHaveLength(1);

  await openPublishing('课程');
  await field('课程主题').fill('给孩子读唐诗');
  await field('课程介绍').fill('每次只读一首。');
  await button('保存概览并编辑课件').click();
  await button('确认提交').click();
  await text('原课程状态：草稿').waitFor();
  expect(world.courses.titled('给孩子读唐诗').status).toBe('draft');
  await phone.screenshot('creation-course-saved');
  await button('打开原内容').click();
  await button('放弃并离开').click();
  await text('课程内容管理').waitFor();
});
