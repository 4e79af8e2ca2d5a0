/*
 * Takes course files and lesson videos from announcement to a settled status. Each route first
 * checks the caller's 'course.manage' right, directly or through a helper, and announcements are
 * validated by announcedFile. oncePerUploadKey then stores the new record in world.courseUploads
 * or finds the one that the same key made earlier. A file's status is settled by the complete
 * route once the storage has it, while videos are brought up to date through syncVideoUpload. What
 * clients get are views of these records.
 */
import { randomUUID } from 'node:crypto';

import { isOneOf, isSafeInteger } from '../../src/core/json';
import { lessonsOf } from '../../src/courses/authoring/managedCourse';
import { found, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import {
  assetGrantView,
  type CourseAsset,
  openVideoUploadView,
  syncVideoUpload,
  type UploadedFile,
  type VideoUpload,
  videoUploadChanged,
  videoUploadView,
} from '../world/courseUploads';
import { timeText } from '../world/time';
import { managedCommunity } from './communities';

type Request<Params extends string> = SandboxRequest<Params, Account>;

/**
 * A purpose becomes a folder in the object key, so a value outside this list is refused before the
 * key is built.
 */
const PURPOSES = ['cover', 'lesson_file', 'lesson_media'] as const;
/**
 * One hour, or 3,600,000 ms, counted from an asset's createdAt.
 */
const REQUEST_LIFE_MS = 60 * 60_000;
/** The safety check turns down a file with 违规 in its name, so that a refusal can be tried. */
export const verdictOn = ({ fileName }: { fileName: string }) =>
  fileName.includes('违规') ? 'rejected' : 'ready';

/**
 * Checks only what the client says about its file, since no bytes have come yet. The size must be
 * a whole number of at least 1, so an empty file is refused.
 */
export function announcedFile(body: Record<string, unknown>): UploadedFile {
  const [fileName, mimeType] = [textOf(body.fileName), textOf(body.mimeType)];
  const { byteSize } = body;
  if (!fileName || !mimeType || !isSafeInteger(byteSize, 1))
    throw refuse(400, 'VALIDATION_ERROR', '文件信息无效');
  return { fileName, mimeType, byteSize };
}

const ownerOf = ({ account, headers }: Request<never>, communityId: string) => ({
  accountId: account.id,
  communityId,
  requestKey: textOf(headers['x-idempotency-key']),
});

/** Keeps a new upload, or answers the one that its key has made before. */
function oncePerUploadKey<Upload extends CourseAsset | VideoUpload>(all: Upload[], made: Upload): Upload {
  // A null key never matches, so uploads sent without a key are each kept as new. Keys count per
  // account: two accounts may use the same one without meeting.
  const earlier = all.find(
    ({ accountId, requestKey }) =>
      requestKey !== null && requestKey === made.requestKey && accountId === made.accountId,
  );
  // The first use of a key returns the very object passed in, which lets a caller tell a new
  // upload from a repeat by comparing references.
  if (!earlier) all.push(made);
  else if (earlier.fileName !== made.fileName || earlier.byteSize !== made.byteSize) {
    throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '幂等键已用于其他内容');
  }
  return earlier ?? made;
}

/**
 * Keeps only the last ending of the client's file name, in lower case. With the stem 'abc',
 * 'Talk.MP4' gives 'abc.mp4', 'a.tar.gz' gives 'abc.gz' and 'notes' gives plain 'abc'.
 */
export const storedName = ({ fileName }: UploadedFile, stem: string = randomUUID()) =>
  stem + (/\.\w+$/.exec(fileName)?.[0].toLowerCase() ?? '');

/**
 * Finds the course by searching the chapters for the lesson. The right can be checked only
 * afterwards, because the community is known from the course; an unknown lesson is therefore
 * reported before a missing right.
 */
export function managedLesson(world: World, lessonId: string, account: Account) {
  const course = found(
    world.courses.all.find(({ chapters }) =>
      chapters.some(({ lessons }) => lessons.some(({ id }) => id === lessonId)),
    ),
    'LESSON_NOT_FOUND',
    '课时不存在',
  );
  managedCommunity(world, course.communityId, account, 'course.manage');
  // The lesson is asserted to exist because the course was chosen for containing it.
  return { course, lesson: lessonsOf(course).find(({ id }) => id === lessonId)! };
}

/**
 * The account is part of the match, so one manager can't look up an upload by the key of another,
 * even within the same community.
 */
function requestedAsset({ account, params }: Request<'id' | 'key'>, world: World): CourseAsset {
  managedCommunity(world, params.id, account, 'course.manage');
  const asset = world.courseUploads.assets.find(
    (one) => one.accountId === account.id && one.communityId === params.id && one.requestKey === params.key,
  );
  return found(asset, 'COURSE_ASSET_NOT_FOUND', '课件不存在');
}

