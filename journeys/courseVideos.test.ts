import { expect, test } from 'vitest';

import { sunrise } from '../sandbox/video/sunrise';
import { lessonsOf } from '../src/courses/authoring/managedCourse';
import { startPhone } from './phone';

const phone = startPhone();
const { button, heading, scrollTo, text } = phone;
const { faults, sent, world } = phone.sandbox;
const course = world.courses.titled('自己动手修旧书');
const TAKES = [
  { name: '工具.mp4', content: sunrise().read() },
  { name: '补纸.mp4', content: '第二段录像' },
];
const REGISTER = 'POST /communities/{id}/video-batches';
const OPEN = 'POST /communities/{id}/video-batches/{batchId}/items/{itemId}/upload';
const INSPECT = 'GET /communities/{id}/video-batches/{batchId}';

async function openCourseAt(entry: string): Promise<void> {
  await phone.restart(`#courseManageDetail/${course.id}`);
  await scrollTo(button(entry));
  await button(entry).click();
}

const row = (index: number) => phone.page.getByTestId('video-batch-row').nth(index);
const pressIn = (index: number, name: string) => row(index).getByRole('button', { name }).click();

function send(index: number): Promise<void> {
  phone.willPick([TAKES[index]!]);
  return pressIn(index, '选择原视频上传');
}

test('an author registers a batch, though the reply is lost and the app is killed', async () => {
  await phone.signIn();
  await openCourseAt('批量选择视频并分配课时');
  phone.willPick(TAKES);
  await button('添加视频文件').click();
  await button('文件1：请选择目标课时').click();
  await button('分配到：认一认工具').click();
  await button('文件2：请选择目标课时').click();
  await phone.screenshot('videos-targets');
  await button('分配到：补一页撕破的纸').click();
  await phone.screenshot('videos-selection');
  await button('核对所选课时').click();
  faults.once(REGISTER, { lost: 'after' });
  await button('确认登记此批次').click();
  await text(/未取得可靠回执，只能用原请求继续核对/).waitFor();

  await openCourseAt('批量选择视频并分配课时');
  await button('用原请求核对批次').click();
  await heading('批量分配视频').waitFor({ state: 'hidden' });
  expect(sent(REGISTER)[1]).toMatchObject({ key: sent(REGISTER)[0]!.key });
  expect(world.videoLibrary.batches.filter(({ items }) => items.length === 2)).toHaveLength(1);
});

test('she sends the videos, is interrupted, and resumes', async () => {
  await button('批量选择视频并分配课时').click();
  await send(0);
  await row(0).getByText('文件已接收，平台正在处理').waitFor();

  // The app is killed after the second upload was opened, and before its first byte.
  const opened = faults.hold(OPEN);
  await send(1);
  await expect.poll(() => sent(OPEN)).toHaveLength(2);
  const inspections = sent(INSPECT).length;
  faults.hold(INSPECT);
  opened();
  await expect.poll(() => sent(INSPECT)).toHaveLength(inspections + 1);
  await openCourseAt('批量选择视频并分配课时');
  await pressIn(1, '查询原视频任务');
  await text('原任务尚未传输，可选择原视频继续').waitFor();
  await send(1);
  await row(1).getByText('文件已接收，平台正在处理').waitFor();

  world.later.decide('video processing');
  await pressIn(0, '刷新视频处理状态');
  await text('平台已确认视频处理完成').waitFor();
  await phone.screenshot('videos-sent');
  expect([sent(OPEN).length, sent('PUT').length]).toEqual([2, 2]);
  await button('返回课程编辑').first().click();
});

test('she binds the first to another lesson', async () => {
  await button('选择素材库视频：换一张封面').click();
  await button('从素材库选择视频').click();
  await text(/^工具\.mp4 · .+ · 0分7秒 · 已就绪$/).waitFor();
  await button('核对并选择：工具').click();
  await button('核对课时当前绑定').click();
  faults.once('POST /communities/{id}/video-assets/{assetId}/bind', { lost: 'after' });
  await button('确认绑定到当前课时').click();
  await button('核对本次绑定状态').click();
  await heading('更换课时视频').waitFor({ state: 'hidden' });
  const lessons = lessonsOf(course);
  expect(lessons[3]).toMatchObject({ contentUrl: lessons[0]!.contentUrl, durationSeconds: 7 });

  await button('视频任务中心').click();
  await text('视频就绪 2/2').waitFor();
});
