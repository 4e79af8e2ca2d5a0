import { found } from '../answers';
import { drawPicture } from '../pictures/drawPicture';
import { refuse, routes } from '../route';
import { chimes } from '../video/chimes';
import type { World } from '../world';
import { type Lesson, SAMPLE_FOLDER } from '../world/courses';
import { timeText } from '../world/time';
import { managedCourse } from './managedCourses';

/**
 * 10 * 60,000 gives 600,000 ms, so a play permit granted now ends ten minutes from now.
 */
const LIFETIME_MS = 10 * 60_000;

/** What stands for the files of the lessons that the world begins with. */
function sampleOf({ type, title }: Lesson) {
  if (type === 'audio') return { mimeType: 'audio/wav', bytes: chimes() };
  return { mimeType: 'image/svg+xml', bytes: Buffer.from(drawPicture('book', title)) };
}

function sourceOf(world: World, lesson: Lesson) {
  const expiry = world.now() + LIFETIME_MS;
  const nothing = { url: null, playAuth: null, videoId: null, sdkVersion: null };
  const source = { type: lesson.type, ...nothing, expiresAt: timeText(expiry) };
  if (lesson.type === 'article') return source;

  const reference = lesson.contentUrl ?? '';
  const name = reference.slice('oss://'.length);
  if (reference.startsWith('vod://')) {
    const playAuth = world.playPermits.grant(name, expiry);
    return { ...source, type: 'aliyun_vod', videoId: name, playAuth, sdkVersion: '2.39.0' };
  }
  // A preview may only come from the storage, so a sample is put there when it's first asked for.
  if (reference.includes(SAMPLE_FOLDER) && !world.storage.arrived(name)) {
    const { mimeType, bytes } = sampleOf(lesson);
    world.storage.keep({ objectKey: name, mimeType }, bytes);
  }
  // Asked again because a sample may have been stored a moment ago. A lesson outside the sample
  // folder whose file isn't there ends in the 409.
  const file = world.storage.arrived(name);
  if (!file) throw refuse(409, 'COURSE_MEDIA_NOT_READY', '课件尚未就绪');
  // The link is spread after the source, so its fields replace the nulls of the same name.
  return { ...source, ...world.storage.link(name), mimeType: file.mimeType };
}

/** An author's look at one saved lesson. It records nothing. */
export const lessonPreviewRoutes = routes({
  'GET /courses/{id}/lessons/{lessonId}/author-preview'({ account, params }, world) {
    const course = managedCourse(world, params.id, account);
    const lesson = found(
      course.chapters.flatMap(({ lessons }) => lessons).find(({ id }) => id === params.lessonId),
      'LESSON_NOT_FOUND',
      '课时不存在',
    );
    const { id, chapterId, title, type, durationSeconds, preview, published, sortOrder } = lesson;
    return {
      mode: 'author_preview',
      courseId: course.id,
      lessonId: id,
      lesson: { id, chapterId, title, type, durationSeconds, preview, published, sortOrder },
      source: sourceOf(world, lesson),
      policy: {
        recordsProgress: false,
        canDownload: false,
        canCast: false,
        canBackgroundPlay: false,
        canSeek: true,
        canSpeed: type === 'audio' || type === 'video',
        allowedPlaybackRates: [0.75, 1, 1.25, 1.5, 2],
      },
      watermark: { enabled: true, dynamic: true, text: `${account.nickname} · ${account.publicId}` },
      articleBody: lesson.articleBody,
    };
  },
});
