/*
 * Takes an upload through its server asset: `sendAsset` creates the asset and transfers the file,
 * while `queryAsset` and `queryIdentity` ask about one that may already exist and transfer
 * nothing. An asset id learned from the server is stored through `run.remember` before the outcome
 * is shown, so an interrupted task can go on from its record. A ready URL ends the way in
 * `run.accept`.
 */
import { fieldsOf } from '../../../../core/request/apiError';
import { readCourseAssetIdentity } from '../../../uploads/courseAssetIdentity';
import {
  type BeforeSending,
  completeCourseAsset,
  courseAssetRecoveryEnabled,
  initCourseAsset,
  recoverCourseAsset,
} from '../../../uploads/courseAssets';
import type { InspectedCourseFile } from '../../../uploads/inspectCourseFile';
import { putCourseFile } from '../../../uploads/putCourseFile';
import { CourseAssetNotReadyError } from '../../../uploads/uploadErrors';
import { type IOSCourseUploadRecord, isOwnedKind, purposeOf } from './uploadRecord';
import type { UploadRun } from './uploadRun';

/** Answers the record when the file was sent, and null when the asset was ready without it. */
export async function sendAsset(
  run: UploadRun,
  held: IOSCourseUploadRecord,
  file: InspectedCourseFile,
  beforeSending?: BeforeSending,
) {
  const { context, kind, signal } = run;
  // A key is sent only for a record made while recovery was enabled. `recoverAsset` later uses
  // that same key to find the asset if the reply is lost.
  const requestKey = held.recoveryApi && held.key;
  const { asset, upload, assetUrl } = await initCourseAsset(
    file,
    purposeOf(kind),
    context,
    signal,
    requestKey,
    beforeSending,
  );
  // The id is stored before the transfer starts. If the transfer fails, `queryAsset` can still ask
  // about the asset by its id.
  const record = await run.remember({ ...held, assetId: asset.id });
  if (assetUrl) {
    await run.accept(record, assetUrl);
    return null;
  }
  // There is neither a finished URL nor an address to send to. The id is already stored, so the
  // record can still be queried.
  if (!upload) throw new CourseAssetNotReadyError(true);
  run.show({ status: 'uploading' });
  await putCourseFile(file, upload.uploadUrl, upload.headers, signal, run.onProgress);
  return record;
}

export async function queryAsset(run: UploadRun, record: IOSCourseUploadRecord): Promise<void> {
  const { context, kind, signal } = run;
  if (record.assetId) {
    // Covers have no owner in their record, so there is nothing to pass for comparison.
    const expected = isOwnedKind(kind) ? record : undefined;
    const readyUrl = await completeCourseAsset(record.assetId, purposeOf(kind), context, signal, expected);
    // A URL that was once accepted isn't replaced by a different one. For a cover this is the
    // check that counts, as the store doesn't compare its record with the earlier one.
    if (record.readyUrl && record.readyUrl !== readyUrl)
      throw new Error('原课件地址已有变化，请先核对媒体记录');
    return run.accept(record, readyUrl);
  }
  if (!record.recoveryApi) return run.show({ message: '原上传授权结果未知，请先核查媒体记录，不要重复创建' });
  if (courseAssetRecoveryEnabled()) return recoverAsset(run, record);
  run.show({ status: 'unknown', message: '原素材查询暂未开放，请保留上传记录' });
}

/** Looks for the asset of a grant whose reply never came. */
async function recoverAsset(run: UploadRun, held: IOSCourseUploadRecord): Promise<void> {
  let grant;
  try {
    grant = await recoverCourseAsset(held.key, purposeOf(run.kind), run.context, held, run.signal);
  } catch (error) {
    // A 404 leaves the record untouched, so the same query can be repeated. A 410 is remembered as
    // expired. Any other error goes on to the caller, since it says nothing about the asset.
    const { status } = fieldsOf(error);
    if (status !== 404 && status !== 410) throw error;
    if (status === 410) await run.remember({ ...held, recoveryExpired: true });
    const message =
      status === 410
        ? '原上传授权已过期，素材身份仍待核对；原记录保留，不会创建或上传另一任务'
        : '暂未查到原素材任务，请稍后再次查询；原记录保留，不会重新创建';
    return run.show({ status: 'unknown', message });
  }
  // With the id stored, the next query goes through `completeCourseAsset` and no longer through
  // recovery.
  const record = await run.remember({ ...held, assetId: grant.asset.id, recoveryExpired: false });
  if (grant.assetUrl) return run.accept(record, grant.assetUrl);
  run.show(
    grant.asset.status === 'rejected'
      ? { status: 'failed', message: '原文件处理未通过，请保留记录核对；不会重新上传' }
      : { status: 'processing', message: '已找回原素材任务，仍待上传或处理；不会自动重新传输文件' },
  );
}

export async function queryIdentity(run: UploadRun, record: IOSCourseUploadRecord): Promise<void> {
  const { context, kind, signal } = run;
  const found = await readCourseAssetIdentity(
    record.key,
    purposeOf(kind),
    context,
    record,
    signal,
    record.assetId,
  );
  // An expiry noted earlier stays, even if this answer doesn't report one.
  const recoveryExpired = record.recoveryExpired === true || found.expired;
  // `identityOnly` marks a record whose asset was merely identified. `isSettledBy` doesn't count
  // such a record of an owned kind as settled, even with a ready URL.
  await run.remember({ ...record, assetId: found.assetId, identityOnly: true, recoveryExpired });
  run.show({
    status: 'unknown',
    message: '已核对原素材身份；尚未确认文件完成、传输停止或可重新上传，请保留原任务继续核对',
  });
}
