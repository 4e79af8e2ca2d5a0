import { API_URL } from '../../../core/api';
import { isAhead } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { isOneOf, isRecord, isSafeInteger, recordOf } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { OBJECT_STORAGE_DOMAIN } from '../../../core/settings';
import { is } from '../../../core/shape';
import type { ManagedLesson } from '../../../courses/authoring/managedCourse';
import { mediaAddress, PLAYBACK_RATES } from '../../../courses/preview/authorPreviewGrant';
import { SESSION_KEYS } from '../../../courses/preview/player/playerSession';

export type PreviewedLesson = Pick<ManagedLesson, 'id' | 'type' | 'title' | 'durationSeconds' | 'published'>;
export type AuthorPreviewGrant = ReturnType<typeof validateAuthorPreview>;

const no = is.equal(false);

function isOwnHost(address: string): boolean {
  const { origin, hostname } = new URL(address);
  return origin === new URL(API_URL).origin || `.${hostname}`.endsWith(`.${OBJECT_STORAGE_DOMAIN}`);
}

/** Takes only a read-only look at this saved lesson, from the platform's own server or its storage. */
export function validateAuthorPreview(answer: unknown, courseId: string, saved: PreviewedLesson) {
  const given = recordOf(answer);
  ensure(
    [given.source, given.policy, given.watermark, given.lesson].every(isRecord),
    '课件预览资料暂时无法确认',
  );
  const { lesson, ...subject } = is
    .record({
      mode: is.equal('author_preview'),
      courseId: is.equal(courseId),
      lessonId: is.equal(saved.id),
      lesson: is.record({
        id: is.equal(saved.id),
        type: is.equal(saved.type),
        title: is.equal(saved.title),
        published: is.equal(saved.published),
        // Only the server knows how long a video is.
        durationSeconds: (seconds: unknown): seconds is number =>
          saved.type === 'video' ? isSafeInteger(seconds, 0) : seconds === saved.durationSeconds,
      }),
    })
    .where(() => SESSION_KEYS.every((key) => !Object.hasOwn(given, key)))
    .require(given, refusal('课件预览与当前课程不匹配，请返回编辑页重新核对'));

  const policy = is
    .record({
      recordsProgress: no,
      canDownload: no,
      canCast: no,
      canBackgroundPlay: no,
      canSeek: is.equal(true),
      canSpeed: is.equal(isOneOf(['audio', 'video'], saved.type)),
      allowedPlaybackRates: is.list(is.oneOf(PLAYBACK_RATES), 1),
    })
    .require(given.policy, refusal('课件预览权限暂时无法确认'));

  const lapsed = refusal('课件预览授权已失效，请重新核验');
  const watermark = is
    .record({ enabled: is.equal(true), text: is.filled(300) })
    .require(given.watermark, lapsed);
  const source = recordOf(given.source);
  const expiresAt = is.string.where(isAhead).require(source.expiresAt, lapsed);
  const type = is
    .oneOf(['video', 'audio', 'hls', 'dash', 'progressive', 'aliyun_vod', 'file'])
    .where((kind) => (kind === 'file') === (saved.type === 'file'))
    .require(source.type, refusal('课件预览格式暂不支持'));
  // The private player checks a cloud video's credential, and that it has no address.
  const url =
    type === 'aliyun_vod'
      ? is.string.read(source.url)
      : mediaAddress.where(isOwnHost).require(source.url, refusal('课件地址暂时无法确认'));
  const [playAuth, videoId, sdkVersion, mimeType] = ['playAuth', 'videoId', 'sdkVersion', 'mimeType'].map(
    (name) => is.string.read(source[name]),
  );

  return {
    ...subject,
    lesson: { ...saved, ...lesson },
    source: { type, url, playAuth, videoId, sdkVersion, expiresAt, ...(mimeType && { mimeType }) },
    policy,
    watermark,
  };
}
