import { isAhead } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { isTextRecord, recordOf } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';
import type { FileDescription } from './inspectCourseFile';
import { CourseAssetNotReadyError } from './uploadErrors';
import type { CourseWriteContext } from './verifyCourseWrite';

export type CourseAssetPurpose = 'cover' | 'lesson_media' | 'lesson_file';

export const assetId = is.matching(/^[\w-]{1,160}$/);
export const assetStatus = is.oneOf(['pending', 'ready', 'rejected']);
export type CourseAssetStatus = Checked<typeof assetStatus>;

/** What the object keys of a community's assets of this purpose begin with. */
export const assetPrefix = (
  { communityId }: Pick<CourseWriteContext, 'communityId'>,
  purpose: CourseAssetPurpose,
) => `communities/${communityId}/courses/${purpose}/`;

/** The fields of an asset that was made for this file. The server trims the name. */
export const assetFieldsOf = (file: FileDescription) => ({
  id: assetId,
  fileName: is.equal(file.fileName.trim()),
  mimeType: is.equal(file.mimeType),
  byteSize: is.equal(file.byteSize),
  status: assetStatus,
});

/** An asset that a reply was proved to be about. Only a pending one has `upload`, where its bytes go. */
export interface UploadGrant {
  asset: { id: string; status: CourseAssetStatus };
  upload?: UploadTarget;
  assetUrl?: string;
}

const uploadTarget = is.record({
  method: is.equal('PUT'),
  uploadUrl: isFilledText,
  objectKey: is.string,
  headers: is.readBy((headers) => (isTextRecord(headers) ? headers : {})),
});
type UploadTarget = Checked<typeof uploadTarget>;

/** The end of a grant as the server wrote it, if it names one. */
export const grantExpiry = (reply: unknown): unknown => recordOf(recordOf(reply).upload).expiresAt;

export function readUploadGrant(
  reply: unknown,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
): UploadGrant {
  const { asset, upload } = is
    .record({
      purpose: is.equal(purpose),
      asset: is.record({ id: isFilledText }),
      upload: uploadTarget.where(({ objectKey }) => objectKey.startsWith(assetPrefix(context, purpose))),
    })
    .require(reply, () => new Error('上传授权与当前课程不匹配'));
  const expiresAt = grantExpiry(reply);
  if (expiresAt && !isAhead(expiresAt)) throw new Error('上传授权已过期');
  return { asset: { id: asset.id, status: 'pending' }, upload };
}

/** Proves that a reply is about the very file that the upload record describes. */
export function checkedAssetRecovery(
  reply: unknown,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  record: FileDescription,
): UploadGrant {
  const { asset, upload, assetUrl } = is
    .record({
      purpose: is.equal(purpose),
      asset: is.record(assetFieldsOf(record)),
      upload: is.record({ method: is.equal('PUT'), objectKey: is.string }),
      assetUrl: is.readBy(textOf),
    })
    .where(({ asset: { id }, upload: { objectKey } }) => {
      const stem = `${assetPrefix(context, purpose)}${id}.`;
      return objectKey.startsWith(stem) && /^[a-z\d]+$/i.test(objectKey.slice(stem.length));
    })
    .require(reply, () => new Error('原素材响应与上传记录不匹配'));
  if (asset.status !== 'ready') return { asset };
  ensure(assetUrl === `oss://${upload.objectKey}`, '原素材私有地址不匹配');
  return { asset, assetUrl };
}

/** The reference of a completed asset. Only a cover may have a public one. */
export function readCompletedAsset(
  reply: unknown,
  id: string,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
): string {
  const mismatch = () => new Error('课件校验响应不匹配');
  is.record({ purpose: is.equal(purpose), asset: is.record({ id: is.equal(id) }) }).require(reply, mismatch);
  const { asset, assetUrl } = recordOf(reply);
  const status = assetStatus.require(
    recordOf(asset).status,
    () => new Error('课件处理状态暂未确认，请稍后查询原任务'),
  );
  if (status !== 'ready') throw new CourseAssetNotReadyError(status === 'rejected');
  if (!isFilledText(assetUrl)) throw mismatch();
  if (purpose !== 'cover' && !assetUrl.startsWith(`oss://${assetPrefix(context, purpose)}`)) {
    throw new Error('私有课件地址不匹配，已拒绝公开地址');
  }
  return assetUrl;
}
