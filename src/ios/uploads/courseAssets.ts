import { isAhead } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { financialRequest } from '../../core/finance/financialRequest';
import { shutFlag } from '../../core/release/shutFlag';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import {
  checkedAssetRecovery,
  type CourseAssetPurpose,
  grantExpiry,
  readCompletedAsset,
  readUploadGrant,
  type UploadGrant,
} from './assetGrant';
import type { FileDescription } from './inspectCourseFile';
import { activeUpload } from './uploadErrors';
import { type CourseWriteContext, verifyCourseWrite } from './verifyCourseWrite';

/** With this on, a grant is asked for under a key, by which it can be asked for again. */
export const courseAssetRecoveryEnabled = shutFlag('courseAssetRecoveryEnabled');

function requireAssetRecovery(): void {
  ensure(courseAssetRecoveryEnabled(), '原素材查询暂未开放，请保留上传记录');
}

const assetsPath = ({ communityId }: CourseWriteContext) =>
  `/communities/${encodeURIComponent(communityId)}/courses/assets`;

export const assetRequestPath = (context: CourseWriteContext, requestKey: string) =>
  `${assetsPath(context)}/requests/${encodeURIComponent(requestKey)}`;

/** Runs once the right is proved, right before the request leaves. */
export type BeforeSending = () => Promise<unknown>;

/** One request after a fresh proof of the right. `gate` throws for a path that is shut, also if it shuts halfway. */
export async function checkedAssetRequest(
  context: CourseWriteContext,
  path: string,
  options: ApiRequestOptions & { signal: AbortSignal },
  gate = () => {},
  beforeSending?: BeforeSending,
): Promise<unknown> {
  gate();
  await verifyCourseWrite(context, options.signal);
  gate();
  await beforeSending?.();
  const reply = await financialRequest(context, path, { ...options, retryCount: 0 });
  activeUpload(options.signal);
  gate();
  return reply;
}

/** Asks for the permission to upload. Under a key that was used before, the asset may be settled already. */
export async function initCourseAsset(
  file: FileDescription,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  signal: AbortSignal,
  requestKey?: string,
  beforeSending?: BeforeSending,
): Promise<UploadGrant> {
  const { fileName, mimeType, byteSize } = file;
  if (requestKey) requireAssetRecovery();
  const options = {
    method: 'POST',
    body: JSON.stringify({ fileName, mimeType, byteSize, purpose }),
    signal,
    ...(requestKey && { headers: { 'x-idempotency-key': requestKey } }),
  };
  const path = `${assetsPath(context)}/init`;
  const reply = await checkedAssetRequest(context, path, options, undefined, beforeSending);
  if (requestKey) {
    const original = checkedAssetRecovery(reply, purpose, context, file);
    if (original.asset.status !== 'pending') return original;
    ensure(isAhead(grantExpiry(reply)), '上传授权已过期，请保留原任务后查询');
  }
  return readUploadGrant(reply, purpose, context);
}

/** Has the server check the uploaded file, and answers its reference once it's ready. */
export async function completeCourseAsset(
  assetId: string,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  signal: AbortSignal,
  record?: FileDescription,
): Promise<string> {
  const path = `/course-assets/${encodeURIComponent(assetId)}/complete`;
  const reply = await checkedAssetRequest(context, path, { method: 'POST', signal });
  if (record) checkedAssetRecovery(reply, purpose, context, record);
  return readCompletedAsset(reply, assetId, purpose, context);
}

/** Finds the asset that was made for an earlier request. */
export async function recoverCourseAsset(
  requestKey: string,
  purpose: CourseAssetPurpose,
  context: CourseWriteContext,
  record: FileDescription,
  signal: AbortSignal,
): Promise<UploadGrant> {
  const path = assetRequestPath(context, requestKey);
  const reply = await checkedAssetRequest(context, path, { signal }, requireAssetRecovery);
  return checkedAssetRecovery(reply, purpose, context, record);
}
