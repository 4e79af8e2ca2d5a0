import { nativeEntityId } from '../../../core/ids';
import { isOneOf, isRecord, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { type CourseFileInfo, type CourseFileKind, verifyCourseFile } from '../courseFileRules';
import { isVideoId } from '../mediaNames';
import type { UploadSlot } from './uploadSlot';

const TRANSFER_STATES = ['idle', 'running', 'stopped'] as const;

export type RecordedFile = Omit<CourseFileInfo, 'uri'>;

/** An upload from before its first request until the course is seen to hold it. */
export interface CourseUploadRecord extends RecordedFile {
  /** Version 2 is that of an asset that can be asked for by `key`. It alone has the next four fields. */
  version: 1 | 2;
  accountId?: string;
  apiOrigin?: string;
  transferState?: (typeof TRANSFER_STATES)[number];
  /** It names the latest PUT, so that the phone can be asked whether that one has stopped. */
  transferAuthority?: string;
  key: string;
  communityId: string;
  courseId: string;
  lessonId: string;
  kind: CourseFileKind;
  assetId?: string;
  objectKey?: string;
  videoId?: string;
  /** What the course is to be saved with, once the upload is ready. */
  reference?: string;
}

const SLOT_FIELDS = ['communityId', 'courseId', 'lessonId', 'kind'] as const;
const FILE_FIELDS = ['fileName', 'mimeType', 'byteSize', 'fingerprint'] as const;
const V1_FIELDS = [
  'version',
  'key',
  ...SLOT_FIELDS,
  ...FILE_FIELDS,
  'assetId',
  'objectKey',
  'videoId',
  'reference',
];
const V2_FIELDS = [...V1_FIELDS, 'accountId', 'apiOrigin', 'transferState', 'transferAuthority'];

export function newUploadRecord(slot: UploadSlot, key: string, file: RecordedFile): CourseUploadRecord {
  const { accountId, apiOrigin, communityId, courseId, lessonId, kind } = slot;
  const { fileName, mimeType, byteSize, fingerprint } = file;
  const common = { key, communityId, courseId, lessonId, kind, fileName, mimeType, byteSize, fingerprint };
  return slot.recovery
    ? { version: 2, accountId, apiOrigin, transferState: 'idle', ...common }
    : { version: 1, ...common };
}

export const isRecordedFile = (record: RecordedFile, file: RecordedFile): boolean =>
  FILE_FIELDS.every((field) => record[field] === file[field]);

const unverifiable = refusal('原上传记录不可验证，已停止新建任务');

export function readUploadRecord(stored: unknown, slot: UploadSlot): CourseUploadRecord {
  if (!isRecord(stored) || !isOfSlot(stored, slot)) throw unverifiable();
  const transfer = readTransfer(stored, slot);
  const record = {
    ...newUploadRecord(slot, nativeEntityId(stored.key), readFile(stored, slot)),
    ...transfer,
  };

  const { assetId, objectKey, videoId, reference } = stored;
  if (assetId !== undefined) record.assetId = nativeEntityId(assetId);
  if (slot.isObjectKey(objectKey)) record.objectKey = objectKey;
  else if (objectKey !== undefined) throw new NonpaymentInputError('原课件路径不可验证');
  if (isVideoId(videoId)) record.videoId = videoId;
  else if (videoId !== undefined) throw new NonpaymentInputError('原视频任务不可验证');
  if (reference !== undefined) record.reference = is.string.require(reference, unverifiable);
  return record;
}

function isOfSlot(stored: JsonRecord, slot: UploadSlot): boolean {
  const fields = stored.version === 2 ? V2_FIELDS : V1_FIELDS;
  return (
    isOneOf([1, 2], stored.version) &&
    Object.keys(stored).every((field) => fields.includes(field)) &&
    SLOT_FIELDS.every((field) => stored[field] === slot[field])
  );
}

function readTransfer(
  stored: JsonRecord,
  slot: UploadSlot,
): Pick<CourseUploadRecord, 'transferState' | 'transferAuthority'> {
  const { version, accountId, apiOrigin, transferState, transferAuthority } = stored;
  if (version === 1 && !slot.recovery) return {};
  const isOwn = slot.recovery && accountId === slot.accountId && apiOrigin === slot.apiOrigin;
  if (!isOwn || !isOneOf(TRANSFER_STATES, transferState)) {
    throw new NonpaymentInputError('原上传记录的账号、服务或恢复能力无法确认，记录已保留');
  }
  const has = (field: string) => stored[field] !== undefined;
  const isCoherent =
    has('assetId') === has('objectKey') &&
    (has('assetId') || !has('reference')) &&
    has('transferAuthority') === (transferState !== 'idle');
  if (!isCoherent) throw new NonpaymentInputError('原上传文件身份或传输阶段不可验证，记录已保留');
  return transferState === 'idle'
    ? { transferState }
    : { transferState, transferAuthority: nativeEntityId(transferAuthority) };
}

function readFile(
  { fileName, mimeType, byteSize, fingerprint }: JsonRecord,
  { kind }: UploadSlot,
): RecordedFile {
  const file = {
    fileName: textOf(fileName),
    mimeType: textOf(mimeType),
    byteSize: typeof byteSize === 'number' ? byteSize : 0,
    fingerprint: textOf(fingerprint),
  };
  verifyCourseFile({ ...file, uri: 'file:///pending' }, kind);
  return file;
}
