/*
 * Builds the video library and its upload batches. `filmed` makes a video from a title, a status
 * and an age, and the lesson videos then replace its identity with the lesson's own. The batches
 * hold the same video objects as the library list, not copies, so a change made to one in place
 * shows in both.
 */
import { lessonsOf } from '../../src/courses/authoring/managedCourse';
import { idOf } from '../ids';
import type { World } from '../world';
import { chance } from './chance';
import type { UploadedFile } from './courseUploads';
import { DAY_MS, timeText } from './time';
import type { LibraryVideo, VideoBatch } from './videoLibrary';

/** A video that has been announced, and nothing more. */
export const newVideo = (
  names: Pick<LibraryVideo, 'id' | 'communityId' | 'sourceLessonId' | 'videoId'>,
  { fileName, mimeType, byteSize }: UploadedFile,
  createdAt: string,
): LibraryVideo => ({
  ...names,
  title: fileName.replace(/\.\w+$/, ''),
  fileName,
  mimeType,
  fileSize: byteSize,
  durationSeconds: 0,
  status: 'intent_prepared',
  revision: 1,
  errorCode: null,
  uploadedAt: null,
  createdAt,
  updatedAt: createdAt,
});

const TAKES: [string, LibraryVideo['status']][] = [
  ['熬一碗浆糊', 'ready'],
  ['缝书脊（近景）', 'processing'],
  ['压平受潮的书页', 'failed'],
  ['给封面包角', 'uploading'],
  ['去掉旧胶带', 'creation_unknown'],
  ['做一个书盒', 'intent_prepared'],
];

/** The videos of the lessons that the world begins with, and what the reading club has filmed besides. */
export function earlierVideos({ courses, communities, startedAt }: World) {
  const daysAgo = (days: number) => timeText(startedAt - days * DAY_MS);

  // Only a ready video gets a duration and an upload time; any other keeps the 0 and null from
  // `newVideo`. The id depends on the title alone, so titles must differ unless the caller
  // replaces the id.
  function filmed(title: string, status: LibraryVideo['status'], days: number): LibraryVideo {
    const id = idOf(`video ${title}`);
    // Drawn from the id. A chance of 0.5 gives 120 + 750 = 870 seconds, and a file of 870 ×
    // 180,000 = 156,600,000 bytes.
    const seconds = 120 + Math.round(chance(id) * 1500);
    const names = {
      id,
      communityId: communities.reading.id,
      sourceLessonId: null,
      videoId: id.replaceAll('-', ''),
    };
    const file = { fileName: `${title}.mp4`, mimeType: 'video/mp4', byteSize: seconds * 180_000 };
    const video = { ...newVideo(names, file, daysAgo(days)), status };
    return status === 'ready' ? { ...video, durationSeconds: seconds, uploadedAt: video.createdAt } : video;
  }

  const takes = TAKES.map(([title, status]) => filmed(title, status, 2));
  const ofLessons = courses.all.flatMap((course) =>
    lessonsOf(course)
      .filter(({ contentUrl }) => contentUrl?.startsWith('vod://'))
      .map(({ id, title, contentUrl, durationSeconds }) => ({
        ...filmed(title, 'ready', 9),
        id: idOf(`video of ${id}`),
        communityId: course.communityId,
        sourceLessonId: id,
        videoId: contentUrl!.slice('vod://'.length),
        durationSeconds,
      })),
  );
  // Index 0 is the 18th meeting, 14 days ago, and index 17 the first, 252 days ago.
  const meetings = Array.from({ length: 18 }, (_, index) =>
    filmed(`第${18 - index}次共读会实录`, 'ready', 14 * (index + 1)),
  );

  const course = courses.titled('自己动手修旧书');
  // The id is made from the age in days, so two batches must not share one. Items of the
  // unattached takes have a null `lessonId`.
  const batch = (days: number, videos: LibraryVideo[], particulars: Partial<VideoBatch>): VideoBatch => ({
    id: idOf(`video batch ${days}`),
    communityId: course.communityId,
    courseId: course.id,
    publishMode: 'manual',
    publishState: 'none',
    publishErrorCode: null,
    cancelledAt: null,
    createdAt: daysAgo(days),
    items: videos.map((video) => ({ id: idOf(`item ${video.id}`), lessonId: video.sourceLessonId, video })),
    ...particulars,
  });
  const ofCourse = ofLessons.filter((video) =>
    lessonsOf(course).some(({ id }) => id === video.sourceLessonId),
  );
  // Of the six takes only one is ready, which is why the batch that publishes when all are ready
  // is blocked.
  return {
    videos: [...takes, ...ofLessons, ...meetings],
    batches: [
      batch(2, takes, {
        publishMode: 'all_ready',
        publishState: 'blocked',
        publishErrorCode: 'VIDEO_NOT_READY',
      }),
      batch(9, ofCourse, {}),
      batch(10, [], { publishMode: 'ready_lessons', publishState: 'cancelled', cancelledAt: daysAgo(10) }),
    ],
  };
}
