import { createHmac } from 'node:crypto';

import { expect, test } from 'vitest';

import { userFacingError } from '../../../core/messages/userFacing';
import { OBJECT_STORAGE_DOMAIN } from '../../../core/settings';
import { vodPutAuthorization } from './vodPutAuthorization';

const NOW = Date.parse('2026-12-07T09:05:07Z');
const after = (ms: number) => new Date(NOW + ms).toISOString();

function sign(change: object, type = 'video/mp4') {
  const text = btoa(
    JSON.stringify({
      Endpoint: `https://oss-cn-shanghai.${OBJECT_STORAGE_DOMAIN}`,
      Bucket: 'abc',
      FileName: 'sv/1.mp4',
      AccessKeyId: 'id',
      AccessKeySecret: 'secret',
      SecurityToken: 'token',
      Expiration: after(60_001),
      ...change,
    }),
  );
  return vodPutAuthorization({ uploadAddress: text, uploadAuth: text, ...change }, type, NOW);
}

test("signs with the phone's digest as the standard HMAC does", async () => {
  const { headers } = await sign({});
  const signed = 'PUT\n\nvideo/mp4\nMon, 07 Dec 2026 09:05:07 GMT\nx-oss-security-token:token\n/abc/sv/1.mp4';
  expect(headers.Authorization).toBe(
    `OSS id:${createHmac('sha1', 'secret').update(signed).digest('base64')}`,
  );
});

// Each case also breaks the rule that is checked next.
test.each([
  [{ uploadAuth: 'e30', Bucket: 'ab' }, '视频临时授权格式无效'],
  [{ FileName: 'a/../b', AccessKeyId: '' }, '视频上传目标不安全'],
  [{ AccessKeySecret: '', Expiration: after(0) }, '视频临时授权字段无效'],
  [{ expiresAt: after(60_000) }, '视频临时授权即将过期，请刷新原任务'],
  [{}, '视频类型不支持'],
])('%j shows %s', async (change, sentence) => {
  const error: unknown = await sign(change, 'video/MP4').catch((refused: unknown) => refused);
  expect(userFacingError(error, '其他', { operation: 'read' })).toBe(sentence);
});
