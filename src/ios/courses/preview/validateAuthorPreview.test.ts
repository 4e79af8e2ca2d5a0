import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { validateAuthorPreview } from './validateAuthorPreview';

const lesson = { id: 'l', type: 'audio', title: '朗读', durationSeconds: 60, published: false } as const;
const source = { type: 'audio', url: 'https://files.aliyuncs.com/a.mp3', expiresAt: '2999-01-01T00:00:00Z' };
const denied = { recordsProgress: false, canDownload: false, canCast: false, canBackgroundPlay: false };
const policy = { ...denied, canSeek: true, canSpeed: true, allowedPlaybackRates: [1, 2] };
const watermark = { enabled: true, text: '林' };
const answer = { mode: 'author_preview', courseId: 'x', lessonId: 'l', lesson, source, policy, watermark };
const from = (url: string) => ({ source: { ...source, url } });

testReader('an author preview', (reply) => validateAuthorPreview(reply, 'x', lesson), answer);

test.each([
  [{ policy: [] }, '课件预览资料暂时无法确认'],
  [{ sessionToken: null }, '与当前课程不匹配'],
  [{ lesson: { ...lesson, durationSeconds: 61 } }, '与当前课程不匹配'],
  [{ policy: { ...policy, allowedPlaybackRates: [3] } }, '课件预览权限暂时无法确认'],
  [{ policy: { ...policy, canDownload: true } }, '课件预览权限暂时无法确认'],
  [{ source: { ...source, expiresAt: '2020-01-01T00:00:00Z' } }, '课件预览授权已失效'],
  [{ source: { ...source, type: 'file' } }, '课件预览格式暂不支持'],
  [from('http://files.aliyuncs.com/a.mp3'), '课件地址暂时无法确认'],
  [from('https://notaliyuncs.com/a.mp3'), '课件地址暂时无法确认'],
  [from('https://me@files.aliyuncs.com/a.mp3'), '课件地址暂时无法确认'],
])('an answer with %j is refused', (change, sentence) => {
  expect(() => validateAuthorPreview({ ...answer, ...change }, 'x', lesson)).toThrow(sentence);
});

test("a video's duration is the server's", () => {
  const video = { ...lesson, type: 'video' } as const;
  const grant = validateAuthorPreview({ ...answer, lesson: { ...video, durationSeconds: 61 } }, 'x', video);
  expect(grant.lesson.durationSeconds).toBe(61);
});
