/*
 * Finds out which asset an earlier request key led to, and answers only its id, status and expiry.
 * readCourseAssetIdentity sends the lookup through checkedAssetRequest, has
 * parseCourseAssetIdentity compare the reply with the request, the context and the file's
 * description, and then proves the course right once more. A reply that differs in one of the
 * compared points throws, so a caller gets a matching identity or none.
 */
import { isDateTime } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { isRecord, isSafeInteger } from '../../core/json';
import { shutFlag } from '../../core/release/shutFlag';
import { is } from '../../core/shape';
import { courseFileExtension } from '../../courses/media/courseFileRules';
import { assetFieldsOf, assetPrefix, type CourseAssetPurpose, type CourseAssetStatus } from './assetGrant';
import { assetRequestPath, checkedAssetRequest } from './courseAssets';
import type { FileDescription } from './inspectCourseFile';
import { type CourseWriteContext, verifyCourseWrite } from './verifyCourseWrite';

/** With this on, the asset of an earlier request can be looked up without any permission to upload. */
export const courseAssetIdentityEnabled = shutFlag('courseAssetIdentityEnabled');

export interface CourseAssetIdentity {
  assetId: string;
  status: CourseAssetStatus;
  /**
   * Can be true only while `status` is pending; the parser refuses the other combinations.
   */
  expired: boolean;
}

/**
 * One hour. The two times of a reply must lie exactly this far apart, so 00:00:00 to 00:59:59 is
 * refused.
 */
const REQUEST_LIFE_MS = 3_600_000;
/** An answer that only identifies must carry nothing that reaches the file. */
const FORBIDDEN_FIELDS = ['upload', 'publicUrl', 'credentials', 'headers', 'assetUrl'];

export function parseCourseAssetIdentity(
  reply: unknown,
  requestKey: string,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  record: FileDescription,
  expectedAssetId?: string,
): CourseAssetIdentity {
  ensure(isRecord(reply) && isRecord(reply.asset), '返回的资料暂时无法确认，请刷新核对');
  // Looked up in the raw reply, because the record below doesn't name these fields. `in` also
  // finds a field whose value is null.
  const isBare = !('publicUrl' in reply.asset) && FORBIDDEN_FIELDS.every((name) => !(name in reply));
  // Without a known extension the reply is refused below, since there'd be no object key to
  // compare with.
  const extension = courseFileExtension(purpose === 'lesson_media' ? 'audio' : 'file', record.mimeType);
  // The object key has to match as a whole: asset a of community c, an audio/mpeg file for
  // lesson_media, must have communities/c/courses/lesson_media/a.mp3. Without an expected id, the
  // reply's own id is taken, but it still has to fit that key.
  const identity = is
    .record({
      contract: is.equal('course-asset-upload-identity-v1'),
      requestKey: is.equal(requestKey),
      communityId: is.equal(context.communityId),
      uploaderUserId: is.equal(context.accountId),
      purpose: is.equal(purpose),
      canAuthorizeUpload: is.equal(false),
      canCreateNewRequest: is.equal(false),
      objectKey: is.string,
      expired: is.boolean,
      createdAt: isDateTime,
      requestExpiresAt: isDateTime,
      asset: is.record({ ...assetFieldsOf(record), kind: is.equal('file') }),
    })
    .where(
      ({ asset, objectKey, expired, createdAt, requestExpiresAt }) =>
        isBare &&
        extension !== undefined &&
        isSafeInteger(asset.byteSize, 1) &&
        asset.id === (expectedAssetId ?? asset.id) &&
        objectKey === `${assetPrefix(context, purpose)}${asset.id}.${extension}` &&
        (!expired || asset.status === 'pending') &&
        Date.parse(requestExpiresAt) - Date.parse(createdAt) === REQUEST_LIFE_MS,
    )
    .require(reply, () => new Error('原素材身份与上传记录不一致，请保留原任务核对'));
  return { assetId: identity.asset.id, status: identity.asset.status, expired: identity.expired };
}

function requireAssetIdentity(): void {
  ensure(courseAssetIdentityEnabled(), '原素材身份只读核对暂未开放，请保留记录');
}

export async function readCourseAssetIdentity(
  requestKey: string,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  record: FileDescription,
  signal: AbortSignal,
  expectedAssetId?: string,
): Promise<CourseAssetIdentity> {
  const path = `${assetRequestPath(context, requestKey)}/identity`;
  const reply = await checkedAssetRequest(context, path, { signal }, requireAssetIdentity);
  const identity = parseCourseAssetIdentity(reply, requestKey, purpose, context, record, expectedAssetId);
  // The right may have been lost while the reply was on its way, so the identity is held back
  // until it's proved again.
  await verifyCourseWrite(context, signal);
  return identity;
}
