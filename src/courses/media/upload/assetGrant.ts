import { isAhead } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { isTextRecord, recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import type { UploadLease } from '../transferCourseFile';
import type { CourseUploadRecord } from './uploadRecord';
import type { UploadSlot } from './uploadSlot';

/** What the server says of a cover, an audio file or a document. */
export interface AssetGrant {
  assetId: string;
  objectKey: string;
  status: 'pending' | 'ready' | 'rejected';
  /** Only a ready asset has one. */
  reference: string | null;
  /** Where the file may be sent now, if anywhere. */
  lease: UploadLease | null;
}

const identityOf = (slot: UploadSlot, record: CourseUploadRecord) =>
  is.record({
    purpose: is.equal(slot.purpose),
    asset: is.record({
      id: is.either(isFilledText).where((id) => id === (record.assetId ?? id)),
      fileName: is.equal(record.fileName),
      mimeType: is.equal(record.mimeType),
      byteSize: is.equal(record.byteSize),
    }),
    upload: is.record({
      objectKey: is.either(slot.isObjectKey).where((key) => key === (record.objectKey ?? key)),
    }),
  });

/** The unchecked parts of a reply, with the ids if it's about the recorded file. */
function partsOf(reply: unknown, slot: UploadSlot, record: CourseUploadRecord) {
  const { asset, upload, assetUrl } = recordOf(reply);
  const identity = identityOf(slot, record).read(reply);
  return { identity, asset: recordOf(asset), upload: recordOf(upload), assetUrl };
}

export function readAssetGrant(reply: unknown, slot: UploadSlot, record: CourseUploadRecord): AssetGrant {
  const { identity, asset, upload, assetUrl } = partsOf(reply, slot, record);
  const status = is.oneOf(['pending', 'ready', 'rejected']).read(asset.status);
  if (!identity || !status || upload.method !== 'PUT') {
    throw new NonpaymentInputError('原课件身份或所属社群不匹配，记录已保留');
  }
  const ids = { assetId: nativeEntityId(identity.asset.id), objectKey: identity.upload.objectKey };
  const { uploadUrl: url, headers, expiresAt } = upload;
  if (!isTextRecord(headers)) throw new NonpaymentInputError('课件上传凭据格式不可验证');
  if (status !== 'pending' && (url !== null || expiresAt !== null || Object.keys(headers).length > 0)) {
    throw new NonpaymentInputError('课件终态不应包含上传凭据，已停止传输');
  }
  if (status === 'ready') {
    if (!isFilledText(assetUrl) || assetUrl !== asset.publicUrl)
      throw new NonpaymentInputError('课件就绪引用不匹配');
    return { ...ids, status, reference: readyReference(assetUrl, ids.objectKey, slot), lease: null };
  }
  if (assetUrl !== null || asset.publicUrl !== null)
    throw new NonpaymentInputError('未就绪课件不能提供可关联地址');
  const lease = isFilledText(url) && isAhead(expiresAt) ? { url, headers } : null;
  return { ...ids, status, reference: null, lease };
}

/** The answer to a request without a key, which has to bring a target. */
export function readUnkeyedGrant(reply: unknown, slot: UploadSlot, record: CourseUploadRecord) {
  const { identity, upload } = partsOf(reply, slot, record);
  const { method, uploadUrl: url, headers = {}, expiresAt } = upload;
  const hasExpired = Boolean(expiresAt) && !isAhead(expiresAt);
  if (!identity || method !== 'PUT' || !isFilledText(url) || !isTextRecord(headers) || hasExpired) {
    throw new NonpaymentInputError('文件上传授权与当前社群不匹配或已过期');
  }
  const {
    asset,
    upload: { objectKey },
  } = identity;
  return { assetId: nativeEntityId(asset.id), objectKey, lease: { url, headers } };
}

/** The reference of an asset without a key, from the answer to its completion. */
export function readUnkeyedCompletion(reply: unknown, slot: UploadSlot, record: CourseUploadRecord): string {
  const { identity, asset, assetUrl } = partsOf(reply, slot, record);
  if (!identity || !record.objectKey || asset.status !== 'ready' || !isFilledText(assetUrl)) {
    throw new NonpaymentInputError('文件仍在处理或结果尚未确认，请保留这次上传，稍后再查看');
  }
  return readyReference(assetUrl, record.objectKey, slot);
}

/** A cover is public. A lesson's file must never be. */
function readyReference(assetUrl: string, objectKey: string, { kind }: UploadSlot): string {
  if (kind === 'cover') verifyCourseUploadUrl(assetUrl);
  else if (assetUrl !== `oss://${objectKey}`)
    throw new NonpaymentInputError('私有课件引用不匹配，已拒绝公开地址');
  return assetUrl;
}