/**
 * The lesson in the path is checked for the right and then matched again on the video, so a
 * videoId under the wrong lesson isn't found.
 */
function videoOf(request: Request<'lessonId' | 'videoId'>, world: World): VideoUpload {
  const { lessonId, videoId } = request.params;
  managedLesson(world, lessonId, request.account);
  const video = world.courseUploads.videos.find(
    (one) => one.lessonId === lessonId && one.videoId === videoId,
  );
  return found(video, 'VIDEO_UPLOAD_NOT_FOUND', '视频上传任务不存在');
}

/** The files of a course, on their way to the storage and to the video service. */
export const courseUploadRoutes = routes({
  'POST /communities/{id}/courses/assets/init'(request, world) {
    const { id: communityId } = managedCommunity(world, request.params.id, request.account, 'course.manage');
    const file = announcedFile(request.body);
    const { purpose } = request.body;
    if (!isOneOf(PURPOSES, purpose)) throw refuse(400, 'VALIDATION_ERROR', '文件用途无效');
    // The id is drawn first because it is also the stem of the object key. When the key turns out
    // to be a repeat, this id is discarded and the earlier asset is answered.
    const id = randomUUID();
    const asset = oncePerUploadKey(world.courseUploads.assets, {
      id,
      ...ownerOf(request, communityId),
      ...file,
      purpose,
      objectKey: `communities/${communityId}/courses/${purpose}/${storedName(file, id)}`,
      status: 'pending',
      createdAt: world.now(),
    });
    return assetGrantView(world, asset);
  },

  'GET /communities/{id}/courses/assets/requests/{key}': (request, world) =>
    assetGrantView(world, requestedAsset(request, world)),

  'GET /communities/{id}/courses/assets/requests/{key}/identity'(request, world) {
    const asset = requestedAsset(request, world);
    const { id, status, fileName, mimeType, byteSize, requestKey, communityId, purpose, objectKey } = asset;
    // Only a pending asset can be expired, and the limit itself counts: one created at 0 is still
    // open at 3,599,999 and expired at 3,600,000.
    const expiry = asset.createdAt + REQUEST_LIFE_MS;
    return {
      contract: 'course-asset-upload-identity-v1',
      requestKey,
      communityId,
      uploaderUserId: asset.accountId,
      purpose,
      objectKey,
      canAuthorizeUpload: false,
      canCreateNewRequest: false,
      expired: status === 'pending' && world.now() >= expiry,
      createdAt: timeText(asset.createdAt),
      requestExpiresAt: timeText(expiry),
      asset: { id, kind: 'file', status, fileName, mimeType, byteSize },
    };
  },

  // An asset whose file hasn't arrived stays pending.
  'POST /course-assets/{id}/complete'({ account, params }, world) {
    const asset = found(
      world.courseUploads.assets.find(({ id }) => id === params.id),
      'COURSE_ASSET_NOT_FOUND',
      '课件不存在',
    );
    managedCommunity(world, asset.communityId, account, 'course.manage');
    // Calling this again after the verdict changes nothing, since the status has left 'pending'.
    if (asset.status === 'pending' && world.storage.arrived(asset.objectKey)) {
      asset.status = verdictOn(asset);
    }
    return assetGrantView(world, asset);
  },

  'POST /course-lessons/{lessonId}/vod/uploads'(request, world) {
    const { course } = managedLesson(world, request.params.lessonId, request.account);
    const file = announcedFile(request.body);
    // The videoId is a UUID without its hyphens, 32 characters long. The object key gets a stem of
    // its own, so neither id can be read from it.
    const made: VideoUpload = {
      id: randomUUID(),
      ...ownerOf(request, course.communityId),
      ...file,
      courseId: course.id,
      lessonId: request.params.lessonId,
      videoId: randomUUID().replaceAll('-', ''),
      libraryAssetId: randomUUID(),
      objectKey: `sv/${storedName(file)}`,
      status: 'uploading',
    };
    const video = oncePerUploadKey(world.courseUploads.videos, made);
    // A repeated key answers the earlier upload without announcing it a second time.
    if (video === made) videoUploadChanged.emit(video, world);
    return openVideoUploadView(world, video);
  },

  'GET /course-lessons/{lessonId}/vod/uploads/{videoId}': (request, world) =>
    videoUploadView(videoOf(request, world)),

  'POST /course-lessons/{lessonId}/vod/uploads/{videoId}/refresh': (request, world) =>
    openVideoUploadView(world, videoOf(request, world)),

  'POST /course-lessons/{lessonId}/vod/uploads/{videoId}/sync'(request, world) {
    const video = videoOf(request, world);
    // The sync must come before the view, which would otherwise show the upload as it was.
    syncVideoUpload(world, video);
    return videoUploadView(video);
  },
});
