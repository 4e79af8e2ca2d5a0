import { expect, test } from 'vitest';

import { type ChosenFile, documentRequests, willPickFiles } from '../../platform/documentPicker.node';
import { pickCourseFile } from './pickCourseFile';

function pick(change: Partial<ChosenFile>) {
  willPickFiles([{ name: '讲义.zip', content: 'abc', ...change }]);
  return pickCourseFile('file');
}

test.each([undefined, 'application/octet-stream', 'application/x-zip-compressed'])(
  'a file that is reported as %s gets the type of its name, its size and its digest',
  async (mimeType) => {
    expect(await pick({ name: ' 讲义.ZIP ', reported: { mimeType, size: undefined } })).toEqual({
      uri: expect.stringMatching(/^file:\/\/\//),
      fileName: '讲义.ZIP',
      mimeType: 'application/zip',
      byteSize: 3,
      fingerprint: '900150983cd24fb0d6963f7d28e17f72',
    });
  },
);

test('the picker offers the types of the kind, and may be left without a file', async () => {
  willPickFiles('cancel');
  expect(await pickCourseFile('cover')).toBeNull();
  expect(documentRequests.at(-1)?.types).toEqual(['image/jpeg', 'image/jpeg', 'image/png', 'image/webp']);
});

test.each<[Partial<ChosenFile>, string]>([
  [{ name: 'a.mp4' }, '文件类型或本地文件路径无效，请重新选择原文件'],
  [{ name: 'a.constructor' }, '文件类型或本地文件路径无效，请重新选择原文件'],
  [
    { name: 'a.pdf', reported: { mimeType: 'application/x-zip-compressed' } },
    '文件类型或本地文件路径无效，请重新选择原文件',
  ],
  [{ reported: { uri: 'content://a' } }, '文件类型或本地文件路径无效，请重新选择原文件'],
  [{ reported: { uri: 'file:///gone.zip' } }, '本地文件不可读取或已变化，请重新选择'],
  [{ reported: { size: 4 } }, '本地文件不可读取或已变化，请重新选择'],
  [{ content: '' }, '文件格式、大小或本地校验不符合课程上传要求'],
])('%j is refused with %s', (change, sentence) => expect(pick(change)).rejects.toThrow(sentence));
