import { expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { safeAttachmentUrl } from './attachmentUrl';
import {
  accessiblePostAttachments,
  attachmentSize,
  attachmentType,
  canOpenAttachment,
  readAndroidPublicPostAttachments,
} from './postAttachments';

test.each([
  ['/files/a b', null],
  ['/files/../a', `${new URL(API_URL).origin}/a`],
  ['//cdn.example/a', null],
  ['HTTPS://CDN.example/x/../a#p', 'https://cdn.example/a#p'],
  ['http://cdn.example/a', null],
  ['https://me@cdn.example/a', null],
  ['https://:pass@cdn.example/a', null],
  ['https://cdn.example\\a', null],
  ['https://cdn.example/a\u3000', null],
  ['\thttps://cdn.example/a', null],
  ['a.png', null],
  ['', null],
])('the address %j may be loaded as %j', (address, safe) => {
  expect(safeAttachmentUrl(address)).toBe(safe);
});

const at = (place: string) => `https://cdn.example/${place}`;
const file = { kind: 'image', fileName: 'a.png', mimeType: 'image/png', status: 'ready' };
const paid = { ...file, id: 'paid', publicUrl: at('paid.png'), visibility: 'paid' };
const post = {
  attachments: [
    { ...file, id: 'free', publicUrl: at('free.png') },
    { ...file, id: 'also free', publicUrl: at('also.png'), visibility: 'preview' },
    { ...file, id: 'paid', publicUrl: at('elsewhere.png') },
    { ...file, id: 'paid under another name', publicUrl: at('paid.png') },
    { ...file, id: 'private', publicUrl: at('private.png'), visibility: 'paid' },
  ],
  paidContent: { unlocked: true, attachments: [paid] },
};

const withoutAddress = {
  attachments: [
    { ...file, id: 'a' },
    { ...file, id: 'b', publicUrl: null },
  ],
};
testReader('the files of a post', accessiblePostAttachments, post, withoutAddress, {});
testReader('the public files of a post', readAndroidPublicPostAttachments, post, {});

test('a file of the paid part shows only there, and only when that is unlocked', () => {
  const idsOf = (shown: unknown) => accessiblePostAttachments(shown).map(({ attachment }) => attachment.id);
  expect(idsOf(post)).toEqual(['free', 'also free', 'paid']);
  for (const unlocked of [false, 'true', 1]) {
    expect(idsOf({ ...post, paidContent: { ...post.paidContent, unlocked } })).toEqual(['free', 'also free']);
  }
  expect(readAndroidPublicPostAttachments(post).map(({ id }) => id)).toEqual(['free', 'also free']);
  const withFragment = { ...file, id: 'sly', publicUrl: at('paid.png#page') };
  expect(readAndroidPublicPostAttachments({ ...post, attachments: [withFragment] })).toEqual([]);
});

test.each([
  ['image', 'image/webp', '图片'],
  ['image', 'image/svg+xml', null],
  ['file', 'image/png', null],
  ['file', 'text/plain', 'TXT'],
  ['file', 'constructor', null],
] as const)('%s of type %s is shown as %s', (kind, mimeType, label) => {
  expect(attachmentType({ kind, mimeType })).toBe(label);
  const attachment = { ...file, id: 'a', kind, mimeType };
  expect(canOpenAttachment({ attachment, paid: true })).toBe(label !== null);
  expect(canOpenAttachment({ attachment, paid: false })).toBe(false);
  expect(canOpenAttachment({ attachment: { ...attachment, status: 'pending' }, paid: true })).toBe(false);
});

test('sizes', () => {
  const sizes = [0, 1023, 1024, 1_048_575, 1_048_576, -1, 1.5];
  expect(sizes.map(attachmentSize)).toEqual([
    '0 B',
    '1023 B',
    '1.0 KiB',
    '1024.0 KiB',
    '1.0 MiB',
    '大小未知',
    '大小未知',
  ]);
});
