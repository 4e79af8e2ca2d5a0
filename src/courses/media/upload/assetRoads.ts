import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type AssetGrant, readAssetGrant, readUnkeyedCompletion, readUnkeyedGrant } from './assetGrant';
import type { CourseUploadOutcome, Sending, UploadRoad, UploadRun } from './createUploadRun';
import { transmit } from './transmit';
import type { CourseUploadRecord } from './uploadRecord';

function requestGrant({ slot, post }: UploadRun, record: CourseUploadRecord, key?: string) {
  const { fileName, mimeType, byteSize } = record;
  const body = { fileName, mimeType, byteSize, purpose: slot.purpose };
  return post(`/communities/${slot.communityId}/courses/assets/init`, { key, body });
}

const complete = ({ post }: UploadRun, assetId: string) => post(`/course-assets/${assetId}/complete`);

/** Covers, audio and documents. The grant is asked for once; after that it's looked up by the record's key. */
export function keyedAssetRoad(run: UploadRun): UploadRoad {
  const { slot, ports } = run;

  async function lookUp(record: CourseUploadRecord): Promise<AssetGrant> {
    await run.authorize();
    const reply = await run.get(`/communities/${slot.communityId}/courses/assets/requests/${record.key}`);
    return readAssetGrant(reply, slot, record);
  }

  function requireTransferStopped({ transferState, transferAuthority = '' }: CourseUploadRecord): void {
    if (transferState === 'running' && !ports.transferStopped(transferAuthority)) {
      throw new NonpaymentInputError('原传输是否停止尚未确认，只能查询原任务，不能重复传输');
    }
  }

  const withGrant = (record: CourseUploadRecord, { assetId, objectKey }: AssetGrant) => ({
    ...record,
    assetId,
    objectKey,
    reference: undefined,
  });

  async function adopt(record: CourseUploadRecord, grant: AssetGrant): Promise<CourseUploadOutcome> {
    if (grant.reference) return run.ready(withGrant(record, grant), grant.reference);
    await run.write(withGrant(record, grant));
    return { stage: grant.status, reference: null };
  }

  async function query(record: CourseUploadRecord): Promise<CourseUploadOutcome> {
    const grant = await lookUp(record);
    if (grant.status !== 'pending' || record.transferState === 'idle') return adopt(record, grant);
    requireTransferStopped(record);
    return adopt(record, readAssetGrant(await complete(run, grant.assetId), slot, record));
  }

  async function sendIfPending(record: CourseUploadRecord, grant: AssetGrant, sending: Sending) {
    const outcome = await adopt(record, grant);
    if (outcome.stage !== 'pending') return outcome;
    if (!grant.lease) throw new NonpaymentInputError('原课件上传授权不可用或已过期，请查询原任务');
    return query(await transmit(run, withGrant(record, grant), grant.lease, sending));
  }

  return {
    query,
    async start(record, sending) {
      const grant = readAssetGrant(await requestGrant(run, record, record.key), slot, record);
      return sendIfPending(record, grant, sending);
    },
    async resume(record, sending) {
      requireTransferStopped(record);
      return sendIfPending(record, await lookUp(record), sending);
    },
  };
}

/** The same files in a build without recovery: a grant that got lost can't be had again. */
export function unkeyedAssetRoad(run: UploadRun): UploadRoad {
  async function query(record: CourseUploadRecord): Promise<CourseUploadOutcome> {
    await run.authorize();
    if (!record.assetId) throw new NonpaymentInputError('原上传授权结果未知，请核查原任务，不会重新创建');
    return run.ready(record, readUnkeyedCompletion(await complete(run, record.assetId), run.slot, record));
  }

  return {
    query,
    async start(record, sending) {
      const { lease, ...ids } = readUnkeyedGrant(await requestGrant(run, record), run.slot, record);
      const granted = await run.write({ ...record, ...ids });
      return query(await transmit(run, granted, lease, sending));
    },
  };
}
