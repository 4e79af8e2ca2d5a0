import { expect, test } from 'vitest';

import { createPrivateVODDocument } from './playerDocument';
import { requiresPrivateVODServiceWorker } from './playerProtocol';
import { resolveAndroidAliyunPrivatePlayerDocument, resolvePrivateVODAuthorPreview } from './playerSession';

const SITE = 'https://www.site.example';
const NONCE = 'a'.repeat(32);
const source = {
  type: 'aliyun_vod',
  url: null,
  videoId: 'video-1',
  playAuth: 'credential',
  sdkVersion: '2.39.0',
  expiresAt: '2999-01-01T00:00:00Z',
};
const policy = { recordsProgress: false, canDownload: false, canCast: false, canBackgroundPlay: false };
const grant = { mode: 'author_preview', source, policy, watermark: { text: '林小满' } };

test('a policy and a watermark have their defaults, and other sources have no session', () => {
  const sparse = { source, policy: { previewSeconds: 30, canSeek: false }, watermark: { text: '两\n行' } };
  expect(resolveAndroidAliyunPrivatePlayerDocument(sparse, `${SITE}/`)).toMatchObject({
    baseUrl: `${SITE}/__ztv_android_private_player__/index.html`,
    policy: { resumeSeconds: 0, trialSeconds: 30, canSeek: false, canSpeed: true },
    watermark: 'ZTV PLAYER',
  });
  expect(resolvePrivateVODAuthorPreview({ source: { type: 'audio' } }, undefined)).toBeNull();
});

test.each([
  [{ videoId: 'a/b/c/d' }, SITE],
  [{ playAuth: 'two\nlines' }, SITE],
  [{ sdkVersion: '2.38.0' }, SITE],
  [{ expiresAt: '2020-01-01T00:00:00Z' }, SITE],
  [{}, `${SITE}:8443`],
  [{}, 'http://www.site.example'],
])('a credential with %o on %s is refused', (odd, site) => {
  expect(() => resolveAndroidAliyunPrivatePlayerDocument({ source: { ...source, ...odd } }, site)).toThrow(
    'ZTVPLAYER_ANDROID_PRIVATE_CREDENTIAL_INVALID',
  );
});

test.each([{ mode: 'learning' }, { sessionToken: null }, { policy: { ...policy, canCast: true } }])(
  'iOS takes no grant with %o for a preview',
  (odd) => {
    expect(() => resolvePrivateVODAuthorPreview({ ...grant, ...odd }, SITE)).toThrow(
      'ZTVPLAYER_PRIVATE_CREDENTIAL_INVALID',
    );
  },
);

test("the iOS page is made only with a sound nonce, and not at Android's address", () => {
  const session = resolvePrivateVODAuthorPreview(grant, SITE)!;
  expect(createPrivateVODDocument(session, NONCE, true)).toContain('"requiresServiceWorker":true');
  expect(() => createPrivateVODDocument(session, `${NONCE}"`, false)).toThrow(
    'ZTVPLAYER_PRIVATE_NONCE_INVALID',
  );
  const android = resolveAndroidAliyunPrivatePlayerDocument(grant, SITE)!;
  expect(() => createPrivateVODDocument(android, NONCE, false)).toThrow(
    'ZTVPLAYER_PRIVATE_CREDENTIAL_INVALID',
  );
});

test('only an old or odd iOS needs a service worker', () => {
  const versions = ['16.7.2', '17', '17.0.3', '17.1', '18', '18.0.0.1'];
  expect(versions.filter((version) => !requiresPrivateVODServiceWorker('ios', version))).toEqual([
    '17.1',
    '18',
  ]);
  expect(requiresPrivateVODServiceWorker('android', 14)).toBe(false);
});
