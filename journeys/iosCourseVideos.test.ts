/*
 * Prepares a video in the editor's material panel and ties it to two lessons. The first gets it
 * through a batch whose registration loses its reply, the second by picking the finished video
 * from the library. `openPanel` restarts the app each time, so whatever continues afterwards comes
 * from what was kept.
 */
import { expect, test } from 'vitest';

import { sunrise } from '../sandbox/video/sunrise';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { faults, sent, world } = phone.sandbox;
const course = world.courses.titled('自己动手修旧书');
/**
 * Both lessons belong to the last chapter. The batch fills the first, and the library fills the
 * second.
 */
const [pressing, slipcase] = course.chapters.at(-1)!.lessons;
const REGISTER = 'POST /communities/{id}/video-batches';
const BIND = 'POST /communities/{id}/video-assets/{assetId}/bind';

async function openPanel(): Promise<void> {
  await phone.restart(`#ios-open/bench/courseEditor/${course.id}`);
  await button('素材库与批量视频准备').click();
}

/** The editor reads the course again after each of these, and the panel takes no press until that is over. */
async function pressAndSee(name: string, outcome: RegExp): Promise<void> {
  await button(name).click();
  await text(outcome).waitFor();
  // A trial click waits until the button could be pressed but doesn't press it. The panel
  // therefore stays open, and the outcome is checked again after the editor's reading is over.
  await button('收起素材准备').click({ trial: true });
  await text(outcome).waitFor();
}

test('with the switches on, a batch is registered though its reply is lost, sent, and its video bound again', async () => {
  await phone.signIn();
  await openPanel();
  phone.willPick([{ name: '压书.mp4', content: sunrise().read() }]);
  await button('选择多个本机视频').click();
  await button('选择目标课时 1').click();
  await text('收尾 · 1. 压平晾干').click();
  await button('检查视频与课时').click();
  faults.once(REGISTER, { lost: 'after' });
  await pressAndSee('确认创建上传任务（暂不上传）', /^这批视频的状态还未确认/);

  await openPanel();
  await pressAndSee('继续创建这批上传任务', /^上传任务状态已更新/);
  // The repeated registration has to carry the same body as the lost one, so that it continues
  // that batch instead of describing a new one.
  expect(sent(REGISTER)[1]!.body).toEqual(sent(REGISTER)[0]!.body);
  await pressAndSee('开始或继续上传', /^本次上传操作已结束/);
  // The video service hasn't noticed the file when it's asked for the first time.
  for (let looks = 0; looks < 2; looks++) await pressAndSee('刷新视频处理状态', /^视频处理状态已更新/);
  world.later.decide('video processing');
  const videos = world.videoLibrary.videos.filter(({ fileName }) => fileName === '压书.mp4');
  expect(videos).toMatchObject([{ status: 'ready' }]);
  // The file went up once, and the lesson got its address with no bind request from the panel.
  expect([sent('PUT').length, pressing!.contentUrl]).toEqual([1, `vod://${videos[0]!.videoId}`]);

  await openPanel();
  await button('查看社群素材库').click();
  await text('压书 · 压书.mp4').waitFor();
  await button('选为待引用素材').first().click();
  await button('选择目标视频课时').click();
  await button('收尾 · 做一个函套').click();
  await button('核对目标与素材').click();
  await pressAndSee('确认关联素材', /^已核对：原目标课时当前关联所选素材/);
  // The one bind request is the second lesson's. Both lessons now point to the same video.
  expect([sent(BIND).length, slipcase!.contentUrl]).toEqual([1, pressing!.contentUrl]);
});
