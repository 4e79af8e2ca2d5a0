/*
 * Runs uploads and downloads against a whole sandbox, with a clock that the tests move by hand. A
 * helper grants one upload and returns the request's parts still open to change, so that a test
 * can spoil one of them before sending. The tests cover refused uploads, access to a private
 * object, and ranges of a large one.
 */
import { createHash, randomBytes } from 'node:crypto';

import { expect, test } from 'vitest';

import { createSandbox } from '../sandbox';
import type { Announced } from '../world/storage';

/**
 * The space and the Chinese characters make each test depend on the key surviving its way through
 * a URL.
 */
const objectKey = 'communities/1/课件 一.pdf';
/**
 * Plain ASCII, so its length of 12 is also its number of bytes.
 */
const TEXT = 'twelve bytes';

/**
 * The sandbox reads clock.now at each call, so changing this object moves its time.
 */
function grant(more: Partial<Announced> = {}) {
  const clock = { now: Date.now() };
  const { handle, world } = createSandbox({ now: () => clock.now });
  const announced = { objectKey, mimeType: 'application/pdf', byteSize: TEXT.length, ...more };
  const { uploadUrl, headers } = world.storage.grant(announced, { 'X-OSS-Object-Acl': 'private' });
  const put = { url: uploadUrl, headers: new Headers(headers), body: TEXT as BodyInit, clock };
  return {
    put,
    storage: world.storage,
    // Reads put only when called, so changes made after the grant count. Node's fetch demands
    // duplex 'half' for a body that is a stream.
    send: () => handle(new Request(put.url, { method: 'PUT', duplex: 'half', ...put } as RequestInit)),
    get: (url: string, range = '') => handle(new Request(url, { headers: { range } })),
  };
}

type Put = ReturnType<typeof grant>['put'];

// Each row spoils one thing in an upload that would otherwise succeed, so the code shows which
// check caught it. 'twelve bites' has 12 bytes as well: it passes the length check and fails only
// by its digest.
test.each<[string, string, (put: Put) => unknown]>([
  ['no signature', 'AccessDenied', (put) => (put.url = put.url.replace(/\?.*/, ''))],
  ['another object', 'AccessDenied', (put) => (put.url = put.url.replace('/1/', '/2/'))],
  ['an expired grant', 'AccessDenied', (put) => (put.clock.now += 15 * 60_000)],
  ["the account's token", 'AccessDenied', (put) => put.headers.set('authorization', 'Bearer zts_x')],
  [
    'a charset',
    'SignatureDoesNotMatch',
    (put) => put.headers.set('content-type', 'application/pdf; charset=utf-8'),
  ],
  ['a header missing', 'SignatureDoesNotMatch', (put) => put.headers.delete('x-oss-object-acl')],
  ['a header of its own', 'SignatureDoesNotMatch', (put) => put.headers.set('x-oss-meta-a', 'b')],
  ['too few bytes', 'InvalidLength', (put) => (put.body = 'twelve')],
  ['a wrong length', 'InvalidLength', (put) => put.headers.set('content-length', '13')],
  ['other bytes', 'InvalidDigest', (put) => (put.body = 'twelve bites')],
  ['a wrong Content-MD5', 'InvalidDigest', (put) => put.headers.set('content-md5', `${'A'.repeat(22)}==`)],
  [
    'a body that breaks off',
    'IncompleteBody',
    (put) => (put.body = new ReadableStream({ pull: (stream) => stream.error(new Error('gone')) })),
  ],
])('an upload with %s is refused and leaves nothing', async (_, code, spoil) => {
  // Without this announced digest, the row with other bytes would have nothing to contradict it.
  const { put, send, storage } = grant({ sha256: createHash('sha256').update(TEXT).digest('hex') });
  spoil(put);
  expect(await (await send()).json()).toMatchObject({ code });
  expect(storage.arrived(objectKey)).toBeNull();
});

test('a private object is served only by its own link, while that lasts', async () => {
  const { put, send, get, storage } = grant();
  expect((await send()).status).toBe(200);
  storage.keep({ objectKey: 'other', mimeType: 'text/plain' }, Buffer.from('secret'));
  const { url } = storage.link(objectKey);
  expect(await (await get(url)).text()).toBe(TEXT);
  expect((await get(storage.publicUrl(objectKey))).status).toBe(403);
  // Puts the valid link's signature on another object's address, which must not open that object.
  expect((await get(storage.publicUrl('other') + new URL(url).search)).status).toBe(403);
  // The clock has stood still since the link was made, so this is exactly 15 minutes later, when
  // the link must already be over.
  put.clock.now += 15 * 60_000;
  expect((await get(url)).status).toBe(403);
});

test('a large object comes back to the byte, whole and in ranges', async () => {
  const bytes = randomBytes(5_000_000);
  const md5 = createHash('md5').update(bytes).digest('hex');
  const { put, send, get, storage } = grant({ byteSize: bytes.length, md5, isPublic: true });
  put.body = new Blob([bytes.subarray(0, 3_000_000), bytes.subarray(3_000_000)]);
  await send();
  const read = async (range?: string) => {
    const reply = await get(storage.publicUrl(objectKey), range);
    return { status: reply.status, bytes: Buffer.from(await reply.arrayBuffer()) };
  };
  expect((await read()).bytes.equals(bytes)).toBe(true);
  expect(await read('bytes=10-19')).toEqual({ status: 206, bytes: bytes.subarray(10, 20) });
  // Of 5,000,000 bytes, both ranges name the last ten. The last offset is 4999999, so a range from
  // 5000000 has nothing to give.
  expect(await read('bytes=4999990-')).toEqual(await read('bytes=-10'));
  expect((await read('bytes=5000000-')).status).toBe(416);
});
