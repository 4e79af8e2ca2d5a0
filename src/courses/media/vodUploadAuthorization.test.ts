import { createHash, createHmac } from 'node:crypto';

import { expect, test } from 'vitest';

import { OBJECT_STORAGE_DOMAIN } from '../../core/settings';
import { vodUploadAuthorization } from './vodUploadAuthorization';

const NOW = Date.parse('2026-12-07T09:05:07Z');
const HOST = `oss-cn-shanghai.${OBJECT_STORAGE_DOMAIN}`;
const after = (ms: number) => new Date(NOW + ms).toISOString();
const base64 = (text: string) => Buffer.from(text).toString('base64');
const sha1 = async (bytes: Uint8Array) => createHash('sha1').update(bytes).digest();

function sign(change: Record<string, unknown>, digest = sha1) {
  const fields = {
    Endpoint: `https://${HOST.toUpperCase()}:443/`,
    Bucket: 'abc',
    FileName: 'sv/课#1.mp4',
    AccessKeyId: 'STS.id',
    AccessKeySecret: 'secret',
    SecurityToken: 'token',
    Expiration: after(60_001),
    mimeType: 'video/mp4',
    ...change,
  };
  const text = base64(JSON.stringify(fields));
  return vodUploadAuthorization(
    { uploadAddress: text, uploadAuth: text, ...change },
    fields.mimeType,
    digest,
    NOW,
  );
}

test.each([6, 64, 65])('a secret of %i bytes signs as the standard HMAC does', async (length) => {
  const secret = 's'.repeat(length);
  const date = 'Mon, 07 Dec 2026 09:05:07 GMT';
  const signed = `PUT\n\nvideo/mp4\n${date}\nx-oss-security-token:token\n/abc/sv/课#1.mp4`;
  const { url, headers } = await sign({ AccessKeySecret: secret, expiresAt: '' });
  expect(url).toBe(`https://abc.${HOST}/sv/%E8%AF%BE%231.mp4`);
  expect(Object.entries(headers)).toEqual([
    ['Content-Type', 'video/mp4'],
    ['Date', date],
    ['x-oss-security-token', 'token'],
    ['Authorization', `OSS STS.id:${createHmac('sha1', secret).update(signed).digest('base64')}`],
  ]);
});

const each = (name: string, ...values: unknown[]) => values.map((value) => ({ [name]: value }));

test.each(
  Object.entries({
    视频临时授权格式无效: [
      ...each('uploadAddress', '', 'e30', 'e3 0', base64('{"a":"???"}').replace('/', '_'), base64('[]')),
      ...each('uploadAuth', null, btoa('{"a":"\xff"}'), base64(`{}${' '.repeat(24_575)}`)),
    ],
    视频临时授权字段无效: [
      ...each('FileName', 'a b', ''),
      ...each('SecurityToken', 'a\r\nb', 'a\x7f', 'a'.repeat(4097)),
      { Expiration: 5 },
      { AccessKeyId: undefined },
      { AccessKeySecret: '' },
    ],
    视频上传目标不安全: [
      ...each('Endpoint', `http://${HOST}`, `https://@${HOST}`, `https://${HOST}:8443`, `https://${HOST}/a`),
      ...each('Endpoint', `https://${HOST}?a`, `https://${HOST}.evil.example`, `https://a.${HOST}`),
      ...each('Bucket', 'ab', 'a'.repeat(64), 'Abc', '-ab', 'evil.example/'),
      ...each('FileName', '/a', 'a//b', 'a/../b', 'a\\b', 'a'.repeat(1025)),
      { Bucket: 'ab', mimeType: 'audio/mpeg' },
    ],
    视频文件类型无效: [{ mimeType: 'video/MP4' }, { mimeType: 'audio/mpeg', Expiration: after(0) }],
    '视频上传授权即将过期，请查询原任务': [
      ...each('Expiration', after(60_000), 'soon'),
      ...each('expiresAt', after(60_000), 'soon'),
      { Expiration: after(0), AccessKeySecret: '' },
    ],
  }),
)('refuses with %s', async (sentence, changes) => {
  for (const change of changes) await expect(sign(change), JSON.stringify(change)).rejects.toThrow(sentence);
});

test('signs nothing with a broken digest', async () => {
  await expect(sign({}, async () => Buffer.alloc(19))).rejects.toThrow('视频签名摘要不可用');
});
