/*
 * Decides whether a server reply may be used as the preview of one saved lesson. The expected
 * reply is derived from the saved lesson itself, so fields are mostly compared for equality and
 * not just for their type. Reading a grant means looking the lesson up in the saved course,
 * building the check for that lesson and the current server time, and running it on the reply; a
 * reply that fails gets one fixed message, whichever field was odd. The expiry can be asked again
 * later, since an accepted grant may run out while it is in use.
 */
import { nativeEntityId } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { refusal } from '../../core/messages/inputErrors';
import { serverNow } from '../../core/serverClock';
import { type Checked, is } from '../../core/shape';
import { isBareHttps } from '../../core/url';
import { type ManagedCourse, type ManagedLesson, onlySavedLesson } from '../authoring/managedCourse';
import { PLAYER_KIT_VERSION } from './player/playerKit';

/**
 * The order counts too: a grant that lists [1, 0.75, 1.25, 1.5, 2] is refused.
 */
export const PLAYBACK_RATES = [0.75, 1, 1.25, 1.5, 2];

export const unconfirmedPreview = refusal('暂时无法确认课件预览，请重新加载课程后再试');

export function requireSavedLesson(course: ManagedCourse, lessonId: string): ManagedLesson {
  const lesson = onlySavedLesson(course, lessonId);
  if (!lesson) throw unconfirmedPreview();
  return lesson;
}

// The URL parser mends blanks, backslashes and missing slashes, so the text itself is asked first.
export const mediaAddress = is
  .text(1, 16_384)
  .where((text) => /^https:\/\/[^/@]+(\/|$)/i.test(text) && !/[\s\\]|[^ -\uffff]/.test(text))
  .where(isBareHttps);

export const authorPreviewHttpsUrl = (text: unknown): string =>
  mediaAddress.require(text, unconfirmedPreview);

const nothing = is.equal(null);
const unexamined = is.optional(is.readBy(() => undefined));

/** The only source that a lesson may have, by its type and its saved reference. */
function sourceOf({ type, contentUrl }: ManagedLesson, now: number) {
  const reference = contentUrl ?? '';
  // A text that is no date parses to NaN, and NaN > now is false, so it is refused like a time
  // already past.
  const expiresAt = is.string.where((time) => Date.parse(time) > now);
  const plain = { playAuth: nothing, videoId: nothing, sdkVersion: nothing, expiresAt };
  if (type === 'article')
    return is.exact({ ...plain, type: is.equal(type), url: nothing, mimeType: unexamined });
  if (type === 'video' && reference.startsWith('vod://')) {
    return is.exact({
      type: is.equal('aliyun_vod'),
      url: nothing,
      playAuth: is.text(1, Infinity),
      videoId: is.equal(reference.slice('vod://'.length)),
      sdkVersion: is.equal(PLAYER_KIT_VERSION),
      expiresAt,
      mimeType: unexamined,
    });
  }
  // An audio lesson takes 'audio/mpeg' but not 'video/mp4'. Only the type 'file' leaves the kind
  // of media open.
  const mimeType = is.text(1, 200).where((mime) => type === 'file' || mime.startsWith(`${type}/`));
  return is
    .exact({ ...plain, type: is.equal(type), url: mediaAddress, mimeType })
    .where(() => reference.startsWith('oss://'));
}

/**
 * NaN fails both comparisons, so it is refused just as 1.2 is; 0 and 1 themselves pass.
 */
const isOpacity = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 1;

const grantOf = (courseId: string, lesson: ManagedLesson, now: number) =>
  is.exact({
    mode: is.equal('author_preview'),
    courseId: is.equal(courseId),
    lessonId: is.equal(lesson.id),
    lesson: is.exact({
      id: is.equal(lesson.id),
      chapterId: is.equal(lesson.chapterId),
      title: is.equal(lesson.title),
      type: is.equal(lesson.type),
      durationSeconds: is.equal(lesson.durationSeconds),
      preview: is.equal(lesson.preview),
      published: is.equal(lesson.published),
      sortOrder: is.equal(lesson.sortOrder),
    }),
    policy: is.exact({
      recordsProgress: is.equal(false),
      canDownload: is.equal(false),
      canCast: is.equal(false),
      canBackgroundPlay: is.equal(false),
      canSeek: is.equal(true),
      canSpeed: is.equal(lesson.type === 'audio' || lesson.type === 'video'),
      allowedPlaybackRates: is
        .list(is.oneOf(PLAYBACK_RATES))
        .where((rates) => isSameJson(rates, PLAYBACK_RATES)),
    }),
    watermark: is.exact({
      enabled: is.equal(true),
      dynamic: is.equal(true),
      text: is.filled(300),
      opacity: is.optional(isOpacity),
    }),
    source: sourceOf(lesson, now),
    articleBody: is.nullable(is.string).where((body) => body === lesson.articleBody),
  });

export type AuthorPreviewGrant = Omit<Checked<typeof grantOf>, 'lesson'> & { lesson: ManagedLesson };

/** Takes only what a read-only look at exactly this saved lesson may be. One key more refuses the reply. */
export function readCourseAuthorPreview(
  reply: unknown,
  baseline: ManagedCourse,
  lessonId: string,
  now = serverNow(),
): AuthorPreviewGrant {
  const lesson = requireSavedLesson(baseline, nativeEntityId(lessonId));
  // The result carries the saved lesson in place of the reply's copy, so callers also get the
  // fields that a grant doesn't repeat, such as contentUrl.
  return { ...grantOf(baseline.id, lesson, now).require(reply, unconfirmedPreview), lesson };
}

/**
 * The exact moment of expiry counts as expired, which agrees with the strict > used when the grant
 * is read.
 */
export const hasExpired = ({ source }: AuthorPreviewGrant): boolean =>
  Date.parse(source.expiresAt) <= serverNow();
