import { expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const CREATE = 'POST /communities/{id}/activities';

/** A click doesn't wait for a button that is only marked as disabled. */
const enabled = (name: string) => button(name).and(phone.page.locator(':not([aria-disabled=true])'));
const press = (name: string) => enabled(name).click();
const field = (label: string) => phone.page.getByLabel(label, { exact: true });

async function choose(entry: string): Promise<void> {
  await enabled('保存草稿').waitFor();
  await press('更多草稿操作');
  await press(entry);
}

test('an organiser keeps an edit over a restart and publishes it, then creates an activity whose reply is lost', async () => {
  const activity = world.activities.titled('春天的诗歌朗读会');
  activity.createdAt = world.timestamp();
  async function edit(): Promise<void> {
    await phone.restart('#ios/bench/activities');
    await press('编辑 春天的诗歌朗读会');
  }
  await phone.signIn();
  await edit();
  await field('活动名称').fill('河边的诗歌朗读会');
  phone.willPick([samplePicture('海报.png', 321)]);
  await press('从相册上传活动海报');
  await expect
    .poll(() => field('海报图片链接').inputValue(), { timeout: 20_000 })
    .toMatch(/\/content\/.+\.png$/);
  await press('保存草稿');
  await text('编辑草稿已保留在本机，未保存到服务器或发布').waitFor();

  await edit();
  await choose('恢复已保存草稿');
  await press('确认');
  await text('已恢复本机编辑草稿，尚未保存到服务器或发布').waitFor();
  await press('发布活动');
  await text('已核对活动发布状态，请返回经营页查看；未发起收款').waitFor();
  expect(activity).toMatchObject({ title: '河边的诗歌朗读会', status: 'published' });
  expect(activity.coverUrl).toMatch(/\/content\/.+\.png$/);

  async function create(): Promise<void> {
    await phone.restart('#ios-open/bench/activities');
    await press('创建完整活动');
  }
  await create();
  await field('活动名称').fill('夜读小组');
  await field('活动介绍').fill('每人带一本没读完的书。');
  faults.once(CREATE, { lost: 'after' });
  await choose('保存活动草稿');
  await text('原活动创建结果尚未确认，草稿已保留；请查询原记录，不要重复创建').waitFor();
  await create();
  await press('查询原活动创建记录');
  await text('已确认原活动：草稿，尚未发布；没有再次创建或自动发布').waitFor();
  expect(sent(CREATE)).toHaveLength(1);
});
