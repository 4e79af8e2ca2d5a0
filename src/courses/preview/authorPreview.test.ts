import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { courseContentDraft } from '../authoring/courseContentDraft';
import type { ManagedCourse, ManagedLesson } from '../authoring/managedCourse';
import { runningCourse } from '../testing/runningCourse';
import { authorPreviewHttpsUrl, readCourseAuthorPreview } from './authorPreviewGrant';
import { createCourseAuthorPreviewClient } from './createCourseAuthorPreviewClient';
import { matchesSavedAuthorLesson } from './matchesSavedAuthorLesson';
import { resolveNativeContentType } from './resolveNativeContentType';

const PREVIEW = 'GET /courses/{id}/lessons/{lessonId}/author-preview';
const UNCONFIRMED = '暂时无法确认课件预览，请重新加载课程后再试';

async function open() {
  const scene = await runningCourse();
  const baseline = await scene.loadSaved();
  const client = createCourseAuthorPreviewClient(scene.context, baseline.communityId, baseline);
  return { ...scene, baseline, load: (type: string) => client.load(scene.lessonOf(type).id) };
}

test('a grant is asked for between two reads of the course', async () => {
  const { load, log } = await open();
  const before = log.length;
  expect((await load('video')).source.type).toBe('aliyun_vod');
  const read = ['GET /account/access-context', 'GET /courses/{id}/manage'];
  expect(log.slice(before).map(({ route }) => route)).toEqual([...read, PREVIEW, ...read]);
});

test.each<[type: string, field: string, value: unknown]>([
  ['article', 'sessionId', 'S'],
  ['article', 'articleBody', '别的正文'],
  ['article', 'lesson.title', '别的课时'],
  ['article', 'policy.canSpeed', true],
  ['article', 'policy.recordsProgress', true],
  ['article', 'policy.allowedPlaybackRates', [1, 0.75, 1.25, 1.5, 2]],
  ['article', 'watermark.text', '  '],
  ['article', 'watermark.opacity', 1.2],
  ['article', 'source.expiresAt', '2020-01-01T00:00:00Z'],
  ['audio', 'source.mimeType', 'video/mp4'],
  ['audio', 'source.playAuth', 'secret'],
  ['audio', 'source.url', 'http://files.example/a.mp3'],
  ['video', 'source.videoId', 'another-video'],
  ['video', 'source.type', 'video'],
])('the grant of an %s lesson with an odd %s is refused', async (type, change, to) => {
  const { load, faults } = await open();
  faults.once(PREVIEW, { change, to });
  await expect(load(type)).rejects.toThrow(UNCONFIRMED);
  expect((await load(type)).lesson.type).toBe(type);
});

test('a course that changes before or during the request stops the preview', async () => {
  const { load, faults, sent, course } = await open();
  const answer = faults.hold(PREVIEW);
  const loading = load('article');
  await expect.poll(() => sent(PREVIEW)).toHaveLength(1);
  course.description = '别人改过了。';
  answer();
  await expect(loading).rejects.toThrow(UNCONFIRMED);
  await expect(load('article')).rejects.toThrow(UNCONFIRMED);
  expect(sent(PREVIEW)).toHaveLength(1);
});

test('of two loads only the later one is answered', async () => {
  const { load } = await open();
  const outcomes = await Promise.allSettled([load('article'), load('audio')]);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
});

test.each([
  'https://u@files.example/a',
  'https://files.example/a#b',
  'https:///files.example',
  ' https://files.example',
  'https://files.example/a b',
  'https://files.example\\a',
  'https://files.example/\u0001',
])('%j is no media address', (text) => expect(() => authorPreviewHttpsUrl(text)).toThrow(UNCONFIRMED));

const ID = '11111111-0000-4000-8000-000000000000';
const facts = {
  id: ID,
  chapterId: ID,
  title: '念',
  type: 'audio',
  durationSeconds: 60,
  preview: false,
  published: true,
  sortOrder: 0,
} as const;
const courseWith = (...lessons: ManagedLesson[]): ManagedCourse => ({
  id: ID,
  communityId: ID,
  status: 'draft',
  saleStatus: 'off_sale',
  updatedAt: '2026-03-01T08:00:00Z',
  title: '诗',
  description: '',
  category: '文学',
  priceMinor: 0,
  plannedLessonCount: 1,
  lessonCount: 1,
  chapters: [{ id: ID, title: '一', sortOrder: 0, lessons }],
});
const saved = { ...facts, contentUrl: 'oss://a.mp3', articleBody: null };
const watermark = { enabled: true, dynamic: true, text: '林小满' };
const grant = {
  mode: 'author_preview',
  courseId: ID,
  lessonId: ID,
  lesson: facts,
  source: {
    type: 'audio',
    url: 'https://files.example:8443/a.mp3?sign=1',
    mimeType: 'audio/mpeg',
    playAuth: null,
    videoId: null,
    sdkVersion: null,
    expiresAt: '2999-01-01T00:00:00Z',
  },
  policy: {
    recordsProgress: false,
    canDownload: false,
    canCast: false,
    canBackgroundPlay: false,
    canSeek: true,
    canSpeed: true,
    allowedPlaybackRates: [0.75, 1, 1.25, 1.5, 2],
  },
  watermark: { ...watermark, opacity: 0.3 },
  articleBody: null,
};
testReader('a preview grant', (reply) => readCourseAuthorPreview(reply, courseWith(saved), ID), grant, {
  ...grant,
  watermark,
});

test("a form's lesson matches only its one saved state, apart from a video's duration", () => {
  const draft = courseContentDraft(courseWith(saved)).chapters[0]!.lessons[0]!;
  const video = courseWith({ ...saved, type: 'video' });
  expect([
    matchesSavedAuthorLesson(courseWith(saved), draft),
    matchesSavedAuthorLesson(video, { ...draft, type: 'video', durationSeconds: '0' }),
    matchesSavedAuthorLesson(courseWith(saved), { ...draft, durationSeconds: '60.0' }),
    matchesSavedAuthorLesson(courseWith(saved), { ...draft, contentUrl: 'oss://b.mp3' }),
    matchesSavedAuthorLesson(courseWith(saved, saved), draft),
  ]).toEqual([true, true, false, false, false]);
});

test.each([
  ['a.mpd?x=.mp4', undefined, 'dash'],
  ['a.mp4', 'Application/X-MpegURL', 'hls'],
  ['a.m4a?sign=1#t', undefined, 'progressive'],
  ['a.mp3?name=a.m3u8', 'audio/mpeg', 'auto'],
])('%s of type %s is played as %s', (file, mimeType, expected) => {
  expect(
    resolveNativeContentType({ type: 'video', url: `https://files.example/${file}`, mimeType }, 'android'),
  ).toBe(expected);
});

test.each([
  [{ type: 'aliyun_vod', url: 'https://files.example/a' }, 'ZTVPLAYER_PROTECTED_SOURCE_UNSUPPORTED'],
  [{ type: 'video', url: ' ' }, '播放源暂不可用，请返回课程目录后重试'],
  [
    { type: 'dash', url: 'https://files.example/a' },
    '当前媒体仅提供 DASH；iOS 需要服务器返回 HLS 或 MP4 播放源',
  ],
])("iOS can't play %o", (source, sentence) => {
  expect(() => resolveNativeContentType(source, 'ios')).toThrow(sentence);
});
