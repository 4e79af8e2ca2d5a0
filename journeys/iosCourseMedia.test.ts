/*
 * Uploads a cover, a sound file and a PDF into one course, saves after each and then opens the
 * previews. `upload` hands the phone a file, and `save` waits for its processing and for the
 * stored course to refer to it. The reply to the audio's completion is lost, so the editor is
 * restarted and has to find the earlier upload task.
 */
import { expect, test } from 'vitest';

import { pdfOf } from '../sandbox/documents/pdf';
import { chimes } from '../sandbox/video/chimes';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { faults, sent, world } = phone.sandbox;

const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const DONE = '处理已完成，请保存课程以确认课件关联；不会自动发布或收款';

test('an author uploads a cover, audio and a PDF, once in spite of a lost reply, and previews them', async () => {
  // A course with a video lesson can't be saved here, so it keeps only the chapter without one.
  const course = world.courses.titled('把一本书读出声');
  // The second chapter becomes the only one, so its place in the order has to become 0. The copy
  // is shallow and keeps the same lessons.
  const chapter = { ...course.chapters[1]!, sortOrder: 0 };
  course.chapters = [chapter];
  const [audio, handout] = chapter.lessons;
  const assetNamed = (name: string) => world.courseUploads.assets.filter(({ fileName }) => fileName === name);

  async function upload(title: string, name: string, content: Uint8Array): Promise<void> {
    phone.willPick([{ name, content }]);
    await button(title).click();
  }
  // The asset can be looked up only once processing is done, hence the first wait. The last wait
  // lets the sentence disappear, or the next `save` could take it for the sign of its own file.
  async function save(name: string, saved: () => string | null | undefined): Promise<void> {
    await text(DONE).waitFor();
    await button('保存课程草稿').click();
    await expect.poll(saved).toContain(assetNamed(name)[0]!.objectKey);
    await text(DONE).waitFor({ state: 'hidden' });
  }
  // Goes through `course` again at each poll, so it sees the saved lesson even if saving puts new
  // chapter objects in place.
  const savedFile = (index: number) => () => course.chapters[0]!.lessons[index]!.contentUrl;

  await phone.signIn();
  await phone.restart(`#ios/bench/courseEditor/${course.id}`);
  await upload('选择课程封面', '封面.png', Buffer.from(PNG, 'base64'));
  await save('封面.png', () => course.coverUrl);
  await text('课件关联已保存').waitFor();

  await button('编辑媒体课时').first().click();
  faults.once('POST /course-assets/{id}/complete', { lost: 'after' });
  await upload('选择音频并上传', '示范.wav', chimes());
  await text(/^上传或处理尚未确认/).waitFor();
  await phone.restart(`#ios/bench/courseEditor/${course.id}`);
  await button('编辑媒体课时').first().click();
  await text(/^存在原上传任务/).waitFor();
  await button('查询原课件上传任务').click();
  await save('示范.wav', savedFile(0));
  expect(assetNamed('示范.wav')).toHaveLength(1);
  // One PUT is the cover's and one the audio's. Asking for the earlier task must finish it without
  // sending the file again.
  expect(sent('PUT')).toHaveLength(2);

  await phone.restart(`#ios/bench/courseEditor/${course.id}`);
  await button('编辑媒体课时').last().click();
  await upload('选择文件并上传', '段落.pdf', pdfOf([['练习用的十个段落', '一、河水在夜里涨了。']]));
  await save('段落.pdf', savedFile(1));

  await button(`预览文件 · ${handout!.title}`).click();
  await phone.page.getByAltText('第 1 页').waitFor();
  await button('返回课程编辑').click();
  await button(`预览播放 · ${audio!.title}`).click();
  await button('播放预览').click();
  const position = () => phone.page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime);
  // A position above 0 shows that the video element really plays, which its mere presence
  // wouldn't.
  await expect.poll(position, { timeout: 10_000 }).toBeGreaterThan(0);
});
