import { createEvent } from '../events';
import { addToWorld, type World } from '../world';

export interface UploadedFile {
  fileName: string;
  mimeType: string;
  byteSize: number;
}

interface Upload extends UploadedFile {
  id: string;
  accountId: string;
  communityId: string;
  /** The key of the request that made it, if that had one. */
  requestKey: string | null;
  objectKey: string;
}

/** A cover, an audio file or a document of a course. */
export interface CourseAsset extends Upload {
  purpose: 'cover' | 'lesson_file' | 'lesson_media';
  status: 'pending' | 'ready' | 'rejected';
  createdAt: number;
}

/** A lesson's video at the video service. */
export interface VideoUpload extends Upload {
  courseId: string;
  lessonId: string;
  videoId: string;
  libraryAssetId: string;
  status: 'uploading' | 'processing' | 'ready' | 'failed';
  isNoticed?: boolean;
}

/** A video upload was registered, or its status has changed. */
export const videoUploadChanged = createEvent<VideoUpload>();

const announced = ({ objectKey, mimeType, byteSize }: Upload) => ({ objectKey, mimeType, byteSize });

/** An asset's grant. A pending one gets a fresh target each time. */
export function assetGrantView({ storage }: World, asset: CourseAsset) {
  const { id, status, fileName, mimeType, byteSize, purpose, objectKey } = asset;
  const isPublic = purpose === 'cover';
  const reference = isPublic ? storage.publicUrl(objectKey) : `oss://${objectKey}`;
  const assetUrl = status === 'ready' ? reference : null;
  const closed = { method: 'PUT', uploadUrl: null, headers: {}, objectKey, expiresAt: null };
  return {
    asset: { id, status, fileName, mimeType, byteSize, publicUrl: assetUrl },
    purpose,
    upload: status === 'pending' ? storage.grant({ ...announced(asset), isPublic }) : closed,
    assetUrl,
  };
}

const PROVIDER_STATUS = {
  uploading: 'Uploading',
  processing: 'Transcoding',
  ready: 'Normal',
  failed: 'TranscodeFail',
};

export function videoUploadView(video: VideoUpload) {
  const { id, courseId, lessonId, videoId, fileName, mimeType, byteSize, status, libraryAssetId } = video;
  const atProvider = { provider: 'aliyun', videoId, status, providerStatus: PROVIDER_STATUS[status] };
  return {
    libraryAssetId,
    upload: { id, courseId, lessonId, fileName, mimeType, fileSize: byteSize, ...atProvider },
    credentials: null,
  };
}

/** The same with fresh credentials, for as long as the file is awaited. */
export const openVideoUploadView = ({ storage }: World, video: VideoUpload) => ({
  ...videoUploadView(video),
  credentials: video.status === 'uploading' ? storage.grantVideo(announced(video)) : null,
});

/** The video service fails on a file with this in its name, so that a failure can be tried. */
const BROKEN = '损坏';

/** The video service notices a file only a while after it has arrived: here, when it's asked again. */
export function syncVideoUpload(world: World, video: VideoUpload): void {
  if (video.status !== 'uploading' || !world.storage.arrived(video.objectKey)) return;
  if (!video.isNoticed) {
    video.isNoticed = true;
    return;
  }
  function become(status: VideoUpload['status']): void {
    video.status = status;
    videoUploadChanged.emit(video, world);
  }
  become('processing');
  world.later.add('video processing', (verdict) =>
    become(verdict === 'approved' && !video.fileName.includes(BROKEN) ? 'ready' : 'failed'),
  );
}

declare module '../world' {
  interface World {
    courseUploads: { assets: CourseAsset[]; videos: VideoUpload[] };
  }
}

addToWorld('courseUploads', () => ({ assets: [], videos: [] }));
