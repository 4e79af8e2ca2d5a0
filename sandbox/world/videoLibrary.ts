/*
 * Keeps the videos of courses and ties them to lessons. A lesson holds only a reference text in
 * `contentUrl`, and the video is found by comparing that text; a batch can also promise a lesson a
 * video, which counts before the reference does. Changes of an upload arrive through
 * `videoUploadChanged`, which creates or updates the video and binds it once it's ready. The views
 * are what leaves here, without the fields that only the world needs.
 */
import { createHash } from 'node:crypto';

import { lessonsOf } from '../../src/courses/authoring/managedCourse';
import type { CourseVideoAsset } from '../../src/courses/videos/library/videoAsset';
import type { CourseVideoBatch } from '../../src/courses/videos/tasks/videoBatch';
import { videoSeconds } from '../video/videoSeconds';
import { addToWorld, type World } from '../world';
import { type Course, type Lesson, touchCourse } from './courses';
import { videoUploadChanged } from './courseUploads';
import { earlierVideos, newVideo } from './earlierVideos';

export interface LibraryVideo extends CourseVideoAsset {
  communityId: string;
  mimeType: string;
  /** Its name at the video service. */
  videoId: string;
}

export interface VideoBatch extends Omit<CourseVideoBatch, 'items'> {
  communityId: string;
  items: { id: string; lessonId: string | null; video: LibraryVideo }[];
}

export interface VideoLibrary {
  /** The newest first, as are the batches. */
  videos: LibraryVideo[];
  batches: VideoBatch[];
  /** By lesson: the video that a batch has promised it, and the reference that this is to replace. */
  promised: Map<string, { video: LibraryVideo; replaces: string | null }>;
}

/**
 * Binding writes this text and the lookup compares it, so both have to use the same function.
 */
const referenceOf = ({ videoId }: LibraryVideo) => `vod://${videoId}`;

/**
 * Three fields are taken out by name and the rest is passed on, so a field newly added to
 * `LibraryVideo` goes out too unless it's named here.
 */
export function videoView({
  communityId: _community,
  mimeType: _type,
  videoId: _id,
  ...video
}: LibraryVideo) {
  return video;
}

/**
 * The order isn't stored: it's the place in `items`, counted from 0.
 */
export const batchView = ({ items, ...batch }: VideoBatch) => ({
  ...batch,
  items: items.map(({ video, ...item }, sortOrder) => ({ ...item, sortOrder, asset: videoView(video) })),
});

/**
 * A lesson without content passes null, which equals no reference, so the answer is undefined.
 */
export const videoByReference = ({ videoLibrary }: World, reference: string | null) =>
  videoLibrary.videos.find((video) => referenceOf(video) === reference);

/** A promise lapses when the lesson is given another video in the meantime. */
export function boundVideo(world: World, lesson: Lesson): LibraryVideo | undefined {
  const promise = world.videoLibrary.promised.get(lesson.id);
  return promise && promise.replaces === lesson.contentUrl
    ? promise.video
    : videoByReference(world, lesson.contentUrl);
}

export function bindingView(world: World, course: Course, lesson: Lesson) {
  const video = boundVideo(world, lesson);
  // A video that failed counts as pending too, since only `ready` is told apart.
  const binding = {
    communityId: course.communityId,
    courseId: course.id,
    lessonId: lesson.id,
    assetId: video?.id ?? null,
    assetRevision: video?.revision ?? null,
    state: !video ? 'unbound' : video.status === 'ready' ? 'ready' : 'pending',
  };
  // The digest covers the whole binding, so it changes with another video and also with a new
  // revision of the same one. The order of the fields is part of the text that is hashed.
  return { ...binding, bindingRevision: createHash('sha256').update(JSON.stringify(binding)).digest('hex') };
}

export function bindVideo(world: World, course: Course, lesson: Lesson, video: LibraryVideo): void {
  // A promise left behind would count again if the lesson ever got back the reference that it was
  // to replace.
  world.videoLibrary.promised.delete(lesson.id);
  lesson.contentUrl = referenceOf(video);
  // Rounded up to whole seconds: 61.2 becomes 62.
  lesson.durationSeconds = Math.ceil(video.durationSeconds);
  touchCourse(course, world);
}

videoUploadChanged.on((upload, world) => {
  const { libraryAssetId: id, communityId, lessonId, videoId, status } = upload;
  const { videos } = world.videoLibrary;
  // The first news of an upload creates its video, put in front to keep the newest first. The same
  // call then goes on to set the status and raise the revision.
  let video = videos.find((known) => known.id === id);
  if (!video) {
    video = newVideo({ id, communityId, sourceLessonId: lessonId, videoId }, upload, world.timestamp());
    videos.unshift(video);
  }
  video.status = status;
  video.revision += 1;
  video.updatedAt = world.timestamp();
  // Only the first time is kept; later news of processing doesn't move it.
  if (status === 'processing') video.uploadedAt ??= video.updatedAt;
  if (status === 'failed') video.errorCode = 'TRANSCODE_FAILED';
  if (status !== 'ready') return;

  // The length is read from the stored file, so the file must have arrived before an upload is
  // called ready. It has to be set before `bindVideo`, which copies it to the lesson.
  video.durationSeconds = videoSeconds(world.storage.arrived(upload.objectKey)!);
  const course = world.courses.byId(upload.courseId);
  const lesson = course && lessonsOf(course).find((one) => one.id === lessonId);
  // The lesson may have been given another video while this one was processed; then it's left as
  // it is. The course or the lesson may also be gone, and the video stays in the library alone.
  if (lesson && boundVideo(world, lesson) === video) bindVideo(world, course, lesson, video);
});

declare module '../world' {
  interface World {
    videoLibrary: VideoLibrary;
  }
}

addToWorld('videoLibrary', (world) => ({ ...earlierVideos(world), promised: new Map() }));
