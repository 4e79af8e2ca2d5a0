import { expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;
const PUBLISH = 'POST /activities/{id}/review/submit';

async function confirm(action: string) {
  await button(action).click();
  await button('确认').click();
}

test('an organiser gives a draft a poster, publishes it though the reply is lost, unlists and relists', async () => {
  const { world, faults, sent } = phone.sandbox;
  const activity = world.activities.titled('春天的诗歌朗读会');
  await phone.signIn();
  await phone.restart(`#manageActivities/${activity.communityId}`);
  await field('筛选已载入活动名称').fill(activity.title);
  await button(`管理活动 ${activity.title}`).click();

  await button('编辑活动草稿').click();
  await phone.page.getByLabel('活动名称', { exact: true }).fill('河边的诗歌朗读会');
  phone.willPick([samplePicture('海报.png', 321)]);
  await button('更换海报').click();
  await text('海报已上传，保存或发布后生效').waitFor();
  const poster = phone.page.getByAltText('活动海报预览');
  await expect.poll(() => poster.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(321);
  await phone.back();
  await button('继续编辑').click();
  await phone.setAppState('background');
  await phone.setAppState('active');
  await confirm('保存活动草稿');
  await text('草稿已保存并核对，尚未发布。').waitFor();

  faults.once(PUBLISH, { lost: 'after' });
  await confirm('发布已核对草稿');
  await text('当前资料与上次操作一致，但未取得原操作回执；没有再次提交。').waitFor();
  expect(sent(PUBLISH)).toHaveLength(1);
  await button('关闭活动编辑').click();
  await phone.heading('河边的诗歌朗读会').waitFor();
  await text('已发布 · 线下').waitFor();
  expect(activity.coverUrl).toMatch(/\/content\/.+\.png$/);

  await button('活动上下架').click();
  await confirm('下架活动');
  await text('公开展示：已下架').waitFor();
  await confirm('重新上架活动');
  await text('公开展示：已上架').waitFor();
  expect(world.activityChanges.map(({ type }) => type)).toEqual(['relisted', 'unlisted']);
});
