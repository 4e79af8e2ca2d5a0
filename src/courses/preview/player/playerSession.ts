import { type JsonRecord, recordOf } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { parseUrl } from '../../../core/url';
import { PLAYER_KIT_VERSION } from './playerKit';
import type { PlayerPolicy } from './playerTypes';

export const ANDROID_PAGE_PATH = '/__ztv_android_private_player__/index.html';
export const IOS_PAGE_PATH = '/__ztv_private_player__/index.html';

/** Its message is its code. It never holds anything of the credential. */
export class PrivatePlayerError extends Error {
  constructor(readonly code: string) {
    super(code);
  }
}

export const invalidCredential = () => new PrivatePlayerError('ZTVPLAYER_PRIVATE_CREDENTIAL_INVALID');
const invalidOnAndroid = () => new PrivatePlayerError('ZTVPLAYER_ANDROID_PRIVATE_CREDENTIAL_INVALID');

const credentialAt = (now: number) =>
  is.record({
    type: is.equal('aliyun_vod'),
    url: is.equal(null),
    videoId: is.matching(/^[\w-]{6,200}$/),
    playAuth: is
      .text(8, 16_384)
      .where(
        (text) => !/[\r\n]|^(replace|example|placeholder|changeme|todo)/i.test(text) && !text.includes('\0'),
      ),
    sdkVersion: is.equal(PLAYER_KIT_VERSION),
    expiresAt: is.text(10, 80).where((time) => Date.parse(time) > now),
  });

/** All that the player's page is made from. */
export interface PrivatePlayerSession {
  baseUrl: string;
  baseOrigin: string;
  source: Checked<typeof credentialAt>;
  policy: PlayerPolicy;
  watermark: string;
}

interface PlayerGrant {
  mode?: unknown;
  source: unknown;
  policy?: unknown;
  watermark?: unknown;
}

const isPositive = (value: unknown): value is number =>
  typeof value === 'number' && value > 0 && Number.isFinite(value);

const watermarkText = is.text(1, 300).where((text) => text === text.trim() && !/[\r\n]/.test(text));

function policyOf({
  resumeSeconds,
  trialSeconds,
  previewSeconds,
  canSeek,
  canSpeed,
}: JsonRecord): PlayerPolicy {
  const limit = trialSeconds ?? previewSeconds;
  return {
    resumeSeconds: isPositive(resumeSeconds) ? resumeSeconds : 0,
    ...(isPositive(limit) && { trialSeconds: limit }),
    canSeek: canSeek !== false,
    canSpeed: canSpeed !== false,
  };
}

interface PagePlace {
  webOrigin: string | undefined;
  path: string;
}

function sessionOf(
  grant: PlayerGrant,
  { webOrigin, path }: PagePlace,
  now: number,
  refusal: () => Error,
): PrivatePlayerSession {
  const site = parseUrl(webOrigin ?? '');
  if (site?.protocol !== 'https:' || site.username || site.password || site.port) throw refusal();
  return {
    baseUrl: site.origin + path,
    baseOrigin: site.origin,
    source: credentialAt(now).require(grant.source, refusal),
    policy: policyOf(recordOf(grant.policy)),
    watermark: watermarkText.read(recordOf(grant.watermark).text) ?? 'ZTV PLAYER',
  };
}

const isCloudVideo = ({ source }: PlayerGrant) => recordOf(source).type === 'aliyun_vod';

/** Null for any source but a cloud video. */
export function resolveAndroidAliyunPrivatePlayerDocument(
  grant: PlayerGrant,
  webOrigin: string | undefined,
  now = serverNow(),
): PrivatePlayerSession | null {
  if (!isCloudVideo(grant)) return null;
  return sessionOf(grant, { webOrigin, path: ANDROID_PAGE_PATH }, now, invalidOnAndroid);
}

export const SESSION_KEYS = ['sessionId', 'sessionToken', 'playbackSessionToken'];
const FORBIDDEN = ['recordsProgress', 'canDownload', 'canCast', 'canBackgroundPlay'];

/** The same for the iOS presentation, which also makes sure here that the grant is a read-only preview. */
export function resolvePrivateVODAuthorPreview(
  grant: PlayerGrant,
  webOrigin: string | undefined,
  now = serverNow(),
): PrivatePlayerSession | null {
  if (!isCloudVideo(grant)) return null;
  const policy = recordOf(grant.policy);
  const isReadOnly =
    grant.mode === 'author_preview' &&
    SESSION_KEYS.every((key) => !(key in grant)) &&
    FORBIDDEN.every((right) => policy[right] === false);
  if (!isReadOnly) throw invalidCredential();
  const session = sessionOf(grant, { webOrigin, path: IOS_PAGE_PATH }, now, invalidCredential);
  const allowedPlaybackRates = is.list(isPositive).read(policy.allowedPlaybackRates);
  return allowedPlaybackRates ? { ...session, policy: { ...session.policy, allowedPlaybackRates } } : session;
}
