import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { createRoute } from '../src/navigation/routes';
import { emptyDisk } from './device';
import { test } from './phone';

const JPEG = { name: 'IMG_1.jpg', mimeType: 'image/jpeg', size: 4_812_331 };
const HEIC = { name: 'IMG_2.HEIC', mimeType: 'image/heic', size: 12_000_000 };
const WEBP = { name: 'IMG_3.webp', mimeType: 'image/webp', size: 900_000 };

test("the album's photos go out with a post, without the place where they were taken", async ({ start }) => {
  const phone = start({ photos: [JPEG, HEIC, WEBP] });
  await phone.open(createRoute('publish'));
  await phone.type(/^分享观点/, '雪后的旧书店');
  await phone.press('选择图片（0/9）');
  for (const name of ['IMG_1', 'IMG_2', 'IMG_3']) await phone.find(`移除 ${name}.jpg`);
  await phone.press('立即发布');
  await phone.press('确认提交');
  await phone.find(/^图文已发布到当前社群/);
  const sent = phone.sandbox.sent('PUT /{...key}');
  expect(sent).toHaveLength(3);
  for (const { path } of sent) {
    const photo = await phone.sandbox.world.storage.arrived(path.slice(1))!.read();
    expect(Buffer.from(photo).toString('latin1')).toMatch(/^\xff\xd8\xff\xdacompressed IMG_\d/);
  }
});

/** A photo as a phone takes it upright, with a latitude and the letter for its hemisphere. */
function photoTakenAt(latitude: number[], hemisphere: number): Buffer {
  const word = (value: number) => [value & 255, value >> 8];
  const long = (value: number) => [...word(value), 0, 0];
  const entry = (tag: number, type: number, count: number, value: number[]) => [
    ...word(tag),
    ...word(type),
    ...long(count),
    ...value,
  ];
  const directory = [
    ...word(2),
    ...entry(0x112, 3, 1, long(6)),
    ...entry(0x8825, 4, 1, long(38)),
    ...long(0),
  ];
  const place = [...word(2), ...entry(1, 2, 2, long(hemisphere)), ...entry(2, 5, 3, long(68)), ...long(0)];
  const exif = [
    ...Buffer.from('Exif\0\0II*\0'),
    ...long(8),
    ...directory,
    ...place,
    ...latitude.flatMap(long),
  ];
  return Buffer.from([255, 0xd8, 255, 0xe1, 0, exif.length + 2, ...exif, 255, 0xda, 1, 2, 3]);
}

test('a photo that is picked as a file goes out upright, and without its place', async ({ start }) => {
  const photo = photoTakenAt([31, 1, 13, 1, 49, 1], 78);
  const phone = start({ picks: [{ name: 'IMG_4.jpg', content: photo }] });
  await phone.open(createRoute('publish'));
  await phone.type(/^分享观点/, '雪后的旧书店');
  await phone.press('选择附件（0/9）');
  await phone.find('移除 IMG_4.jpg');
  await phone.press('立即发布');
  await phone.press('确认提交');
  await phone.find(/^图文已发布到当前社群/);
  const [put] = phone.sandbox.sent('PUT /{...key}');
  const sent = await phone.sandbox.world.storage.arrived(put!.path.slice(1))!.read();
  expect(Buffer.from(sent)).toEqual(photoTakenAt([0, 0, 0, 0, 0, 0], 0));
});

test("the album's photos arrive with feedback", async ({ start }) => {
  const phone = start({ photos: [JPEG, HEIC] });
  await phone.open(createRoute('feedback'));
  await phone.type('标题', '海报看不清');
  await phone.type('详细说明', '活动页的海报在我的手机上是糊的。');
  await phone.press('选择证据图片（可选，最多 6 张）');
  await phone.find(/^已选择 2 张/);
  await phone.press('提交平台受理');
  await phone.find(/^反馈已提交/);
  expect(phone.sandbox.world.feedback.all[0]?.imageUrls).toHaveLength(2);
});

test.for([HEIC, WEBP])(
  'the copy of $name goes into a recap as the JPEG that it is',
  async (photo, { start }) => {
    const phone = start({ photos: [photo] });
    await phone.open(createRoute('manageActivities', phone.sandbox.world.communities.reading.id));
    for (const step of [/^管理活动 读书会两周年/, '编辑活动回顾', '从相册上传回顾图片'])
      await phone.press(step);
    await phone.find(/^图片已通过安全检测/);
    const [init] = phone.sandbox.sent('POST /communities/{id}/attachments/init');
    expect(init?.body).toMatchObject({ fileName: photo.name.replace(/\w+$/, 'jpg'), mimeType: 'image/jpeg' });
  },
);

const AUDIO = {
  isCloud: false,
  type: 'audio',
  label: '音频',
  sent: 'POST /communities/{id}/courses/assets/init',
} as const;
const VIDEO = {
  isCloud: false,
  type: 'video',
  label: '视频',
  sent: 'POST /course-lessons/{lessonId}/vod/uploads',
} as const;

test.for([
  { name: '录音.m4a', ...AUDIO },
  { name: '录音.wav', ...AUDIO },
  { name: '朗读.mp3', ...AUDIO, isCloud: true },
  { name: '相机.mov', ...VIDEO },
])('$name is accepted for a lesson', async ({ name, isCloud, type, label, sent }, { start }) => {
  const sandbox = createSandbox();
  const course = sandbox.world.courses.titled('给朋友写一封长信');
  const lesson = course.chapters[0]!.lessons[0]!;
  lesson.type = type;
  const phone = start({ sandbox, picks: [{ name, content: 'recorded' }], isCloud });
  await phone.open(createRoute('courseManageDetail', course.id));
  await phone.press(`更换课件：${lesson.title}`);
  await phone.press(`选择${label}并上传`);
  await expect.poll(() => sandbox.sent(sent)).toHaveLength(1);
});

test('a video that the phone has no room for leaves no half copy', async ({ start }) => {
  const sandbox = createSandbox();
  const course = sandbox.world.courses.titled('自己动手修旧书');
  const disk = { ...emptyDisk(), free: 10 };
  const phone = start({ sandbox, disk, picks: [{ name: '工具.mp4', content: '一段录像' }] });
  await phone.open(createRoute('courseManageDetail', course.id));
  await phone.press('批量选择视频并分配课时');
  await phone.press('添加视频文件');
  await phone.find(/^暂未完成核对/);
  expect([...disk.files.keys()].filter((uri) => uri.startsWith('file:') && uri.endsWith('.mp4'))).toEqual([]);
});
