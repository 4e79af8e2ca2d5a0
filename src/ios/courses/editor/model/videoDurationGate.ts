import { ensure } from '../../../../core/ensure';
import { isRecord } from '../../../../core/json';

// Until the server vouches for the length of a video, a course that holds one can't be sent to it.

export const courseVideoDurationAuthorityEnabled = (): boolean => false;
export const courseVideoDurationUnavailableMessage = '视频信息正在准备，请先保存草稿，稍后重试。';

export const verifiedCourseVideoDuration = (_lesson: object): boolean => false;
export const courseVideoDurationLabel = (_seconds?: number): string => '时长识别中';
export const authorVideoDurationLabel = (
  lesson: { durationSeconds: number },
  _source?: object | null,
): string => courseVideoDurationLabel(lesson.durationSeconds);

export function assertCourseVideoDurationWrite(
  chapters: readonly { lessons: readonly { type: string }[] }[],
): void {
  ensure(
    chapters.every(({ lessons }) => lessons.every(({ type }) => type !== 'video')),
    courseVideoDurationUnavailableMessage,
  );
}

function withEach(value: unknown, list: string, change: (item: unknown) => unknown): unknown {
  if (!isRecord(value)) return value;
  const items = value[list];
  return Array.isArray(items) ? { ...value, [list]: items.map(change) } : value;
}

function withoutDuration(lesson: unknown): unknown {
  if (!isRecord(lesson) || lesson.type !== 'video') return lesson;
  const { durationSeconds: _, ...rest } = lesson;
  return rest;
}

/** Older records have a length for their videos, which no request carries any more. */
export const withoutVideoDurations = (value: unknown): unknown =>
  withEach(value, 'chapters', (chapter) => withEach(chapter, 'lessons', withoutDuration));
