import { haveDistinctIds } from '../../../core/areDistinct';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { entityId, errorCode, timestamp } from '../videoShapes';

export const VIDEO_STATUS_LABELS = {
  intent_prepared: '准备上传',
  creating: '创建中',
  creation_unknown: '状态待核对',
  uploading: '上传中',
  processing: '处理中',
  ready: '已就绪',
  failed: '处理失败',
} as const;

export const isDuration = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

const videoAsset = is.record({
  id: entityId,
  title: is.text(0, 500),
  fileName: is.filled(500),
  fileSize: is.integer(0),
  durationSeconds: isDuration,
  status: is.keyOf(VIDEO_STATUS_LABELS),
  revision: is.integer(1),
  sourceLessonId: is.nullable(entityId),
  errorCode,
  uploadedAt: is.nullable(timestamp),
  createdAt: timestamp,
  updatedAt: timestamp,
});

/** A video of a community's library. */
export type CourseVideoAsset = Checked<typeof videoAsset>;

export const unreadableAsset = refusal('素材信息未能正确读取，请刷新后重试');

export const readCourseVideoAsset = (value: unknown) => videoAsset.require(value, unreadableAsset);

const assetPage = (page: number, pageSize: number) =>
  is.record({
    page: is.equal(page),
    pageSize: is.equal(pageSize),
    hasMore: is.boolean,
    items: is.list(videoAsset, 0, pageSize).where(haveDistinctIds),
  });

/** The library tells no total, only whether another page follows. */
export type VideoAssetPage = Checked<typeof assetPage>;

export const readVideoAssetPage = (value: unknown, page: number, pageSize: number) =>
  assetPage(page, pageSize).require(value, unreadableAsset);

/** A lesson can't take a video whose duration is unknown. */
export const isUsableVideo = ({ status, durationSeconds }: CourseVideoAsset): boolean =>
  status === 'ready' && durationSeconds > 0;

export const videoName = ({ title, fileName }: CourseVideoAsset): string => title || fileName;
