import { expect, test } from 'vitest';

import { verifyCourseUploadUrl } from '../../core/uploadUrl';
import { type CourseFileInfo, type CourseFileKind, verifyCourseFile } from './courseFileRules';

const video = {
  uri: 'file:///a',
  fileName: 'a.mp4',
  mimeType: 'video/mp4',
  byteSize: 1,
  fingerprint: 'a'.repeat(32),
};
const cover = { fileName: 'a.JPG', mimeType: 'image/jpeg' };
const pdf = { fileName: 'a.pdf', mimeType: 'application/pdf' };

type Change = Partial<CourseFileInfo>;

test.each<[kind: CourseFileKind, allowed: Change, refused: Change]>([
  ['cover', cover, { mimeType: 'image/jpg' }],
  ['cover', { ...cover, byteSize: 10_485_760 }, { byteSize: 10_485_761 }],
  ['file', { ...pdf, byteSize: 209_715_200 }, { byteSize: 209_715_201 }],
  ['file', pdf, cover],
  ['video', { byteSize: 2_147_483_647 }, { byteSize: 2_147_483_648 }],
  ['video', {}, { byteSize: 0 }],
  ['video', {}, { mimeType: 'VIDEO/MP4' }],
  ['video', { fileName: 'mp4' }, { fileName: '  ' }],
  ['video', { fileName: ' a.mp4' }, { fileName: 'a.mp4 ' }],
  ['video', { fileName: `${'名'.repeat(176)}.mp4` }, { fileName: `${'名'.repeat(177)}.mp4` }],
  ['video', {}, { fileName: 'a/b.mp4' }],
  ['video', {}, { fileName: 'a\\b.mp4' }],
  ['video', {}, { fileName: 'a\nb.mp4' }],
  ['video', { uri: 'content://a' }, { uri: '/data/a.mp4' }],
  ['video', { fingerprint: 'F'.repeat(64) }, { fingerprint: 'f'.repeat(40) }],
])('a %s may have %j, but not %j', (kind, allowed, refused) => {
  expect(() => verifyCourseFile({ ...video, ...allowed }, kind)).not.toThrow();
  expect(() => verifyCourseFile({ ...video, ...allowed, ...refused }, kind)).toThrow(
    '文件格式、大小或本地校验不符合课程上传要求',
  );
});

test.each(['https://a.example:443/b@c?Signature=d#', 'https://172.32.0.1/', 'https://100.64.0.1/'])(
  'a file may go to %s',
  (address) => expect(verifyCourseUploadUrl(address).href).toBe(address.replace(':443', '')),
);

test.each([
  'http://a.example/',
  'HTTPS://@a.example/',
  'https:user@a.example/',
  'https://a.example:8443/',
  'https://a.example/#b',
  'https://intranet/',
  'https://[::1]/',
  'https://LOCALHOST.example/',
  'https://2130706433/',
  'https://0.0.0.0/',
  'https://10.a.example/',
  'https://192.168.0.1/',
  'https://169.254.169.254/',
  'https://172.16.0.1/',
  'https://172.31.0.1/',
])('no file goes to %s', (address) =>
  expect(() => verifyCourseUploadUrl(address)).toThrow('上传授权地址不安全'),
);

test('a path alone is no address', () => {
  expect(() => verifyCourseUploadUrl('/uploads/a')).toThrow('上传授权地址无效');
});
