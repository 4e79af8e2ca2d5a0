import { randomUUID } from 'node:crypto';

import { lessonsOf } from '../../src/courses/authoring/managedCourse';
import { is } from '../../src/core/shape';
import { recordOf } from '../../src/core/json';
import { takesVideo } from '../../src/courses/videos/videoLessons';
import { found, oncePerKey, pageOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import {
  openVideoUploadView,
  syncVideoUpload,
  type VideoUpload,
  videoUploadChanged,
} from '../world/courseUploads';
import { newVideo } from '../world/earlierVideos';
import {
  batchView,
  bindingView,
  bindVideo,
  type LibraryVideo,
  type VideoBatch,
  videoByReference,
  videoView,
} from '../world/videoLibrary';
import { managedCommunity } from './communities';
import { courseContentSaved } from './courseEditing';
import { announcedFile, managedLesson, storedName } from './courseUploads';
import { managedCourse } from './managedCourses';

type Request<Params extends string = never> = SandboxRequest<'id' | Params, Account>;

/** What the request's community has of these, for those who manage its courses. */
function owned<Item extends { communityId: string }>(
  { account, params }: Request,
  world: World,
  all: Item[],
) {
  managedCommunity(world, params.id, account, 'course.manage');
  return all.filter(({ communityId }) => communityId === params.id);
}

function videoOf(request: Request<'assetId'>, world: World): LibraryVideo {
  const video = owned(request, world, world.videoLibrary.videos).find(
    ({ id }) => id === request.params.assetId,
  );
  return found(video, 'VIDEO_ASSET_NOT_FOUND', '视频素材不存在');
}

function batchOf(request: Request<'batchId'>, world: World): VideoBatch {
  const batch = owned(request, world, world.videoLibrary.batches).find(
    ({ id }) => id === request.params.batchId,
  );
  return found(batch, 'VIDEO_BATCH_NOT_FOUND', '视频批次不存在');
}

const uploadOf = ({ courseUploads }: World, { id }: LibraryVideo) =>
  courseUploads.videos.find(({ libraryAssetId }) => libraryAssetId === id);

const registration = is.record({
  courseId: is.string,
  files: is.list(is.readBy(recordOf), 1, 200),
  expectedBindings: is.list(is.record({ lessonId: is.string, expectedBindingRevision: is.string })),
});

function register({ account, body }: Request, world: World): VideoBatch {
  const sent = registration.require(body, () => refuse(400, 'VALIDATION_ERROR', '批次内容无效'));
  const course = managedCourse(world, sent.courseId, account);
  const { communityId } = course;
  const createdAt = world.timestamp();
  const planned = sent.files.map((file, index) => {
    const lesson = lessonsOf(course).find(({ id }) => id === file.lessonId);
    const seen = sent.expectedBindings[index]?.expectedBindingRevision;
    if (!lesson || !takesVideo(lesson) || seen !== bindingView(world, course, lesson).bindingRevision) {
      throw refuse(409, 'VIDEO_BATCH_TARGET_CHANGED', '目标课时已变化');
    }
    const names = {
      id: randomUUID(),
      communityId,
      sourceLessonId: lesson.id,
      videoId: randomUUID().replaceAll('-', ''),
    };
    return { lesson, video: newVideo(names, announcedFile(file), createdAt) };
  });

  const { videos, batches, promised } = world.videoLibrary;
  for (const { lesson, video } of planned) {
    videos.unshift(video);
    promised.set(lesson.id, { video, replaces: lesson.contentUrl });
  }
  const batch: VideoBatch = {
    id: randomUUID(),
    communityId,
    courseId: course.id,
    publishMode: 'manual',
    publishState: 'none',
    publishErrorCode: null,
    cancelledAt: null,
    createdAt,
    items: planned.map(({ lesson, video }) => ({ id: randomUUID(), lessonId: lesson.id, video })),
  };
  batches.unshift(batch);
  return batch;
}

courseContentSaved.on((course, world) => {
  for (const lesson of lessonsOf(course)) {
    const video = videoByReference(world, lesson.contentUrl);
    if (video) lesson.durationSeconds = Math.ceil(video.durationSeconds);
  }
});

/** A community's videos, the lessons that they are bound to, and the batches in which they come. */
export const videoLibraryRoutes = routes({
  'GET /communities/{id}/video-assets'(request, world) {
    const { total, ...page } = pageOf(request, owned(request, world, world.videoLibrary.videos), videoView);
    return { ...page, hasMore: page.page * page.pageSize < total };
  },

  'GET /communities/{id}/video-assets/{assetId}': (request, world) => videoView(videoOf(request, world)),

  'GET /communities/{id}/video-assets/bindings/{lessonId}'({ account, params }, world) {
    const { course, lesson } = managedLesson(world, params.lessonId, account);
    return bindingView(world, course, lesson);
  },

  'POST /communities/{id}/video-assets/{assetId}/bind'(request, world) {
    const { lessonId, expectedBindingRevision, expectedAssetRevision } = request.body;
    const video = videoOf(request, world);
    const { course, lesson } = managedLesson(world, String(lessonId), request.account);
    if (!takesVideo(lesson) || video.status !== 'ready' || course.communityId !== video.communityId) {
      throw refuse(400, 'VALIDATION_ERROR', '该课时不能绑定此视频');
    }
    const { bindingRevision } = bindingView(world, course, lesson);
    if (expectedBindingRevision !== bindingRevision || expectedAssetRevision !== video.revision) {
      throw refuse(409, 'VIDEO_BINDING_CONFLICT', '课时或素材已被修改');
    }
    bindVideo(world, course, lesson, video);
    return { ...videoView(video), binding: bindingView(world, course, lesson) };
  },

  'POST /communities/{id}/video-assets/{assetId}/transferred'(request, world) {
    const video = videoOf(request, world);
    video.uploadedAt ??= world.timestamp();
    return videoView(video);
  },

  'POST /communities/{id}/video-assets/{assetId}/sync'(request, world) {
    const video = videoOf(request, world);
    const upload = uploadOf(world, video);
    if (upload) syncVideoUpload(world, upload);
    return videoView(video);
  },

  'GET /communities/{id}/video-batches': (request, world) => ({
    items: owned(request, world, world.videoLibrary.batches)
      .filter(({ courseId }) => courseId === request.query.courseId)
      .slice(0, 20)
      .map(batchView),
  }),

  'POST /communities/{id}/video-batches': (request, world) =>
    batchView(oncePerKey(request, world, () => register(request, world))),

  'GET /communities/{id}/video-batches/{batchId}': (request, world) => batchView(batchOf(request, world)),

  'POST /communities/{id}/video-batches/{batchId}/cancel'(request, world) {
    const batch = batchOf(request, world);
    batch.cancelledAt ??= world.timestamp();
    batch.publishState = 'cancelled';
    return { cancelled: true, physicalMediaDeleted: false };
  },

  // An item has one upload: asking again gives fresh credentials for the same video.
  'POST /communities/{id}/video-batches/{batchId}/items/{itemId}/upload'(request, world) {
    const { communityId, courseId, items, cancelledAt } = batchOf(request, world);
    const item = items.find(({ id }) => id === request.params.itemId);
    const { lessonId, video } = found(item, 'VIDEO_BATCH_ITEM_NOT_FOUND', '批次条目不存在');
    if (cancelledAt) throw refuse(409, 'VIDEO_BATCH_CANCELLED', '视频批次已取消');
    const opened = uploadOf(world, video);
    if (opened) return openVideoUploadView(world, opened);
    if (!lessonId || video.status !== 'intent_prepared') {
      throw refuse(409, 'VIDEO_UPLOAD_ALREADY_OPENED', '该视频已开始上传');
    }
    const file = { fileName: video.fileName, mimeType: video.mimeType, byteSize: video.fileSize };
    const upload: VideoUpload = {
      id: randomUUID(),
      accountId: request.account.id,
      requestKey: null,
      communityId,
      courseId,
      lessonId,
      ...file,
      videoId: video.videoId,
      libraryAssetId: video.id,
      objectKey: `sv/${storedName(file)}`,
      status: 'uploading',
    };
    world.courseUploads.videos.push(upload);
    videoUploadChanged.emit(upload, world);
    return openVideoUploadView(world, upload);
  },
});
